// A colleague takes the driver to his truck, in hers.
import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { arrives, takes } from '../yard/trucker.ts'
import { drive, openYard, type Trucker } from '../yard/yard.ts'

/** The truck of each drive in his log. */
async function drivesOf({ app }: Trucker) {
  const rows = await app.readDay(todayMidnight())
  return rows.filter(({ status }) => status === DRIVING).map(({ assetid }) => assetid)
}

test('who rides to his truck with a colleague has driven only his own', async () => {
  onTestFinished(() => {
    vi.clearAllTimers()
    vi.unstubAllGlobals()
  })
  vi.spyOn(console, 'debug').mockReturnValue()
  const yard = openYard(1, { from: '2026-06-10T06:30:20' })
  const { time, trucks } = yard
  const dale = await arrives(yard, 'Dale')
  const renee = await arrives(yard, 'Renee')
  const own = dale.truck
  await takes(yard, renee, trucks.find(({ AN }) => AN === 'Truck 124')!, 'the manifest')
  for (const { hands } of [dale, renee]) void hands.setCurrentDuty(ON_DUTY)
  await time.passes(5 * MINUTE)
  dale.truck = renee.truck
  await drive(yard, [renee], 15)
  dale.truck = own
  own.truck.startEngine()
  await time.passes(5 * MINUTE)
  await drive(yard, [dale], 10)
  await time.passes(5 * MINUTE)
  const told = [await drivesOf(dale), await drivesOf(renee)]
  expect(told, yard.story.join('\n')).toEqual([[own.ID], [renee.truck.ID]])
})
