/** Whether a driver has accepted or rejected a drive that stood in nobody's log. */
export type UnassignedReviewedRow = {
  rowid: number
  peopleid: number
  assetname: string
  starttime: number
  endtime: number
  reviewed: number
  assetid: number | null
}
