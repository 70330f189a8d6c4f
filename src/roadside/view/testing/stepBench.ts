/*
 * Measures how long the officer's view takes to show another day. Days dense with duties are
 * written first, then the view is opened, and `medianTime` gets one function that steps back to
 * yesterday and one that brings today back. Both press the page's own buttons and learn from its
 * heading which day is shown.
 */
import { pushPage } from '../../../core/screen/pages/pageStack.ts'
import { HOUR, SECOND } from '../../../core/text/units.ts'
import { dayDelta, dayLength, todayMidnight } from '../../../core/time/clock.ts'
import { wait } from '../../../core/time/timers.ts'
import { changeDay, NO_CHANGE } from '../../../elog/changeDay.ts'
import { medianTime } from '../../../hos/testing/bench.ts'
import { toldLog } from '../../../hos/testing/sampleLog.ts'

const DAYS = 8

/** In ms, from the officer's tap until he sees the other day, with many short duties on each. */
export async function timeOfStep(): Promise<number> {
  await writeLog()
  await pushPage('elogrecap')
  await isShown('today')
  return medianTime(
    async () => {
      press('Previous day')
      await isShown('yesterday')
      // The timer fires only after the next frame has begun, so drawing the day counts too.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
    },
    async () => {
      // With today on screen there is nothing to undo. The wait outlasts the second in which the
      // view ignores another step.
      if (dayText().includes('today')) return wait(1.1 * SECOND)
      await wait(1.1 * SECOND)
      press('Next day')
      await isShown('today')
      await wait(1.1 * SECOND)
    },
  )
}

const dayText = () => document.querySelector('.recap h2')?.textContent ?? ''
const press = (name: string) => document.querySelector<HTMLElement>(`.recap [aria-label="${name}"]`)!.click()

async function isShown(day: string): Promise<void> {
  while (!dayText().includes(day)) await new Promise((done) => setTimeout(done))
}

async function writeLog(): Promise<void> {
  const today = todayMidnight()
  const first = dayDelta(today, 1 - DAYS)
  // Twelve pairs of 0:15 and 0:45 fill 12 hours. With the 6 before them that leaves 6 of a 24-hour
  // day, or 5 of a 23-hour one.
  const stops = Array(12).fill('on 0:15, drive 0:45').join(', ')
  const rows = Array.from({ length: DAYS }, (_, index) => dayDelta(first, index)).flatMap((day) =>
    toldLog(day, `off 6, ${stops}, off ${dayLength(day) / HOUR - 18}`).map(({ rowid: _, ...row }) => row),
  )
  await changeDay(first, (old) => ({ ...NO_CHANGE, deletes: old, inserts: rows }), {
    mayCutDriving: 'copy of the server',
    lastDay: today,
    evenCertified: true,
  })
  // The sign-in's own work would count for it.
  await wait(5 * SECOND)
}
