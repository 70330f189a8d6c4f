import type { ACCEPTED, REJECTED } from '../../log/unassignedDriving.ts'

/** Whether a driver has accepted or rejected a drive that stood in nobody's log. */
export type UnassignedReviewedRow = {
  rowid: number
  peopleid: number
  assetname: string
  starttime: number
  endtime: number
  reviewed: typeof ACCEPTED | typeof REJECTED
  assetid: number | null
}
