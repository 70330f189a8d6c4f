import { driverHasPhone } from '../../config/officer.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { restoreDuty } from '../../config/snapshot/restoreState.ts'
import { record } from '../../core/record.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { dateAndTime, formatDate } from '../../core/time/dateTexts.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isAssumed } from '../../elog/rows/claim.ts'
import { type DayPlan, planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { addTexts, text } from '../../i18n/text.ts'
import { phone } from '../../platform/phone.ts'
import { isRestAssumed } from '../../records/log/duty.ts'
import { type ElogRow, ON_DUTY } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { getRequestAPI } from '../../server/hosts/addresses.ts'
import { isLivedTime, withoutTimeAhead, withTimeMovedBack } from './timeAhead.ts'
import {
  isClockBehind,
  isClockFarBehind,
  newestLogMinute,
  newestTrustedTime,
  vouchForClock,
  waitsSince,
} from './trustedClock.ts'

addTexts({
  'clock.behind':
    'This phone says {0}, but it was {1} already. Set its clock right: your log waits until then and keeps your changes. If the clock is right now and was ahead before, the duties that your log has after {0} are moved back or removed. Driving is never removed.',
  'clock.lived':
    'Your log has driving or finished days after {0}, and those are never removed. Check the date and time of this phone once more. If they are right, say so again when the phone can reach your carrier. Your log waits and keeps your changes.',
  'clock.contradicted':
    'This phone says {0}, but your carrier says {1}. Set its clock right: your log waits until then and keeps your changes.',
})

const TITLE = 'WRONG DATE OR TIME'
const IS_RIGHT = 2
/** A clock that was set by hand may differ so much from the carrier's. */
const AGREES_WITHIN = 5 * MINUTE

/** The clock had run ahead by `aheadBy`. It is right again, and the log has been moved back. */
export const clockRanAhead = signal<{ aheadBy: number }>()

const question = record(() => ({ isOpen: false }))

/** Either the clock is behind now, or it was ahead before. The phone can't tell these apart, so the driver is asked. */
export async function askAboutClock(): Promise<void> {
  if (question.isOpen || !isClockFarBehind()) return
  question.isOpen = true
  try {
    await driverHasPhone()
    if (!isClockFarBehind()) return
    const message = text('clock.behind', dateAndTime(Date.now()), dateAndTime(newestTrustedTime()))
    const answer = await confirmMessage(message, TITLE, ['Ok', 'The clock is right'])
    // The driver may have set the clock right while the question was open, and mean that.
    if (answer === IS_RIGHT && isClockFarBehind()) await weighHisWord()
  } finally {
    question.isOpen = false
  }
}

async function weighHisWord(): Promise<void> {
  const carriersTime = await phone.http.timeAt(getRequestAPI(), 10 * SECOND)
  if (!isClockFarBehind()) return
  if (carriersTime === undefined) return goBackWithClock()
  if (Math.abs(carriersTime - Date.now()) <= AGREES_WITHIN) return moveLogBack()
  await showMessage(
    text('clock.contradicted', dateAndTime(Date.now()), dateAndTime(carriersTime)),
    TITLE,
    'Ok',
  )
}

/** Moves the log back to where it began to wait. The changes that waited follow from there. */
async function moveLogBack(): Promise<void> {
  const since = roundLastMin(waitsSince())
  const aheadBy = Math.max(newestLogMinute() + MINUTE - since, 0)
  const plan = (rows: ElogRow[]) => planTo(rows, withTimeMovedBack(rows, since, aheadBy))
  const options = { lastDay: Number.MAX_SAFE_INTEGER, once: true, mayCutDriving: 'clock ran ahead' } as const
  if ((await changeDay(0, plan, options)) === 'failed') return
  const moved = `duties after ${formatDate(since, 'MM/DD/YYYY HH:mm')} were moved back by ${aheadBy / MINUTE} minutes`
  clockRanAhead.emit({ aheadBy })
  await saveEldEdits(`Driver and server confirmed that the clock had run ahead: ${moved}`, { type: LOG_EDIT })
  await undoLongSleep(since)
  await vouchForClock(Math.min(since, newestLogMinute()))
}

/** Call it when a driver takes this phone. Its clock may have run ahead when he last had it, and a colleague has set it right since. */
export async function leaveTimeAhead(): Promise<void> {
  if (!isClockBehind()) await takeTimeBack(roundLastMin(Date.now()) + MINUTE)
}

async function takeTimeBack(now: number) {
  let isLived = false
  const plan = (rows: ElogRow[]) => {
    isLived = isLivedTime(rows, now)
    return isLived ? NO_CHANGE : planTo(rows, withoutTimeAhead(rows, now))
  }
  const options = { lastDay: Number.MAX_SAFE_INTEGER, once: true, evenDuringDownload: true }
  return { outcome: await changeDay(todayMidnight(), plan, options), isLived }
}

/** The carrier can't be asked for the time, so the driver's word counts. */
async function goBackWithClock(): Promise<void> {
  const now = roundLastMin(Date.now())
  const { outcome, isLived } = await takeTimeBack(now)
  if (isLived) return void (await showMessage(text('clock.lived', dateAndTime(now)), TITLE, 'Ok'))
  if (outcome === 'failed') return
  const times = `${formatDate(newestTrustedTime(), 'MM/DD/YYYY HH:mm')} to ${formatDate(now, 'MM/DD/YYYY HH:mm')}`
  await saveEldEdits(`Driver confirmed that the clock was set back from ${times}`, { type: LOG_EDIT })
  await undoLongSleep(now)
  await vouchForClock(now)
}

/**
 * The phone hasn't slept: its clock had leapt ahead, and is right again. A driver who was at work before the leap still was after it, until
 * he chose another duty.
 */
async function undoLongSleep(now: number): Promise<void> {
  // The log tells whole minutes, and may end a little before the phone was last awake.
  const leaptAt = configNumber('SLEPT_SINCE') - 2 * MINUTE
  const plan = (rows: ElogRow[]): DayPlan => {
    const duties = rows.filter(tellsTime)
    const rests = duties.filter((row) => isAssumed(row) && row.starttime >= leaptAt)
    const before = duties[duties.indexOf(rests[0]) - 1]
    const wasAtWork = before && untold(before, rests.at(-1)!.endtime).status === ON_DUTY
    // The duty before them goes on: the next minute's repair fills their time.
    return wasAtWork ? { ...NO_CHANGE, deletes: rests } : NO_CHANGE
  }
  const outcome = await changeDay(dayDelta(now, -1), plan, { lastDay: dayDelta(now, 0), once: true })
  const isAtWork = isRestAssumed() && untold({ status: ON_DUTY, endtime: leaptAt }, now).isHisWord
  if (outcome === 'failed' || outcome === 'locked' || !isAtWork) return
  await storeSettings({ CURRENT_DUTY: ON_DUTY })
  restoreDuty()
}
