// How we stand with the server. Written by server/ and upload/; whoever queues a request counts it.
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'

export type Uploads = {
  /** The server has answered in this run. */
  dataConnected: boolean
  /** Rows of `sendqueue` that wait. */
  sendQItems: number
  /** When every row of the log was last sent. */
  lastFullUpload: number
  /** The server has today's log as it stood then; 0 before it has taken it in this run. */
  todaySentAsOf: number
  /** Log files leave only after the log and the engine's records. */
  waitForLogUpload: boolean
  /** The least time between two uploads of the log, in ms. */
  logUploadFrequency: number
  /** The first log day that is sent; 0 is every one. */
  logUploadFromDate: number
}

export const uploads = record<Uploads>(() => ({
  dataConnected: false,
  sendQItems: 0,
  lastFullUpload: 0,
  todaySentAsOf: 0,
  waitForLogUpload: true,
  logUploadFrequency: 6 * MINUTE,
  logUploadFromDate: 0,
}))
