/** A mark that every start leaves. */
export type DbverRow = {
  rowid: number
  ver: string
}
