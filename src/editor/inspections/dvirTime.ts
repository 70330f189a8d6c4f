import { MINUTE, SECOND } from '../../core/text/units.ts'
import type { InspectionItem, LogItem } from '../../records/log/eLogData.ts'

type Made = Pick<InspectionItem, 'inspectionTime'>

/** The time of a new inspection in a duty that is over: its start, or a minute after those that it has already. */
export function dvirTime(
  { startTime, endTime }: Pick<LogItem, 'startTime' | 'endTime'>,
  inspections: Made[],
): number {
  const start = toSecond(startTime)
  return inspections.reduce(
    (time, { inspectionTime: made }) => (time <= made && made < endTime ? made + MINUTE : time),
    start,
  )
}

/** The carrier keeps one inspection of a time: what is mended later is told 10 s after what was mended before. */
export function resolutionTime(found: number, inspections: Made[]): number {
  const time = found + 10 * SECOND
  const isTaken = inspections.some(({ inspectionTime }) => inspectionTime === time)
  return isTaken ? resolutionTime(time, inspections) : time
}

export const toSecond = (time: number) => Math.floor(time / SECOND) * SECOND
