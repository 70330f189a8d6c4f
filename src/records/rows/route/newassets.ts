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
  /** The driver whose row it is. Null until another driver takes the phone. */
  peopleid: number | null
}
