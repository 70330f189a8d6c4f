/** The history of a J1939/J1708 device as it came. */
export type HistdumpRow = {
  rowid: number
  rectime: number
  histrec: string
  uploaded: number | null
}
