import { MINUTE, SECOND } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import type { InspectionItem, LogItem } from '../../records/log/eLogData.ts'

type Made = Pick<InspectionItem, 'inspectionTime'>

/** The time of an inspection that the driver adds to a past duty: the duty's start, or a minute after its last inspection. */
export function dvirTime(
  { startTime, endTime }: Pick<LogItem, 'startTime' | 'endTime'>,
  inspections: Made[],
): number {
  const start = wholeSeconds(startTime)
  return inspections.reduce(
    (time, { inspectionTime: made }) => (time <= made && made < endTime ? made + MINUTE : time),
    start,
  )
}

/** The carrier keeps one inspection for each instant, so each resolution is dated 10 s after the one before. */
export function resolutionTime(found: number, inspections: Made[]): number {
  const time = found + 10 * SECOND
  const isTaken = inspections.some(({ inspectionTime }) => inspectionTime === time)
  return isTaken ? resolutionTime(time, inspections) : time
}
