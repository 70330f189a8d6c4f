/** An inspection, a purchase of fuel or a repair on its way to the server. */
export type AssetlogRow = {
  rowid: number
  assetid: number
  peopleid: number
  type: number
  fuelgallons: string | number | null
  odometer: number | null
  logtime: number
  fuelcost: string | number | null
  notes: string | null
  lat: number | null
  lon: number | null
  routeid: number | null
  /** The check list as JSON. */
  inspectitems: string | null
  pictureid: number | string | null
  dvirsigtime: number | null
  resolvedby: string | null
  resolution: string | null
  parts: string | null
  scheduletype: string | null
  maindate: number | null
  inspectionsummary: string | null
  trailername: string | null
  assetid2: number | null
  trailerlicense: string | null
}
