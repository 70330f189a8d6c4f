import { formatDate } from '../../core/time/dateTexts.ts'
import type { RouteItem } from '../../records/route/jobList.ts'

/** What the carrier hears of the times of stops: a line for each, "null" where there is nothing to tell. */
export const timeList = (stops: readonly RouteItem[]): string[] => stops.map(timeLine)

const textOf = (time: number) => (time ? formatDate(time, 7) : 'null')

export function timeLine({ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName }: RouteItem) {
  // The items that the phone made for the ends of a day have an empty text there, and no id.
  const work = WorkName || (RouteDetailID ? 'null' : '')
  return [RouteDetailID, ...[ItemStart, ItemArrive, ItemDepart, ItemEnd].map(textOf), work].join('|')
}
