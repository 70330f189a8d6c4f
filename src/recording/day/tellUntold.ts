import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate, timeOfDay } from '../../core/time/dateTexts.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { answered, isAnswer, isAssumed, said, saidAt } from '../../elog/rows/claim.ts'
import { clearSpan, isAt, planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { dutyRow, whereHeWas } from '../../elog/rows/dutyRow.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { duty } from '../../records/log/duty.ts'
import {
  BY_DRIVER,
  DRIVING,
  type Duty,
  type ElogRow,
  type NewElogRow,
  RECORDED,
} from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { byDays } from '../clock/layInto.ts'
import { minuteEnd } from '../todaysLog.ts'

/** While the driver's log is still on its way, he answers without seeing it. What the log says then counts more. */
const saidNow = (row: NewElogRow) => (isLogInDoubt(getPeopleID()) ? answered(row) : said(row, Date.now()))

/** Nobody has said this duty. Either a phone has filled the time, or it is the On Duty with which the app started after a drive. */
export const isUnsaid = (row: ElogRow, since: number) =>
  isAssumed(row) || (row.starttime === since && isOfOlderWord(row, since))

/**
 * The same where this phone has just found that nobody listened: the duty of the driver's last word may have begun before, and only gone on.
 * It may run over midnight, in a row for each day.
 */
export const isUnheard = (row: ElogRow, since: number) =>
  isAssumed(row) || (row.starttime <= Math.max(since, row.logdate) && isOfOlderWord(row, since))

const isOfOlderWord = (row: ElogRow, since: number) =>
  since !== row.logdate && saidAt(row) < since && !isAnswer(row)

export type Told = {
  claim?: (row: NewElogRow) => NewElogRow
  /** Which rows give way. */
  isOpen?: (row: ElogRow, since: number) => boolean
  isRecorded?: boolean
}

/** Fills the log with a duty from `since` to `until`, or to the first duty that somebody has said in between. */
export async function tellUntold(
  since: number,
  status: Duty,
  until = Date.now(),
  { claim = saidNow, isOpen = isUnsaid, isRecorded = status !== DRIVING }: Told = {},
): Promise<DayChange> {
  const { city, state } = lastPosition
  const assetid = routeData.routeTractorID
  // Driving that no device has recorded, the driver may still edit.
  const eventstatus = isRecorded ? RECORDED : BY_DRIVER
  const row = dutyRow({ status, starttime: since, endtime: minuteEnd(), city, state, assetid, eventstatus })
  const claimed = claim(row)
  const plan = (rows: ElogRow[]) => {
    const next = rows.filter((row) => tellsTime(row) && row.endtime > since && !isOpen(row, since))
    const saidSince = duty.chosenAt > since ? roundLastMin(duty.chosenAt) : Infinity
    // If the driver is driving by now, his answer counts up to this minute.
    const latest = duty.currentDuty === DRIVING ? minuteEnd() : roundLastMin(until) + MINUTE
    const endtime = Math.min(latest, saidSince, ...next.map(({ starttime }) => starttime))
    const then = rows.find((row) => tellsTime(row) && isAt(since)(row))
    const span = { ...claimed, ...whereHeWas(then), endtime }
    return endtime > since ? planTo(rows, [...clearSpan(rows, span), ...byDays(span)]) : NO_CHANGE
  }
  const outcome = await changeDay(dayDelta(since, 0), plan, { lastDay: todayMidnight() })
  if (outcome !== 'changed') return outcome
  const from = since === todayMidnight() ? 'midnight' : timeOfDay(since)
  const isProven = isRecorded && status === DRIVING
  const text = isProven
    ? `Insert Driving from History for app restart ${[since, until].map((at) => formatDate(at, 'YYYY-MM-DD HH:mm:ss')).join(', ')}`
    : `Updating log from ${from} to ${getStatusDesc(status)} at ${formatDate(Date.now(), 'MM/DD/YYYY')}`
  await saveEldEdits(text, { type: isProven ? AUDIT_NOTE : LOG_EDIT })
  return outcome
}
