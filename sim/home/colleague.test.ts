// A colleague takes the driver to his truck, in hers.
import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { fitAll } from '../yard/others.ts'
import { arrives, takes } from '../yard/trucker.ts'
import { drive, openYard, type Trucker } from '../yard/yard.ts'

/** The truck of each drive in his log. */
async function drivesOf({ app }: Trucker) {
  const rows = await app.readDay(todayMidnight())
  return rows.filter(({ status }) => status === DRIVING).map(({ assetid }) => assetid)
}

test.each(['IOSiX', 'OBD-II'] as const)(
  'who rides to his truck with a colleague has driven only his own (%s)',
  async (make) => {
    onTestFinished(() => {
      vi.unstubAllGlobals()
    })
    vi.spyOn(console, 'debug').mockReturnValue()
    const yard = openYard({ from: '2026-06-10T23:20:20' })
    if (make !== 'IOSiX') fitAll(yard, make)
    const { time, trucks } = yard
    const dale = await arrives(yard, 'Dale')
    const renee = await arrives(yard, 'Renee')
    const own = dale.truck
    await takes(yard, renee, trucks.find(({ AN }) => AN === 'Truck 124')!, 'the manifest')
    for (const { hands } of [dale, renee]) void hands.setCurrentDuty(ON_DUTY)
    own.truck.startEngine()
    await time.passes(5 * MINUTE)
    // His own truck's engine has told its odometer on the day before. Until then, nobody knows from where it counts.
    await drive(yard, [dale], 5)
    own.truck.stopEngine()
    await time.reaches('2026-06-11T00:05')
    dale.truck = renee.truck
    await drive(yard, [renee], 15)
    dale.truck = own
    own.truck.startEngine()
    await time.passes(5 * MINUTE)
    await drive(yard, [dale], 10)
    await time.passes(5 * MINUTE)
    const told = [await drivesOf(dale), await drivesOf(renee)]
    expect(told, yard.story.join('\n')).toEqual([[own.ID], [renee.truck.ID]])
  },
)
