/** The `type` of an event. One with a `datastream` has `POWER_ON` plus the index of the device's feature. */
export const ENGINE_OFF = 0
export const ENGINE_ON = 1
/** Of a PT30, that it got power. */
export const IDLING = 2
export const POWER_ON = 3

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
