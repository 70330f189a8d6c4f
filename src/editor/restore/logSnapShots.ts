import { GET_ELOG_SNAPSHOT, GET_ELOG_SNAPSHOT_LIST } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { dayAndTime, formatDate } from '../../core/time/dateTexts.ts'
import { changeDay, type DayChange } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { untilNow } from '../../elog/rows/untilNow.ts'
import { getViolations } from '../../hos/violations.ts'
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import { listOf, objectOf, textOf } from '../../server/fields.ts'
import { instant, whole } from '../../server/reader.ts'
import { isUnreached, request } from '../../server/request.ts'
import { storedRow, withPlaceNamed } from '../../upload/log/logRow.ts'
import { planEarlierState } from './planEarlierState.ts'

/** An earlier state of a log day that the server keeps. */
export type LogSnapShot = { ID: number; T: number; TStr: string; idx: number }

/** The earlier states of the day that was last asked for. The first entry means "None". */
export const logSnapShots = record<{ list: LogSnapShot[] }>(() => ({ list: [] }))

const NO_CHOICE = { ID: 0, TStr: '< Select a Restore Point >', T: -1 }

/** Fetches the list. False if the server doesn't answer. */
export async function getLogSnapShotList(logDate: number): Promise<boolean> {
  logSnapShots.list = []
  const reply = await request(GET_ELOG_SNAPSHOT_LIST, { LOGDATE: logDate })
  if (!reply.ok) {
    deviceLog(`[js] Failed getting Log Snap Shot List ${reply.why} ${reply.detail ?? ''}`)
    return false
  }
  const sent = listOf(reply.value.SNAPSHOTS).flatMap(readPoint)
  const points = sent.length > 0 && sent[0].ID !== 0 ? [NO_CHOICE, ...sent] : sent
  logSnapShots.list = points.map((point, idx) => ({
    ...point,
    idx,
    TStr: idx === 0 ? point.TStr : dayAndTime(point.T),
  }))
  return true
}

function readPoint(sent: unknown): Omit<LogSnapShot, 'idx'>[] {
  const { ID, T, TStr } = objectOf(sent)
  const id = whole(ID) ?? -1
  const time = instant(T)
  if (id === 0) return [{ ID: 0, T: time ?? -1, TStr: textOf(TStr) }]
  return time === undefined ? [] : [{ ID: id, T: time, TStr: textOf(TStr) }]
}

/** `empty`: the server's copy has no duty. */
export type RestoreOutcome = DayChange | 'no answer' | 'refused' | 'unreadable' | 'empty'

/** Puts a log day back into the state that it had at that time. */
export async function getLogSnapShot(logDate: number, snapShotTime: number): Promise<RestoreOutcome> {
  const reply = await request(GET_ELOG_SNAPSHOT, { LOGDATE: logDate, SNAPSHOTTIME: snapShotTime })
  if (!reply.ok) {
    deviceLog(`[js] Failed getting Log Snap Shot ${reply.why} ${reply.detail ?? ''}`)
    return isUnreached(reply.why) ? 'no answer' : 'refused'
  }
  const sent = listOf(reply.value.ELDLIST)
  const rows = sent.flatMap((row) => storedRow(row) ?? [])
  // Some rows couldn't be read. The rest alone would be a state that the day never had.
  if (rows.length < sent.length) return 'unreadable'
  if (!rows.some(isDutyRow)) return 'empty'

  // Slow work, as the look-up of towns, is done before the log is changed.
  const earlier: NewElogRow[] = []
  for (const row of untilNow(rows, Date.now()))
    earlier.push({ ...(await withPlaceNamed(row)), driveodomedit: 0 })
  const plan = (now: ElogRow[]) => planTo(now, planEarlierState(now, earlier, logDate))
  const text = `Restored Log for ${formatDate(logDate, 'MM/DD/YYYY')} from ${formatDate(snapShotTime, 'MM/DD/YYYY HH:mm')}`
  const outcome = await changeDay(logDate, plan, {
    once: true,
    alongside: [eldEdit(text, { type: AUDIT_NOTE, logDate })],
  })
  if (outcome !== 'changed') return outcome
  await fillEldGaps(logDate, { force: true })
  // The restored violations are those of the earlier time, so they are computed again.
  void getViolations(logDate, { force: true })
  return outcome
}
