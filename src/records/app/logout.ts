// The log-out that runs. Written by login/ only.
import { record } from '../../core/record.ts'

export type Logout = {
  /** Rows that the server still lacks, by table. */
  recCount: Record<string, number>
  /** The driver would rather stay than wait until all is sent. */
  isCalledOff: boolean
}

export const logout = record<Logout>(() => ({ recCount: {}, isCalledOff: false }))
