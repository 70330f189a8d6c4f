// Driving that stands in no driver's log. Written by recording/. The driver reviews it: that page adds his decisions.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'

export const ACCEPTED = 1
export const REJECTED = 2

export type UnassignedDrive = {
  /** Whole minutes. A drive in the minutes 7:00 to 7:04 ends at 7:05. */
  startTime: number
  endTime: number
  /** How far it went, beside the truck's other drives of that day. */
  way: number
  DRIVEDAY: number
  assetid: number
  /** The driver's log names this truck on that day. */
  isInLog: boolean
  /** Where it began. */
  lat: string
  lon: string
  vin: string
  reviewed?: typeof ACCEPTED | typeof REJECTED
}

export const unassignedDriving = record<{
  /** Up to thousands, so it isn't reactive: replace the whole list with `setDrives`. */
  drives: UnassignedDrive[]
  /** The driver is reviewing the drives: the list isn't changed meanwhile. */
  busyGettingUnassignedDriving: boolean
  /** The driver last reviewed half a year, not only two weeks. */
  unassignedType: boolean
}>(() => ({
  drives: [],
  busyGettingUnassignedDriving: false,
  unassignedType: false,
}))

export function setDrives(drives: UnassignedDrive[]): void {
  unassignedDriving.drives = markRaw(drives)
}
