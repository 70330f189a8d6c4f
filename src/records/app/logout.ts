// A log-out that is under way. Written by login/ only.
import { record } from '../../core/record.ts'

export type Logout = {
  /** By table: how many rows have still to be sent. */
  recCount: Record<string, number>
  /** The driver didn't want to wait until all is sent, and stays signed in. */
  isCalledOff: boolean
}

export const logout = record<Logout>(() => ({ recCount: {}, isCalledOff: false }))
