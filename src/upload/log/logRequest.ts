import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { DOWNLOAD_ELD_TO_DEVICE } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, dayLength, getHomeTimeZone, setToMidnightTz } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isLogInDoubt, unansweredDays } from '../../elog/joinedLog.ts'
import { isAssumed } from '../../elog/rows/claim.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { isWaiting } from '../../elog/rows/heard.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { type Reply, request, sinceEver, whileConnected } from '../../server/request.ts'

/** Fetches the server's log of the last two weeks, or of the two weeks that end with `startDate`. */
export async function askForLog(driver: number, startDate?: number): Promise<Reply | undefined> {
  const fields = {
    ...(await requestFields(setToMidnightTz(startDate ?? Date.now()))),
    START_REQUEST_DATE: startDate,
  }
  if (getPeopleID() !== driver) return undefined
  const reply = await request(DOWNLOAD_ELD_TO_DEVICE, fields, { timeoutMs: whileConnected(MINUTE) })
  if (reply.ok) return Array.isArray(reply.value.ELDLIST) ? reply.value : undefined
  deviceLog(`[js] Failed getting ELogs from server ${reply.why} ${reply.detail ?? ''}`)
  return undefined
}

/** Tells the server which days the phone lacks of the two weeks that end with `lastDay`, and a checksum of each day that it has. */
async function requestFields(lastDay: number): Promise<Reply> {
  const days = Array.from({ length: tuning.LOCAL_DAYS_BACK + 1 }, (_, back) => dayDelta(lastDay, -back))
  const rows = await readDay(days[days.length - 1], { lastDay })
  const held = days.map((day) => ({ day, rows: rows.filter(({ logdate }) => logdate === day) }))
  // The checksum counts only the duties and when they begin. Their remarks may differ where the driver has used another phone, or where the
  // answer to an upload got lost. So the phone asks for these days in any case.
  const isUnanswered = await unansweredDays(getPeopleID())
  const mayDiffer = (day: number) => isLogInDoubt(getPeopleID()) || isUnanswered(day)
  return {
    DAYS_REQUESTED: held.flatMap(({ day, rows }, back) =>
      isWholeDay(day, rows) && !mayDiffer(day) ? [] : [back],
    ),
    LASTUPDATE: sinceEver(),
    ELDCHECKSUM: held.map(({ rows }) => checksumOf(rows)),
    CURR_TZ: getHomeTimeZone(),
  }
}

/**
 * Whether the rows cover the whole day. Time that the phone itself has filled doesn't count: the server may know what the driver did then.
 */
export const isWholeDay = (day: number, rows: ElogRow[]) =>
  sumOf(rows.filter(isKnownDuty), ({ starttime, endtime }) => endtime - starttime) === dayLength(day)

const isKnownDuty = (row: ElogRow) => isDutyRow(row) && !(isAssumed(row) && isWaiting(row))

const checksumOf = (rows: ElogRow[]) => sumOf(rows, ({ starttime, status }) => starttime + status)

const sumOf = <Row>(rows: Row[], amountOf: (row: Row) => number) =>
  rows.reduce((sum, row) => sum + amountOf(row), 0)
