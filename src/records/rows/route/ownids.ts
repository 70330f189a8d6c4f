/** The id that the phone gave to something it made, and the one that the carrier gave it. */
export type OwnidsRow = {
  rowid: number
  localid: number
  ownid: number
}
