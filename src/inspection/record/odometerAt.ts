import { SECOND } from '../../core/text/units.ts'
import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { entersOdometers, isDateAOBRD } from '../../elog/aobrd.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'

/** The engine's odometer at the time of an inspection, in miles: now the truck's, before that the log's. 0 is unknown. */
export function odometerAt(time: number): number {
  const day = setToMidnightTz(time)
  const known = logged(time) ?? (day === todayMidnight() ? getCurrentOdometer() : 0)
  if (known || !isDateAOBRD(day) || entersOdometers(day)) return known ?? 0
  return routeData.routeODEnd || routeData.routeODStart || 0
}

/** Undefined for the duty that today goes on with. */
function logged(time: number): number | undefined {
  const { items, loadedDay } = eLogData
  if (loadedDay !== setToMidnightTz(time)) return undefined
  // An inspection's time is cut to whole seconds, and may come out before the duty that has just begun.
  const isRunning = loadedDay === todayMidnight() && time + SECOND > (items.at(-1)?.startTime ?? 0)
  if (isRunning) return undefined
  return items.find(({ startTime, endTime }) => startTime <= time && time < endTime)?.odometer ?? 0
}
