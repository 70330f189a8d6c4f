import type { Duty } from '../records/elogRow.ts'

export type DutyChoice = {
  /** 1 when the driver chose to drive; else the device recorded it. */
  eventStatus?: number
  /** Oil-field waiting time. */
  waitTime?: boolean
  /** On-duty time that counts as the 30-minute break. */
  restBreakOnDuty?: boolean
}

/** Changes the duty from the present minute on. The screen shows it at once; it resolves when it is stored. */
export async function setCurrentDuty(_status: Duty, _choice: DutyChoice = {}): Promise<void> {}
