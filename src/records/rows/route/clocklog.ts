/** The driver's time in a job. */
export type ClocklogRow = {
  rowid: number
  clockid: number
  jobid: number
  scheduleid: number
  routedetailid: number
  clockin: number
  /** Null while it runs. */
  clockout: number | null
  clockinlatlon: string | null
  clockoutlatlon: string | null
}
