/** The memory snapshot where there are no files: one row, each column a record's JSON text. */
export type JobsRow = {
  rowid: number
  colid: string
  jobsjson: string | null
  mobilesettings: string | null
  routedata: string | null
  daylist: string | null
  activejobs: string | null
  assetlist: string | null
  jobrates: string | null
  driverlist: string | null
  lte: string | null
  elogdata: string | null
  eldsummary: string | null
  joblistall: string | null
}
