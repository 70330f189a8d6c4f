import { tuning } from '../../core/build.ts'
import { dayDelta, dayLength, getCurrTimeZone } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { type Reply, sinceEver } from '../../server/request.ts'

/** Tells the server what the phone holds of the two weeks that end with this log day, and which days it lacks. */
export async function requestFields(lastDay: number): Promise<Reply> {
  const days = Array.from({ length: tuning.LOCAL_DAYS_BACK + 1 }, (_, back) => dayDelta(lastDay, -back))
  const rows = await readDay(days[days.length - 1], { lastDay })
  const held = days.map((day) => ({ day, rows: rows.filter(({ logdate }) => logdate === day) }))
  return {
    DAYS_REQUESTED: held.flatMap(({ day, rows }, back) => (timeIn(rows) === dayLength(day) ? [] : [back])),
    LASTUPDATE: sinceEver(),
    ELDCHECKSUM: held.map(({ rows }) => sumOf(rows, ({ starttime, status }) => starttime + status)),
    CURR_TZ: getCurrTimeZone(),
  }
}

const timeIn = (rows: ElogRow[]) =>
  sumOf(rows.filter(isDutyRow), ({ starttime, endtime }) => endtime - starttime)

const sumOf = (rows: ElogRow[], amountOf: (row: ElogRow) => number) =>
  rows.reduce((sum, row) => sum + amountOf(row), 0)
