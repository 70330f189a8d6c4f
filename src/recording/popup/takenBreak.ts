import { signal } from '../../core/signal.ts'
import { HOUR } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { runningBreak } from '../../hos/exemptions/exemptions.ts'
import { REST_BREAK } from '../../hos/limits/restBreak.ts'
import { breakDue } from '../../hos/violations.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'

const NOTE = '30 Minute Break'

/** The driver takes the 30-minute break, or does something else again. */
export const breakTaken = signal<'begins' | 'ends'>()

/** A truck that drove off has ended the break already. */
export const isBreakTooShort = () =>
  hoursLeft.takingBreak && duty.currentDuty === OFF_DUTY && breakDue.isOwed && runningBreak() < REST_BREAK

export async function beginBreak(): Promise<void> {
  breakTaken.emit('begins')
  await saveEldEdits('Start 30 minute break', { type: AUDIT_NOTE })
}

/** The driver is back at work. A whole break is noted beside what he has written, once the log holds it to its `end`. */
export async function noteEndOfBreak(end: Promise<unknown>): Promise<void> {
  const length = runningBreak()
  if (!breakDue.isOwed) return
  if (length < REST_BREAK) {
    await saveEldEdits('Return to On-Duty without completing 30 minute break.', { type: AUDIT_NOTE })
  } else if (length < 2 * HOUR) await end.then(noteBreak)
}

const noteBreak = () =>
  changeDay(todayMidnight(), (rows) => {
    const rest = rows.findLast(({ status }) => status === OFF_DUTY)
    if (!rest || rest.reason.includes(NOTE)) return NO_CHANGE
    return { ...NO_CHANGE, updates: [{ ...rest, reason: `${rest.reason} ${NOTE}`.trim() }] }
  })
