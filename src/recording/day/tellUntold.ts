import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate, timeOfDay } from '../../core/time/dateTexts.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { answered, isAnswer, isAssumed, said, saidAt } from '../../elog/rows/claim.ts'
import { clearSpan, planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { dutyRow } from '../../elog/rows/dutyRow.ts'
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

/** On a phone without his log, the driver can answer only roughly. */
const saidNow = (row: NewElogRow) => (isLogInDoubt(getPeopleID()) ? answered(row) : said(row, Date.now()))

/** Nobody has said it: a phone has filled the time, or he drove when the app ended, and was on duty when it started. */
export const isUnsaid = (row: ElogRow, since: number) =>
  isAssumed(row) || (row.starttime === since && since > row.logdate && saidAt(row) < since && !isAnswer(row))

/** The log tells this duty from then on, up to the first one that somebody has told since, or to the minute of `until`. */
export async function tellUntold(
  since: number,
  status: Duty,
  until = Date.now(),
  claim = saidNow,
): Promise<DayChange> {
  const { city, state } = lastPosition
  const assetid = routeData.routeTractorID
  const eventstatus = status === DRIVING ? BY_DRIVER : RECORDED
  const row = dutyRow({ status, starttime: since, endtime: minuteEnd(), city, state, assetid, eventstatus })
  const told = claim(row)
  const plan = (rows: ElogRow[]) => {
    const next = rows.filter((row) => tellsTime(row) && row.endtime > since && !isUnsaid(row, since))
    const saidSince = duty.chosenAt > since ? roundLastMin(duty.chosenAt) : Infinity
    // Who drives now has driven until then.
    const latest = duty.currentDuty === DRIVING ? minuteEnd() : roundLastMin(until) + MINUTE
    const endtime = Math.min(latest, saidSince, ...next.map(({ starttime }) => starttime))
    const span = { ...told, endtime }
    return endtime > since ? planTo(rows, [...clearSpan(rows, span), ...byDays(span)]) : NO_CHANGE
  }
  const outcome = await changeDay(dayDelta(since, 0), plan, { lastDay: todayMidnight() })
  if (outcome !== 'changed') return outcome
  const from = since === todayMidnight() ? 'midnight' : timeOfDay(since)
  const text = `Updating log from ${from} to ${getStatusDesc(status)} at ${formatDate(Date.now(), 5)}`
  await saveEldEdits(text, { type: LOG_EDIT })
  return outcome
}
