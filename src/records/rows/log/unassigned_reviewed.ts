/** What a driver said of driving without a driver. */
export type UnassignedReviewedRow = {
  rowid: number
  peopleid: number
  assetname: string
  starttime: number
  endtime: number
  reviewed: number
  assetid: number | null
}
