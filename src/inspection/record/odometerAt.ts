import { SECOND } from '../../core/text/units.ts'
import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { entersOdometers, isDateAOBRD } from '../../elog/aobrd.ts'
import { eLogData, type LogItem } from '../../records/log/eLogData.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'

/**
 * The engine's odometer at the time of an inspection, in miles; 0 if unknown. For the present it is the truck's, for
 * the past the log's.
 */
export function odometerAt(time: number): number {
  const day = setToMidnightTz(time)
  const present = day === todayMidnight() ? getCurrentOdometer() : 0
  const duty = endedDutyAt(time)
  const known = duty ? duty.odometer : present
  if (known || !isDateAOBRD(day) || entersOdometers(day)) return known ?? 0
  return routeData.routeODEnd || routeData.routeODStart || 0
}

/** The duty of the shown log day at that time. Undefined for the one that is still running. */
export function endedDutyAt(time: number): LogItem | undefined {
  const { items, loadedDay } = eLogData
  if (loadedDay !== setToMidnightTz(time)) return undefined
  // An inspection's time is cut to whole seconds. For a duty that began in the same second it would be too early.
  const isRunning = loadedDay === todayMidnight() && time + SECOND > (items.at(-1)?.startTime ?? 0)
  return isRunning ? undefined : items.find(({ startTime, endTime }) => startTime <= time && time < endTime)
}
