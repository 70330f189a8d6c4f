// Where things lie, in metres from the driver's home yard.
export type Spot = { lat: number; lon: number }

export const HOME: Spot = { lat: 37.08, lon: -94.51 }
/** A degree of latitude. */
export const METERS = 111_200
const EAST = METERS * Math.cos((HOME.lat * Math.PI) / 180)

/** So many metres north and east of a spot. */
export const beside = ({ lat, lon }: Spot, north: number, east = 0): Spot => ({
  lat: lat + north / METERS,
  lon: lon + east / EAST,
})

export const metersApart = (one: Spot, other: Spot) =>
  Math.hypot((one.lat - other.lat) * METERS, (one.lon - other.lon) * EAST)

export const between = (from: Spot, to: Spot, share: number): Spot => ({
  lat: from.lat + (to.lat - from.lat) * share,
  lon: from.lon + (to.lon - from.lon) * share,
})
