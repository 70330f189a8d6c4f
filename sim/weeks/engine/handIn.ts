import { MINUTE } from '../../../src/core/text/units.ts'
import { ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { catchUp } from '../phoneInCab.ts'
import { note } from '../week.ts'
import { choose, endMishaps } from './happenings.ts'
import type { EngineWeek } from './truckDiary.ts'

/** A first drive shows the phone which truck it is in. Only then does it ask the device for its history. */
export async function firstDrive(week: EngineWeek): Promise<void> {
  choose(week, ON_DUTY)
  week.cab.truck.drive()
  await week.time.passes(3 * MINUTE)
  week.cab.truck.brake()
  await week.time.passes(MINUTE)
}

/** All trouble ends. The phone fetches all that the device holds, except for its newest record, and sends it. */
export async function handIn(week: EngineWeek): Promise<void> {
  const { cab, time, carrier } = week
  const { history } = cab.device
  note(week, 'hands in')
  cab.truck.stopEngine()
  await endMishaps(week)
  choose(week, ON_DUTY)
  await time.passes(MINUTE)
  for (let left = 5 + history.held.length / 5; left > 0 && history.held.length > 1; left--)
    await time.passes(MINUTE)
  if (history.held.length > 1) throw new Error(`The device still holds ${history.held.length} records`)
  carrier.suffer()
  await catchUp(week)
  for (let round = 0; round < 2; round++) {
    void week.app.uploadEngineData()
    await time.passes(MINUTE)
  }
  await catchUp(week)
}
