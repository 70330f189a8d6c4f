/** A truck or trailer, made on the phone, on its way to the server. */
export type NewassetsRow = {
  rowid: number
  assetid: number
  assetname: string
  assetmake: string | null
  assetmodel: string | null
  assetyear: string | number | null
  assetinfo: string | null
  assettype: 1 | 2
  /** The driver whose row it is. Null only in a row of an earlier version, until the app's start names the last driver there. */
  peopleid: number | null
}
