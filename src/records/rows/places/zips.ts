/** A place by its ZIP code. The table stays empty: the gazetteer is part of the app. */
export type ZipsRow = {
  rowid: number
  zip: string
  city: string
  state: string
  lat: number
  lon: number
  timezone: number
  dst: number
  coslat: number
  sinlat: number
  coslon: number
  sinlon: number
}
