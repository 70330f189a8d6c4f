/*
 * Lets the driver correct the odometer of one duty, in the numbers of the truck's dashboard. The
 * stored miles are turned into dashboard values on opening and back on saving. The row is looked
 * up again at the time of saving, because the log may have changed while the panel was open. The
 * note for the event log goes along with the row's change, and only after a stored change is
 * today's route corrected too.
 */
import { ref } from 'vue'
import { getDistText } from '../../config/facts/measures.ts'
import { countTo } from '../../config/lookups/routeOdometers.ts'
import { dutyString } from '../../core/cycles.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { eldEdit } from '../../elog/events/eldEvents.ts'
import type { DayPlan } from '../../elog/rows/dayRows.ts'
import { shownOnDash, typedFromDash } from '../../papers/odometers/odometerScales.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { BY_DRIVER, DRIVING, type Duty, type ElogRow } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { closePanel } from '../panels.ts'

/** A duty row. `day`, start and status identify it. */
export type OdometerOfDuty = {
  day: number
  startTime: number
  status: Duty
  /** The engine's, in miles. */
  odometer: number | null
  /**
   * Selects the truck whose dashboard scale is used in both directions.
   */
  assetid: number
}

export function openDutyOdometer(duty: OdometerOfDuty) {
  // An odometer of null or 0 is shown as 0 and isn't converted.
  const before = duty.odometer ? shownOnDash(duty.odometer, duty.assetid) : 0
  const dashBoardOdometer = ref<number | ''>(before)

  async function saveDutyOdometer(): Promise<void> {
    const entered = Math.round(Number(dashBoardOdometer.value))
    // An emptied field changes nothing.
    if (dashBoardOdometer.value === '' || entered === before) return closePanel()

    const odometer = typedFromDash(entered, duty.assetid)
    const outcome = await changeDay(duty.day, (rows) => withOdometer(rows, duty, odometer), {
      alongside: [eldEdit(noteOf(duty, before, entered), { logDate: duty.day })],
    })
    // Only after a stored change; otherwise the route would follow a correction that the log
    // doesn't have.
    if (outcome === 'changed') countBack(duty, odometer)
    await closePanel()
    if (outcome === 'unchanged') await showMessage('This duty has changed meanwhile.', 'ODOMETER', 'Ok')
    else await tellUnstored(outcome, 'note')
  }

  return { dashBoardOdometer, saveDutyOdometer }
}

/** Corrects today's route, too: after a sign-in its odometer was taken from the driver's last duty. */
function countBack({ odometer }: OdometerOfDuty, corrected: number): void {
  // If duty and route both stand at 100,000 and the driver corrects to 99,500, the route goes back
  // to 99,500. If the truck has driven on to 100,020, or the new value is higher, the route stays.
  if (odometer === routeData.routeODEnd && corrected < (odometer ?? 0)) countTo(corrected)
}

function withOdometer(rows: ElogRow[], { startTime, status }: OdometerOfDuty, odometer: number): DayPlan {
  const duty = rows.find((row) => row.starttime === startTime && row.status === status)
  // Leads to the outcome `unchanged`, for which the driver gets a message and no note is stored.
  if (!duty) return NO_CHANGE
  // Driving stays marked as recorded by the device; only its odometer counts as edited.
  const edited = status === DRIVING ? { driveodomedit: 1 } : { eventstatus: BY_DRIVER }
  return { ...NO_CHANGE, updates: [{ ...duty, odometer, ...edited }] }
}

/**
 * Names the dashboard's values, which the driver saw and typed. The note may say 101000 to 101500
 * while the row goes from 100,000 to 100,500.
 */
function noteOf({ day, startTime, status }: OdometerOfDuty, before: number, entered: number): string {
  const unit = getDistText('capital')
  const duty = `at ${formatDate(startTime, 'MM/DD/YYYY HH:mm')} for ${dutyString(status)} Status`
  return `Odometer ${before} ${unit} changed to ${entered} ${unit} ${duty} for ${formatDate(day, 'MM/DD/YYYY')}`
}
