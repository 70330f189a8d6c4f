import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { dayMarker } from '../../elog/day/deferral.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { getViolations } from '../../hos/violations.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { type ElogRow, HOURS_DEFERRED, HOURS_MADE_UP, type NewElogRow } from '../../records/log/elogRow.ts'
import { showPanel } from '../panels.ts'
import DeferHours from './DeferHours.vue'
import { editDay, tellLocked } from './editDay.ts'

export async function showDeferHours(): Promise<void> {
  if (mustWait()) return
  const day = eLogData.currentLogDate
  await showPanel({ view: DeferHours, props: { save: (hours: number | '') => deferOffDuty(day, hours) } })
}

/** Moves 1 or 2 of the day's hours off duty to the next day. False if that was refused: the driver has been told why. */
export async function deferOffDuty(day: number, hours: number | ''): Promise<boolean> {
  if (hours !== 1 && hours !== 2) {
    const refusal = 'Invalid number of Off-Duty hours deferred. Must be 2 or less based on the regulation.'
    await showMessage(refusal, 'INVALID DEFERRED HOURS', 'Ok')
    return false
  }
  return changeDeferral(day, markersOf(day, hours), `Driver added deferred ${hours} Off-Duty hours`)
}

export async function removeDeferOffDuty(): Promise<void> {
  const day = eLogData.currentLogDate
  if (mustWait()) return
  if (eLogData.logIsSigned) return tellLocked()
  const question = 'Are you sure you want to remove the deferred Off-Duty hours?'
  if ((await confirmMessage(question, 'REMOVE DEFERRED', ['Yes', 'Cancel'])) !== 1) return
  await changeDeferral(day, [], 'Driver removed deferred Off-Duty hours')
}

/** The rows that mark both days of a deferral. If the next day is still to come, its row is written when it is first shown. */
function markersOf(day: number, hours: 1 | 2): NewElogRow[] {
  const first = dayMarker(HOURS_DEFERRED + hours, day)
  return day < todayMidnight() ? [first, dayMarker(HOURS_MADE_UP + hours, dayDelta(day, 1))] : [first]
}

/**
 * Replaces the markers of the day and of the next one. If a second deferral began on the next day, it ends, and its marker on
 * the third day is removed. All of this is one change, so that no deferral is left with one of its two days.
 */
async function changeDeferral(day: number, markers: NewElogRow[], what: string): Promise<boolean> {
  const nextDay = dayDelta(day, 1)
  const thirdDay = dayDelta(day, 2)
  const plan = (rows: ElogRow[]) => {
    const isNextDeferring = rows.some((row) => row.logdate === nextDay && isMarker(row, HOURS_DEFERRED))
    const isOver = (row: ElogRow) =>
      row.logdate === thirdDay
        ? isNextDeferring && isMarker(row, HOURS_MADE_UP)
        : isMarker(row, HOURS_DEFERRED) || isMarker(row, HOURS_MADE_UP)
    return planTo(rows, [...rows.filter((row) => !isOver(row)), ...markers])
  }
  const alongside = [eldEdit(`${what} for ${formatDate(day, 'MM/DD/YYYY HH:mm')}`, { type: AUDIT_NOTE })]
  if (!(await editDay(day, plan, { lastDay: thirdDay, alongside }))) return false
  await getViolations(day, { force: true })
  if (day < todayMidnight()) await getViolations(nextDay, { force: true })
  return true
}

const isMarker = ({ status }: ElogRow, kind: typeof HOURS_DEFERRED | typeof HOURS_MADE_UP) =>
  status >= kind && status <= kind + 2
