import { signal } from '../../core/signal.ts'
import { HOUR } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { runningBreak } from '../../hos/exemptions/exemptions.ts'
import { REST_BREAK } from '../../hos/limits/restBreak.ts'
import { breakDue } from '../../hos/violations.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'

const NOTE = '30 Minute Break'

export const breakTaken = signal<'begins' | 'ends'>()

/** Whether the driver would end his break before its 30 minutes are over. When his truck drives off, the break has ended already. */
export const isBreakTooShort = () => hoursLeft.takingBreak && breakDue.isOwed && runningBreak() < REST_BREAK

export async function beginBreak(): Promise<void> {
  breakTaken.emit('begins')
  await saveEldEdits('Start 30 minute break', { type: AUDIT_NOTE })
}

/**
 * The driver is back at work. A complete break gets a note in its row, behind the driver's own notes. `end` resolves when the log has
 * the row's end.
 */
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
