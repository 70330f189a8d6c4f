import { MINUTE, SECOND } from '../../core/text/units.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import type { DayInspection } from '../../records/log/eldSummaryObj.ts'

/** The time of a new inspection in a duty that is over: its start, or a minute after those that it has already. */
export function dvirTime(
  { startTime, endTime }: Pick<LogItem, 'startTime' | 'endTime'>,
  inspections: Pick<DayInspection, 'InspTime'>[],
): number {
  const start = toSecond(startTime)
  return inspections.reduce(
    (time, { InspTime }) => (time <= InspTime && InspTime < endTime ? InspTime + MINUTE : time),
    start,
  )
}

export const toSecond = (time: number) => Math.floor(time / SECOND) * SECOND
