/** A call for help on its way to the server. */
export type TicketsRow = {
  rowid: number
  peopleid: number
  timestamp: number
  notes: string
  snapshot: string
}
