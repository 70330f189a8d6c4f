// The log-out that runs. Written by login/ only.
import { record } from '../../core/record.ts'

export type Logout = {
  /** The server's `ForceLogout`, of which 2 doesn't wait for every table; absent when the driver logs out himself. */
  logOutType?: number
  /** Rows that the server still lacks, by table. */
  recCount: Record<string, number>
}

export const logout = record<Logout>(() => ({ recCount: {} }))
