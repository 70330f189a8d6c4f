// Where the driver stands in quick set-up and in the start of his day. Written by login/; editor/ steps back in the latter.
import { record } from '../../core/record.ts'

export type Wizards = {
  /** The step of quick set-up; 0 is its first page. */
  qsIdx: number
  /** It follows the terms of use, and the server's jobs haven't come since. */
  firstSetup: boolean
  /** It leads through all steps, not to a single one; absent until it is first opened. */
  firstQuickSetup?: boolean
  /** The step of the start of day. */
  sdIdx: number
}

export const wizards = record<Wizards>(() => ({ qsIdx: 0, firstSetup: false, sdIdx: 0 }))
