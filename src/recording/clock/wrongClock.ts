import { driverHasPhone } from '../../config/officer.ts'
import { record } from '../../core/record.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { dateAndTime, formatDate } from '../../core/time/dateTexts.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { certifiedDays, planTo } from '../../elog/rows/dayRows.ts'
import { addTexts, text } from '../../i18n/text.ts'
import { phone } from '../../platform/phone.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { getRequestAPI } from '../../server/hosts/addresses.ts'
import { withoutFuture } from '../minute/runningDuty.ts'
import { isClockFarBehind, newestTrustedTime, vouchForClock } from './trustedClock.ts'

addTexts({
  'clock.behind':
    'This phone says {0}, but it was {1} already. Set its clock right: your log waits until then and keeps your changes. If the clock is right now and was ahead before, the duties that your log has after {0} are removed: enter them anew. Driving is never removed.',
  'clock.unknown':
    'Your carrier can’t be asked for the time now. If the clock is right, say so again when this phone has a network. Your log waits and keeps your changes.',
  'clock.contradicted':
    'This phone says {0}, but your carrier says {1}. Set its clock right: your log waits until then and keeps your changes.',
})

const TITLE = 'WRONG DATE OR TIME'
const IS_RIGHT = 2
/** A clock that was set by hand may differ so much from the carrier's. */
const AGREES_WITHIN = 5 * MINUTE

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
    if (answer === IS_RIGHT) await weighHisWord()
  } finally {
    question.isOpen = false
  }
}

/** If the driver is mistaken, his word would cost him what he has done since. So the carrier's clock must bear him out. */
async function weighHisWord(): Promise<void> {
  const carriersTime = await phone.http.timeAt(getRequestAPI(), 10 * SECOND)
  // He may have set the clock right while the question was open.
  if (!isClockFarBehind()) return
  if (carriersTime === undefined) return void (await showMessage(text('clock.unknown'), TITLE, 'Ok'))
  if (Math.abs(carriersTime - Date.now()) <= AGREES_WITHIN) return goBackWithClock()
  const message = text('clock.contradicted', dateAndTime(Date.now()), dateAndTime(carriersTime))
  await showMessage(message, TITLE, 'Ok')
}

/** Deletes what the log tells after this minute, but for driving and certified days. */
async function goBackWithClock(): Promise<void> {
  const now = roundLastMin(Date.now())
  const plan = (rows: ElogRow[]) => {
    const certified = certifiedDays(rows)
    const open = rows.filter(({ logdate }) => !certified.has(logdate))
    return planTo(open, withoutFuture(open, now))
  }
  const outcome = await changeDay(todayMidnight(), plan, { lastDay: Number.MAX_SAFE_INTEGER, once: true })
  if (outcome === 'failed') return
  const times = `${formatDate(newestTrustedTime(), 'MM/DD/YYYY HH:mm')} to ${formatDate(now, 'MM/DD/YYYY HH:mm')}`
  await saveEldEdits(`Driver and server confirmed that the clock was set back from ${times}`, {
    type: LOG_EDIT,
  })
  await vouchForClock(now)
}
