import { DRIVING, INTERMEDIATE_LOG, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import type { DutyEntry } from '../load/dutyEntries.ts'

/** With what odometer and engine showed then; 0 while unknown. */
export type MeteredEntry = DutyEntry & { miles: number; hours: number }

const ON_THE_ROAD = [DRIVING, INTERMEDIATE_LOG]
const DUTIES = [OFF_DUTY, SLEEPER, DRIVING, ON_DUTY, INTERMEDIATE_LOG]

/** A day's entries: only driving moves the readings on. */
export function withReadings(entries: DutyEntry[]): MeteredEntry[] {
  let [miles, hours] = [0, 0]
  let duty: number | undefined
  return entries.map((entry) => {
    const { dutyStatus, odometer, engineHours = 0 } = entry
    const hasDriven = ON_THE_ROAD.includes(duty ?? OFF_DUTY) || (!miles && ON_THE_ROAD.includes(dutyStatus))
    if (odometer > miles && hasDriven) [miles, hours] = [odometer, engineHours]
    // A yard move or personal conveyance lies over a duty.
    if (DUTIES.includes(dutyStatus)) duty = dutyStatus
    return { ...entry, miles, hours }
  })
}
