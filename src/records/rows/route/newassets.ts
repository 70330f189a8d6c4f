import type { DriversRow } from '../driversRow.ts'

/** A truck or trailer, made on the phone, on its way to the server. */
export type NewassetsRow = DriversRow & {
  rowid: number
  assetid: number
  assetname: string
  assetmake: string | null
  assetmodel: string | null
  assetyear: string | number | null
  assetinfo: string | null
  assettype: 1 | 2
}
