/** The odometer that a driver read off a truck's dashboard. */
export type InitodometerRow = {
  rowid: number
  peopleid: number
  calcodometer: number
  tractorid: number
  odometer: number
  distance: number
}
