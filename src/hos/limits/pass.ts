import type { DayRow } from '../../elog/rows/dayRows.ts'
import type { Exempt } from '../exemptions/exemptRanges.ts'
import type { Limits } from '../rules/allowances.ts'
import type { Shifts } from './shifts.ts'

/** A log day under one country's rules. */
export type Pass = {
  limits: Limits
  exempt: Exempt
  cycle: CycleLog
  shifts: Shifts
  /** The day's own driving that can break its rules. */
  driving: DayRow[]
}

/** A cycle up to the end of a log day. */
export type CycleLog = {
  /** From the rest with which it began. */
  duties: DayRow[]
  /** The work behind each of them. */
  totals: number[]
  /** The first work that counts; 0 without any. */
  startedAt: number
}
