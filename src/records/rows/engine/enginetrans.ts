/** An event of the engine: it was switched on or off, or it reported something by itself. */
export type EnginetransRow = {
  rowid: number
  vin: string | null
  type: number
  assetid: number | null
  speed: number | null
  rpm: number | null
  histtime: number | null
  transtime: number
  recordtime: number
  peopleid: number | null
  uploaded: number
  datastream: string
}
