import type { CycleLog } from './cycle.ts'
import type { Exempt } from './exempt.ts'
import type { Limits } from './limits.ts'
import type { Shifts } from './shift.ts'

/** A log day under one country's rules. */
export type Pass = { limits: Limits; exempt: Exempt; cycle: CycleLog; shifts: Shifts }
