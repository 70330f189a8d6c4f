import { roundLastMin, todayMidnight } from '../../core/clock.ts'
import { formatDate } from '../../core/dateTexts.ts'
import { record } from '../../core/record.ts'
import { confirmMessage, showMessage } from '../../core/screen/messages.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import { addTexts, text } from '../../i18n/text.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { isLivedTime, withoutTimeAhead } from './timeAhead.ts'
import { isClockFarBehind, newestTrustedTime, vouchForClock } from './trustedClock.ts'

addTexts({
  'clock.behind':
    'This phone says {0}, but it was {1} already. Set its clock right: your log waits until then and keeps your changes. If the clock is right now and was ahead before, the duties that your log has after {0} are removed. Driving is never removed.',
  'clock.lived':
    'Your log has driving or finished days after {0}, and those are never removed. Check the date and time of this phone once more. Your log waits and keeps your changes.',
})

const TITLE = 'WRONG DATE OR TIME'
const IS_RIGHT = 2

const question = record(() => ({ isOpen: false }))

/** A clock that is behind and one that was ahead look the same from inside the phone: only the driver knows which it is. */
export async function askAboutClock(): Promise<void> {
  if (question.isOpen || !isClockFarBehind()) return
  question.isOpen = true
  try {
    const message = text('clock.behind', formatDate(Date.now(), 8), formatDate(newestTrustedTime(), 8))
    const answer = await confirmMessage(message, TITLE, ['Ok', 'The clock is right'])
    // He may mean that he has just set it.
    if (answer === IS_RIGHT && isClockFarBehind()) await goBackWithClock()
  } finally {
    question.isOpen = false
  }
}

async function goBackWithClock(): Promise<void> {
  const now = roundLastMin(Date.now())
  let isLived = false
  const plan = (rows: ElogRow[]) => {
    isLived = isLivedTime(rows, now)
    return isLived ? NO_CHANGE : planTo(rows, withoutTimeAhead(rows, now))
  }
  const outcome = await changeDay(todayMidnight(), plan, { lastDay: Number.MAX_SAFE_INTEGER, once: true })
  if (isLived) return void (await showMessage(text('clock.lived', formatDate(now, 8)), TITLE, 'Ok'))
  if (outcome === 'failed') return
  const times = `${formatDate(newestTrustedTime(), 8)} to ${formatDate(now, 8)}`
  await saveEldEdits(`Driver confirmed that the clock was set back from ${times}`, { type: LOG_EDIT })
  await vouchForClock()
}
