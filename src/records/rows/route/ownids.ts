/** Something that was made on the phone: its id there, and the carrier's id for it. */
export type OwnidsRow = {
  rowid: number
  localid: number
  ownid: number
}
