import { HOUR } from '../../core/text/units.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import { laneOf } from './logDrawing.ts'

const timeIn = (items: LogItem[]) =>
  items.reduce((sum, { startTime, endTime }) => sum + endTime - startTime, 0)

const hoursText = (ms: number) => (Math.round((100 * ms) / HOUR) / 100).toFixed(2)

export const getTotalHours = (items: LogItem[], lane: Duty, asExempt = false) =>
  hoursText(timeIn(items.filter((item) => laneOf(item, asExempt) === lane)))

/** The hours of all lanes. They are summed up first and rounded then, so they may differ from the sum of the lanes' texts. */
export const getTotalHoursAll = (items: LogItem[]) => hoursText(timeIn(items))
