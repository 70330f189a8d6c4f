// The firmware of the engine devices. The targets come from jobs/, the rest is written by the links.

import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'

export type Firmware = {
  /** What the server wants on each generation of devices; empty for no change. */
  UPDATE_FW: string
  UPDATE_FW2: string
  UPDATE_FW5: string
  /** The image of a framed J1939 device for which none is chosen. */
  DEFAULT_FW: string
  /** What the connected device runs: a number, or a text with "B" in it; 0 while unknown. */
  ioSixFwVersion: number | string
  /** Since when an image is on its way to the device, which is asked nothing else meanwhile; else 0. */
  startiOSixSocketDownloadInProcess: number
  /** Since when it goes up by the device's web server; else 0. */
  iOSixSocketDownloadInProcess: number
  /** When the sender last told how far it is. */
  lastWrittenfwUpdatePercent: number
  /** When the last image set out. */
  lastOpenIOSixSocketDownload: number
  /** The carrier's support wants the update now. */
  forceFWUpdate: boolean
  /** The page for an update by hand is open. */
  manualButtonCommInProcess: boolean
  /** The version of the last image that set out. */
  sentVersion: string
  /** How much of it is on the device. */
  fwUpdatePercent: number
  /** Why the last update failed: the name of a text. */
  fmUpdateStatusError: string
  timeBetweenTries: number
  /** How an image is sent: bytes a piece, and ms between two. */
  chunkSize: number
  downloadPauseTime: number
}

export const firmware = record<Firmware>(() => ({
  UPDATE_FW: '',
  UPDATE_FW2: '',
  UPDATE_FW5: '',
  DEFAULT_FW: '',
  ioSixFwVersion: 0,
  startiOSixSocketDownloadInProcess: 0,
  iOSixSocketDownloadInProcess: 0,
  lastWrittenfwUpdatePercent: 0,
  lastOpenIOSixSocketDownload: 0,
  forceFWUpdate: false,
  manualButtonCommInProcess: false,
  sentVersion: '',
  fwUpdatePercent: 0,
  fmUpdateStatusError: '',
  timeBetweenTries: 30 * MINUTE,
  chunkSize: 10000,
  downloadPauseTime: 100,
}))
