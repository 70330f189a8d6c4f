import { configNumber } from '../../config/settings.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { agreesTo, signLog } from '../../editor/certify/certify.ts'
import { bringUpToDate } from '../../editor/certify/certifyDay.ts'
import { addDutyBeside } from '../../elog/addDutyBeside.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { byStart, tellsTime } from '../../elog/rows/dayRows.ts'
import { text } from '../../i18n/text.ts'
import { minutesUnassigned, openUnassignedDriving } from '../../recording/unidentified/review.ts'
import { NO_MOVE } from '../../records/log/duty.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import type { Outcome } from './outcome.ts'

const TOLERATED_MINUTES = 15

export async function certifyYesterday(): Promise<Outcome> {
  const yesterday = dayDelta(todayMidnight(), -1)
  if (await checkElogLock(yesterday)) return 'done'
  await setCurrentLogDate(yesterday)
  if (mustReview(yesterday)) {
    const message =
      'You have unidentified driving time yesterday. You must resolve it before you can certify the log.'
    await showMessage(message, 'CERTIFY LOG', 'Ok')
    await openUnassignedDriving()
    return 'stay'
  }
  try {
    const isTrue = await agreesTo(text(STATEMENT, formatDate(yesterday, 'MM-DD-YYYY')))
    return isTrue && (await sign(yesterday)) ? 'done' : 'go on'
  } finally {
    await setCurrentLogDate(todayMidnight())
  }
}

function mustReview(day: number): boolean {
  const isRequired = configNumber('REQUIRE_UNASSIGNED_DRIVE_CHECK_ON_CERTIFY') === 1
  return isRequired && minutesUnassigned(day) > TOLERATED_MINUTES
}

const STATEMENT =
  'I hereby certify that my data entries and my record of duty status for the 24-hour period on {0} are true and correct.'

/** Completes the day to midnight and computes its violations first: after the signature neither can change. */
async function sign(day: number): Promise<boolean> {
  const end = await endOfLog(day)
  if (end < dayDelta(day, 1)) {
    const answer = await confirmMessage('RemainderOffDuty', 'INCOMPLETE LOG', ['Certify', 'Not Ready'])
    if (answer !== 1) return false
    await restFrom(end, day)
  }
  await bringUpToDate(day)
  return (await signLog(day)) !== undefined
}

/** The end of the last duty of the day. If the log doesn't begin at midnight, the end of the day: then nothing is filled in. */
async function endOfLog(day: number): Promise<number> {
  const duties = (await readDay(day)).filter(tellsTime).sort(byStart)
  const wholeDay = dayDelta(day, 1)
  return duties[0]?.starttime === day ? Math.max(...duties.map(({ endtime }) => endtime)) : wholeDay
}

async function restFrom(end: number, day: number): Promise<void> {
  const vehicle = summaryOf(day)
  await addDutyBeside({
    status: OFF_DUTY,
    starttime: end,
    endtime: dayDelta(day, 1),
    assetid: vehicle?.RouteTractorID ?? null,
    odometer: Math.trunc(vehicle?.RouteODEnd ?? 0),
    moveType: NO_MOVE,
  })
}
