import { wayBetween } from '../../config/lookups/odometerReadings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate, timeOfDay } from '../../core/time/dateTexts.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { nameTown } from '../../elog/nameTown.ts'
import { answered, isAnswer, isAssumed, said, saidAt } from '../../elog/rows/claim.ts'
import { clearSpan, type DayRow, isAt, planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { dutyRow, placeAt, whereHeWas } from '../../elog/rows/dutyRow.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { countUntilStood } from '../../location/track/gpsOdometer.ts'
import { duty } from '../../records/log/duty.ts'
import {
  BY_DRIVER,
  DRIVING,
  type Duty,
  type ElogRow,
  type NewElogRow,
  RECORDED,
} from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { byDays } from '../minute/runningDuty.ts'
import { minuteEnd } from '../todaysLog.ts'

/** While the driver's log is still on its way, he answers without seeing it. What the log says then counts more. */
const saidNow = (row: NewElogRow) => (isLogInDoubt(getPeopleID()) ? answered(row) : said(row, Date.now()))

/**
 * Nobody has said what the driver did `since`, while nobody listened: a phone has filled the time, or the duty of his last word only went on.
 * It may run over midnight, in a row for each day.
 */
export const isUnsaid = (row: ElogRow, since: number) =>
  isAssumed(row) || (since !== row.logdate && saidAt(row) < since && !isAnswer(row))

type Told = {
  claim?: (row: NewElogRow) => NewElogRow
  /** Driving that no device has recorded, the driver may still edit. */
  eventstatus?: number
  note?: () => Promise<void>
  /** The driver drove until `since`, and his truck stands where that drive has ended. */
  hasArrived?: boolean
}

/** The truck's odometer proves that he drove all the time. */
export const recordedSince = (since: number): Told => ({
  eventstatus: RECORDED,
  note() {
    const span = [since, Date.now()].map((at) => formatDate(at, 'YYYY-MM-DD HH:mm:ss')).join(', ')
    return saveEldEdits(`Insert Driving from History for app restart ${span}`, { type: AUDIT_NOTE })
  },
})

/** Up to when nobody has said what the driver did `since`. */
export function untoldUntil(rows: ElogRow[], since: number): number {
  const told = rows.filter((row) => tellsTime(row) && row.endtime > since && !isUnsaid(row, since))
  const saidSince = duty.chosenAt > since ? roundLastMin(duty.chosenAt) : Infinity
  return Math.min(saidSince, ...told.map(({ starttime }) => starttime))
}

/** Fills the log with a duty from `since` to `until`, or to the first duty that somebody has said in between. */
export async function tellUntold(
  since: number,
  status: Duty,
  until = Date.now(),
  {
    claim = saidNow,
    eventstatus = status === DRIVING ? BY_DRIVER : RECORDED,
    note = () => noteUpdate(since, status),
    hasArrived = false,
  }: Told = {},
): Promise<DayChange> {
  const hasDriven = status === DRIVING
  if (hasDriven || hasArrived) countUntilStood()
  const assetid = routeData.routeTractorID
  const row = dutyRow({ status, starttime: since, endtime: minuteEnd(), assetid, eventstatus })
  const { city, state, odometer } = row
  const here = { ...placeAt(until), city, state, odometer }
  const claimed = claim(row)
  let placed: DayRow[] = []
  const plan = (rows: ElogRow[]) => {
    const endtime = Math.min(minuteEnd(until), untoldUntil(rows, since))
    const then = rows.find((row) => tellsTime(row) && isAt(since)(row))
    const there = hasDriven ? placeAt(since) : hasArrived ? here : {}
    const span = { ...claimed, ...whereHeWas(then), ...there, endtime }
    if (endtime <= since) return NO_CHANGE
    // What is left of his duty behind a drive begins where the truck stands now.
    const isBehind = ({ starttime }: DayRow) =>
      hasDriven && starttime === endtime && rows.every((row) => row.starttime !== endtime)
    const left = clearSpan(rows, span).map((rest) => (isBehind(rest) ? { ...rest, ...here } : rest))
    placed = [span, ...left.filter(isBehind)]
    const days = hasDriven ? driveByDays(span, Number(odometer)) : byDays(span)
    return planTo(rows, [...left, ...days])
  }
  const outcome = await changeDay(dayDelta(since, 0), plan, { lastDay: todayMidnight() })
  if (outcome !== 'changed') return outcome
  for (const duty of placed) void nameTown(duty)
  await note()
  return outcome
}

/** The drive in a row for each log day. How far the truck had come at midnight, only its odometers before and after tell. */
function driveByDays(drive: NewElogRow, miles: number): DayRow[] {
  const { starttime, endtime, odometer } = drive
  const way = wayBetween(Number(odometer), miles)
  const wayUntil = (at: number) => Math.round((way * (at - starttime)) / (endtime - starttime))
  return byDays(drive).map((day) => ({ ...day, odometer: Number(odometer) + wayUntil(day.starttime) }))
}

export function noteUpdate(since: number, status: number): Promise<void> {
  const from = since === todayMidnight() ? 'midnight' : timeOfDay(since)
  const today = formatDate(Date.now(), 'MM/DD/YYYY')
  return saveEldEdits(`Updating log from ${from} to ${getStatusDesc(status)} at ${today}`, { type: LOG_EDIT })
}
