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
  /** The day's driving under this country's rules, without exempt time. Nothing else can break them. */
  driving: DayRow[]
}

/** A cycle up to the end of a log day. */
export type CycleLog = {
  /** The duties since the rest that began the cycle. */
  duties: DayRow[]
  /** For each duty, the cycle's work up to its end, in ms. */
  totals: number[]
  /** When the first work that counts began; 0 if there was none. */
  startedAt: number
}
