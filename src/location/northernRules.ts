import { record } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { isDue } from '../core/time/timeSince.ts'
import { getViolations } from '../hos/violations.ts'
import { eLogData } from '../records/log/eLogData.ts'

const last = record(() => ({ lastProcess60: 0, lastProcess60Lat: 0 }))

const isNorthern = (lat: number) => lat > 60

/** Canada has other limits north of the 60th parallel. When the driver crosses it, his day is judged anew at once. */
export function noticeParallel(lat: number): void {
  const hasCrossed = isNorthern(lat) !== isNorthern(last.lastProcess60Lat)
  last.lastProcess60Lat = lat
  if (!hasCrossed || !isDue(last.lastProcess60, 30 * SECOND)) return
  last.lastProcess60 = Date.now()
  void getViolations(eLogData.currentLogDate, { force: true })
}
