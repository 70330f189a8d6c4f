// How far the phone holds the driver's log. Written by elog/, jobs/sync/ and upload/.
import { record } from '../../core/record.ts'

export type LogLoading = {
  /** A download of the log runs. */
  getElogActive: boolean
  /** Percent of the stored days; -1 once the stored log is complete. Until then nobody adds to it. */
  downloadEldDay: number
  /** The server asks for a fresh copy. */
  ReloadELDFromServer: boolean
}

export const logLoading = record<LogLoading>(() => ({
  getElogActive: false,
  downloadEldDay: 0,
  ReloadELDFromServer: false,
}))
