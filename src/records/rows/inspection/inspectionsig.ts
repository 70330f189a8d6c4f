/** The signature of an inspection. The table stays empty: every signature goes into `signature`. */
export type InspectionsigRow = {
  rowid: number
  peopleid: number
  logtime: number
  sigfile: string
}
