/** An ELD event, or a note of what the driver or the app did. */
export type EventlogRow = {
  rowid: number
  peopleid: number
  rectime: number
  lat: string | null
  lon: string | null
  eventtype: number
  msg: string
  /** Of a malfunction: for how long it isn't noted again. Of an edit: its details. */
  freq: number | string | null
  uploaded: number
  logdate: number
  /** The event code in the officer's file: 3 if the log couldn't be recorded, otherwise 1. */
  diagcode: number | null
  assetid: number | null
  odometer: number | null
  enginehours: string | null
  eventcode: string | null
  extramsg: string | null
}
