// Driving that no driver's log explains. Written by recording/; the review adds the driver's decisions.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'

export const ACCEPTED = 1
export const REJECTED = 2

export type UnassignedDrive = {
  /** Whole minutes; the end is the first that no longer belongs to it. */
  startTime: number
  endTime: number
  /** The log day. */
  DRIVEDAY: number
  assetid: number
  /** Where it began. */
  lat: string
  lon: string
  /** Where it ended. */
  stop: { lat: string; lon: string }
  vin: string
  reviewed?: typeof ACCEPTED | typeof REJECTED
}

export const unassignedDriving = record<{
  /** Up to thousands: nothing watches the list, only its replacement by `setDrives`. */
  drives: UnassignedDrive[]
  /** The driver reviews them, and the list stays as it is. */
  busyGettingUnassignedDriving: boolean
  /** The review was last opened for half a year, not for two weeks. */
  unassignedType: boolean
}>(() => ({
  drives: [],
  busyGettingUnassignedDriving: false,
  unassignedType: false,
}))

export function setDrives(drives: UnassignedDrive[]): void {
  unassignedDriving.drives = markRaw(drives)
}
