import { dayDelta } from '../../core/time/clock.ts'
import { type ElogRow, HOURS_DEFERRED, HOURS_MADE_UP, type NewElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer } from '../../records/route/routeData.ts'
import { changeDay, NO_CHANGE } from '../changeDay.ts'
import { type DayPlan, movedHours } from '../rows/dayRows.ts'
import { truckOf } from '../rows/dutyRow.ts'
import { newRow } from '../rows/newRow.ts'

/** Canada: marks the day as the one that makes up for the hours off duty that the day before left to it. */
export const checkDeferOffDuty = (day: number) =>
  changeDay(dayDelta(day, -1), (rows) => planSecondDay(rows, day), { lastDay: day })

export function planSecondDay(rows: ElogRow[], day: number): DayPlan {
  const own = rows.filter(({ logdate }) => logdate === day)
  const before = rows.filter((row) => !own.includes(row))
  const hours = movedHours(before, HOURS_DEFERRED)
  if (!hours || movedHours(own, HOURS_MADE_UP)) return NO_CHANGE

  return { ...NO_CHANGE, inserts: [dayMarker(HOURS_MADE_UP + hours, day)] }
}

/** A row that marks a whole log day, for example as one that defers two hours. */
export const dayMarker = (status: number, day: number): NewElogRow =>
  newRow({
    status,
    starttime: day,
    endtime: dayDelta(day, 1),
    city: lastPosition.city,
    state: lastPosition.state,
    odometer: getCurrentOdometer(),
    assetid: truckOf(day),
  })
