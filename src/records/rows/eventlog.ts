/** An ELD event, or a note of what the driver or the app did. */
export type EventlogRow = {
  rowid: number
  peopleid: number
  rectime: number
  lat: string | null
  lon: string | null
  eventtype: number
  msg: string
  /** Minutes before the same event counts again. */
  freq: number | null
  uploaded: number
  logdate: number
  diagcode: number | null
  assetid: number | null
  odometer: number | null
  enginehours: string | null
  eventcode: string | null
  extramsg: string | null
}
