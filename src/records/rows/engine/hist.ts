/** A record of the history that a framed J1939 device keeps. */
export type HistRow = {
  rowid: number
  rectime: number
  plugintype: string | number | null
  vin: string | null
  speed: number | null
  odometer: number | null
  dist: number | null
  ignition: number | null
  obdtime: number | null
  processed: number | null
  lastobdtime: number | null
}
