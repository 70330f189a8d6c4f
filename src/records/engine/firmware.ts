// Updates of the engine devices' firmware. The first four are written by jobs/, all else by the links.

import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'

export type Firmware = {
  /** The version that each generation of devices shall get; empty: none. */
  UPDATE_FW: string
  UPDATE_FW2: string
  UPDATE_FW5: string
  /** The image for a framed J1939 device, if none is chosen for it. */
  DEFAULT_FW: string
  /** The version on the linked device: a number, or a text with "B" in it; 0 while unknown. */
  ioSixFwVersion: number | string
  /** When the running update began; 0 without one. The device is asked nothing else meanwhile. */
  updateBegunAt: number
  /** When the upload to the device's web server began; 0 without one. */
  webUploadBegunAt: number
  lastUpdateBegunAt: number
  /** The carrier's support wants the update now. */
  forceFWUpdate: boolean
  /** The page for an update by hand is open. */
  manualButtonCommInProcess: boolean
  sentVersion: string
  /** How much of the image the device has. */
  fwUpdatePercent: number
  /** The name of the text that tells why the last update failed. */
  whyUpdateFailed: string
  timeBetweenTries: number
  /** An image is sent in pieces of so many bytes, with a pause in ms after each. */
  chunkSize: number
  downloadPauseTime: number
}

export const firmware = record<Firmware>(() => ({
  UPDATE_FW: '',
  UPDATE_FW2: '',
  UPDATE_FW5: '',
  DEFAULT_FW: '',
  ioSixFwVersion: 0,
  updateBegunAt: 0,
  webUploadBegunAt: 0,
  lastUpdateBegunAt: 0,
  forceFWUpdate: false,
  manualButtonCommInProcess: false,
  sentVersion: '',
  fwUpdatePercent: 0,
  whyUpdateFailed: '',
  timeBetweenTries: 30 * MINUTE,
  chunkSize: 10000,
  downloadPauseTime: 100,
}))
