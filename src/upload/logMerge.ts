import { appType } from '../config/appType.ts'
import { getPeopleID } from '../config/signIn.ts'
import { tuning } from '../core/build.ts'
import { dateDiffInDays } from '../core/clock.ts'
import { modalShowTry } from '../core/screen/busy.ts'
import { changeDay, type DayPlan, NO_CHANGE } from '../elog/changeDay.ts'
import { besides, type DayRow, hasSpan, isDutyRow, isMoveRow, planTo } from '../elog/dayRows.ts'
import { CERTIFIED, type ElogRow, type NewElogRow, RECORDED } from '../records/elogRow.ts'
import { logLoading } from '../records/logLoading.ts'
import { byLogDay } from './logDays.ts'
import { storedRow } from './logRow.ts'

/**
 * Completes the driver's log with the server's rows, from the newest log day back: the driver needs today's first.
 * `begunOn` is the day on which this phone began with it, if the server hasn't heard of that yet.
 */
export async function mergeLog(driver: number, list: unknown[], begunOn?: number): Promise<void> {
  const copy = list.map(storedRow).flatMap(byLogDay)
  const days = [...new Set(copy.map(({ logdate }) => logdate))].sort((a, b) => b - a)
  for (const day of days) {
    if (getPeopleID() !== driver) return
    showProgress(dateDiffInDays(day, days[0]))
    const copyOfDay = copy.filter(({ logdate }) => logdate === day)
    const plan = day === begunOn ? planFirstMerge : planMerge
    await changeDay(day, (rows) => plan(rows, copyOfDay), { fromServer: true })
  }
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

  // The driver hasn't signed this mixture.
  const inserts = parts.filter((row) => !isCertification(row))
  return { ...NO_CHANGE, inserts, updates: rows.map((row) => ({ ...row, uploaded: 0 })) }
}

/** On a new phone, what was since midnight is only an assumption: the server knows what the driver did on his last one. */
function planFirstMerge(rows: ElogRow[], copy: NewElogRow[]): DayPlan {
  if (rows.some(isCertification)) return NO_CHANGE
  const isAssumed = (row: ElogRow) =>
    isDutyRow(row) && row.starttime === row.logdate && row.eventstatus === RECORDED
  const duties = copy.filter(isDutyRow)
  const own = rows.flatMap((row) => (isAssumed(row) ? besides(row, duties) : [row]))
  return planTo(rows, [...own, ...besidesOwn(copy, own)])
}

/** The server's rows as far as the phone's own duties leave them time. */
function besidesOwn(copy: NewElogRow[], own: DayRow[]): DayRow[] {
  const told = own.filter(isDutyRow)
  return copy.flatMap((row) => (isDutyRow(row) || isMoveRow(row) ? besides(row, told) : [row]))
}

const isCertification = ({ status }: NewElogRow) => status === CERTIFIED

const isSameEntry = (row: NewElogRow, own: ElogRow) =>
  row.status === own.status && hasSpan(row)(own) && (row.violation || '') === (own.violation || '')
