import { getLastCity, getLastState } from '../../config/signIn.ts'
import { dayDelta } from '../../core/clock.ts'
import type { ElogRow } from '../../records/elogRow.ts'
import { routeData } from '../../records/routeData.ts'
import { changeDay, type DayPlan, NO_CHANGE } from '../changeDay.ts'
import { newRow } from '../newRow.ts'

const FIRST_DAY = [301, 302]
const SECOND_DAY = [311, 312]

/** Hours off duty that the day before put off are made up for on this one (Canada). */
export const checkDeferOffDuty = (day: number) =>
  changeDay(dayDelta(day, -1), (rows) => planSecondDay(rows, day), { lastDay: day })

export function planSecondDay(rows: ElogRow[], day: number): DayPlan {
  const deferred = rows.find(({ status, logdate }) => FIRST_DAY.includes(status) && logdate !== day)
  const isMadeUp = rows.some(({ status, logdate }) => SECOND_DAY.includes(status) && logdate === day)
  if (!deferred || isMadeUp) return NO_CHANGE

  const row = newRow({
    status: deferred.status + 10,
    starttime: day,
    endtime: dayDelta(day, 1),
    city: getLastCity(),
    state: getLastState(),
    odometer: routeData.routeODEnd,
    assetid: routeData.manifest[day]?.RouteTracktorID || routeData.routeTractorID,
  })
  return { ...NO_CHANGE, inserts: [row] }
}
