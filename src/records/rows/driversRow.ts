/** What each row of a driver's own has. */
export type DriversRow = {
  /** The driver whose row it is. Null only in a row of an earlier version, until the app's start names the last driver there. */
  peopleid: number | null
}
