import { appType } from '../../config/facts/appType.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { modalShowTry } from '../../core/screen/prompts/busy.ts'
import { dateDiffInDays } from '../../core/time/clock.ts'
import { changeDay, IN_STEP_WITH_SERVER, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import {
  besides,
  type DayPlan,
  type DayRow,
  hasSpan,
  isDutyRow,
  isMoveRow,
  planTo,
} from '../../elog/rows/dayRows.ts'
import { isKeptUnread, keepUnread, unreadDuties } from '../../elog/unreadRows.ts'
import { CERTIFIED, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { objectOf } from '../../server/fields.ts'
import { isLogInDoubt, unknownFirstDay } from './joinedLog.ts'
import { byLogDay } from './logDays.ts'
import { eachOnce, storedRow, withEnd } from './logRow.ts'
import { planRejoin } from './rejoin.ts'

/**
 * Completes the driver's log with the server's rows, from the newest log day back: the driver needs today's first.
 * A row that can't be read is kept as it is: he needs the others. False when a day could not be stored.
 */
export async function mergeLog(driver: number, list: unknown[]): Promise<boolean> {
  const read = (row: unknown) => storedRow(withEnd(row, list))
  const unread = list.filter((row) => !read(row))
  const unheardOf = list.filter((row) => !storedRow(row) && !isKeptUnread(row))
  if (!(await keepUnread(unread, list))) return false
  const begunOn = await unknownFirstDay(driver)
  const copy = eachOnce(list.flatMap((row) => read(row) ?? [])).flatMap(byLogDay)
  for (const row of unheardOf) await noteUnreadable(row)
  const days = [...new Set(copy.map(({ logdate }) => logdate))].sort((a, b) => b - a)
  for (const day of days) {
    if (getPeopleID() !== driver) return false
    showProgress(dateDiffInDays(day, days[0]))
    const copyOfDay = copy.filter(({ logdate }) => logdate === day)
    const plan = isLogInDoubt(driver) ? planRejoin : planFor(day, begunOn)
    const outcome = await changeDay(day, (rows) => plan(rows, copyOfDay), {
      ...IN_STEP_WITH_SERVER,
      mayCutDriving: 'copy of the server',
      once: true,
    })
    if (outcome === 'failed') return false
  }
  return true
}

/** The driver may tell that time anew: the office must be able to find out what the record said. */
function noteUnreadable(row: unknown): Promise<void> {
  const { DUTYSTATUS, STARTTIME, ENDTIME } = objectOf(row)
  const said = `status ${DUTYSTATUS}, from ${STARTTIME} to ${ENDTIME}`
  return saveEldEdits(`A log record from the server could not be read: ${said}`, { type: AUDIT_NOTE })
}

/** `begunOn` is the day on which this phone began with the log, if the server hasn't heard of that yet. */
function planFor(day: number, begunOn?: number) {
  if (begunOn === undefined) return planMerge
  return day === begunOn ? planFirstMerge : planLaterMerge
}

/** A driver who has his log already isn't kept from his work. */
function showProgress(daysDone: number): void {
  if (logLoading.downloadEldDay === -1) return
  const percent = Math.min(Math.trunc((100 * daysDone) / tuning.LOCAL_DAYS_BACK), 100)
  logLoading.downloadEldDay = percent
  modalShowTry(`${appType()} Data Loading - ${percent}% complete`)
}

/**
 * Completes a log day with the server's copy. What the phone tells itself stays; where the two differ, the day goes to the
 * server again, which has the last word. A certified day stays as the driver signed it, and of one that still waits to be
 * sent the server's copy is out of date.
 */
export function planMerge(rows: ElogRow[], copy: NewElogRow[]): DayPlan {
  if (rows.some((row) => isCertification(row) || row.uploaded === 0)) return NO_CHANGE
  const news = copy.filter((row) => !rows.some((own) => isSameEntry(row, own)))
  const parts = besidesOwn(news, rows)
  if (news.every((row) => parts.includes(row))) return { ...NO_CHANGE, inserts: parts }
  return { ...NO_CHANGE, inserts: unsigned(parts), updates: rows.map((row) => ({ ...row, uploaded: 0 })) }
}

/** On a new phone, what was since midnight is only an assumption: the server knows what the driver did on his last one. */
function planFirstMerge(rows: ElogRow[], copy: NewElogRow[]): DayPlan {
  if (rows.some(isCertification)) return NO_CHANGE
  const hasRecorded = rows.some((row) => isDutyRow(row) && !isAssumed(row))
  if (!hasRecorded && copy.some(isCertification))
    return { ...NO_CHANGE, deletes: rows.filter(isAssumed), inserts: copy }

  const duties = copy.filter(isDutyRow)
  const told = [...duties, ...unreadDuties(copy[0].logdate)]
  const own = rows.flatMap((row) => (isAssumed(row) ? besides(row, told) : [row]))
  return planTo(rows, [...own, ...besidesOwn(unsigned(copy), own)])
}

/** Also where the driver named the duty himself: he could name only one for all of that time. */
const isAssumed = (row: ElogRow) => isDutyRow(row) && row.starttime === row.logdate

/**
 * Of a waiting day that was cut at another home terminal's midnight, the phone may hold a single hour. Before and behind
 * its own duties, the server's rows count.
 */
function planLaterMerge(rows: ElogRow[], copy: NewElogRow[]): DayPlan {
  const duties = rows.filter(isDutyRow)
  const isWaiting = rows.some(({ uploaded }) => uploaded === 0)
  if (!isWaiting || duties.length === 0 || rows.some(isCertification)) return planMerge(rows, copy)
  const told = { starttime: duties[0].starttime, endtime: Math.max(...duties.map(({ endtime }) => endtime)) }
  return { ...NO_CHANGE, inserts: unsigned(copy).flatMap((row) => besides(row, [told])) }
}

/** The server's rows as far as the phone's own duties leave them time. */
function besidesOwn(copy: NewElogRow[], own: DayRow[]): DayRow[] {
  const told = own.filter(isDutyRow)
  return copy.flatMap((row) => (isDutyRow(row) || isMoveRow(row) ? besides(row, told) : [row]))
}

const isCertification = ({ status }: NewElogRow) => status === CERTIFIED

/** The driver hasn't signed a mixture of the two copies. */
const unsigned = <Row extends NewElogRow>(rows: Row[]) => rows.filter((row) => !isCertification(row))

const isSameEntry = (row: NewElogRow, own: ElogRow) =>
  row.status === own.status && hasSpan(row)(own) && (row.violation || '') === (own.violation || '')
