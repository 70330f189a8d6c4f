/** The engine went on or off, or told something of its own. */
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
