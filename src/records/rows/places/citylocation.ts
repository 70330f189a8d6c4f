/** A place that the server has named before. */
export type CitylocationRow = {
  rowid: number
  city: string
  state: string
  lat: string
  lon: string
  country: string | null
  datetime: number
}
