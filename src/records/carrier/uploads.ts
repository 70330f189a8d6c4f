// What the server has got, and what still waits. Written by server/ and upload/. `sendQItems` is counted up by whoever queues a request.
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'

export type Uploads = {
  /** The server has answered in this run. */
  dataConnected: boolean
  /** How many rows wait in the table `sendqueue`. */
  sendQItems: number
  lastFullUpload: number
  /** The server has today's log as it was at this time. 0 until it has taken the log in this run of the app. */
  todaySentAsOf: number
  /** The app's log files wait until the driver's log and the engine's records are sent. */
  waitForLogUpload: boolean
  /** The least time between two uploads of the log, in ms. */
  logUploadFrequency: number
  /** The first log day that is sent; 0: all of them. */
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
