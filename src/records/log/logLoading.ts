// Whether the phone holds the driver's whole log, or is downloading it. Written by elog/, jobs/sync/ and upload/.
import { record } from '../../core/record.ts'

export type LogLoading = {
  /** The log is being downloaded. */
  getElogActive: boolean
  /** How many percent of the days are stored. -1 once the log is complete: until then, nothing is added to it. */
  downloadEldDay: number
  /** The server wants the phone to download the log anew. */
  ReloadELDFromServer: boolean
}

export const logLoading = record<LogLoading>(() => ({
  getElogActive: false,
  downloadEldDay: 0,
  ReloadELDFromServer: false,
}))
