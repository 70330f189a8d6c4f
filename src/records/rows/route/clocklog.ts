/** How long the driver was clocked in at a job. */
export type ClocklogRow = {
  rowid: number
  clockid: number
  jobid: number
  scheduleid: number
  routedetailid: number
  clockin: number
  /** Null while the driver is still clocked in. */
  clockout: number | null
  clockinlatlon: string | null
  clockoutlatlon: string | null
}
