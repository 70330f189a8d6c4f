/** The stored state of the app, for phones without files. The table has one row, and each column holds a record as JSON. */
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
