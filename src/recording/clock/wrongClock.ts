import { roundLastMin, todayMidnight } from '../../core/clock.ts'
import { formatDate } from '../../core/dateTexts.ts'
import { record } from '../../core/record.ts'
import { confirmMessage } from '../../core/screen/messages.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { certifiedDays, planTo } from '../../elog/rows/dayRows.ts'
import { addTexts, text } from '../../i18n/text.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { withoutFuture } from '../minute/runningDuty.ts'
import { isClockFarBehind, newestTrustedTime, vouchForClock } from './trustedClock.ts'

addTexts({
  'clock.behind':
    'This phone says {0}, but it was {1} already. Set its clock right: your log waits until then and keeps your changes. If the clock is right now and was ahead before, the duties that your log has after {0} are removed.',
})

const IS_RIGHT = 2

const question = record(() => ({ isOpen: false }))

/** A clock that is behind and one that was ahead look the same from inside the phone: only the driver knows which it is. */
export async function askAboutClock(): Promise<void> {
  if (question.isOpen || !isClockFarBehind()) return
  question.isOpen = true
  try {
    const message = text('clock.behind', formatDate(Date.now(), 8), formatDate(newestTrustedTime(), 8))
    const answer = await confirmMessage(message, 'WRONG DATE OR TIME', ['Ok', 'The clock is right'])
    // He may mean that he has just set it.
    if (answer === IS_RIGHT && isClockFarBehind()) await goBackWithClock()
  } finally {
    question.isOpen = false
  }
}

async function goBackWithClock(): Promise<void> {
  const now = roundLastMin(Date.now())
  const withoutTimeAhead = (rows: ElogRow[]) => {
    const certified = certifiedDays(rows)
    const open = rows.filter(({ logdate }) => !certified.has(logdate))
    return planTo(open, withoutFuture(open, now))
  }
  const times = `${formatDate(newestTrustedTime(), 8)} to ${formatDate(now, 8)}`
  await saveEldEdits(`Driver confirmed that the clock was set back from ${times}`, { type: LOG_EDIT })
  const everyDay = {
    lastDay: Number.MAX_SAFE_INTEGER,
    once: true,
    mayCutDriving: 'minute told ahead',
  } as const
  if ((await changeDay(todayMidnight(), withoutTimeAhead, everyDay)) !== 'failed') await vouchForClock()
}
