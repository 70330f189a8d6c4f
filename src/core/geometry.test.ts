/*
 * Checks distances, compass names and geofences at the values where rounding or a boundary decides
 * the result.
 */
import { expect, test } from 'vitest'
import {
  distance,
  distanceInMiles,
  distanceInWholeMiles,
  getCompassDirection,
  isInPolygon,
  isRadiusInPolygon,
} from './geometry.ts'

test('a degree of latitude in every unit', () => {
  expect(distanceInWholeMiles(40, -90, 41, -90)).toBe(69)
  expect(distanceInMiles(40, -90, 41, -90)).toBeCloseTo(69.0976, 3)
  // The three functions don't share one scale: this one takes 69.09 miles for a degree, the two
  // above get 69.0976 from the earth's radius.
  expect(distance(40, -90, 41, -90, 'M')).toBeCloseTo(69.09, 6)
  expect(distance(40, -90, 41, -90, 'K')).toBeCloseTo(111.1896, 3)
  expect(distance(40, -90, 41, -90, 'N')).toBeCloseTo(59.9978, 3)
})

test('points that (nearly) meet are 0 apart, never without a distance', () => {
  // At many latitudes, since rounding lifts the cosine above 1 only at some of them. A single NaN
  // would make the maximum NaN and fail the test.
  const places = Array.from({ length: 500 }, (_, index) => 30 + index / 17)
  const apart = places.flatMap((lat) => [
    distanceInMiles(lat, -lat, lat, -lat),
    distance(lat, -lat, lat + 1e-9, -lat, 'M'),
  ])
  expect(Math.max(...apart)).toBeLessThan(0.001)
})

// Each name covers 22.5 degrees around its direction. 348.75 / 22.5 = 15.5 rounds to 16, past the
// last name, and falls back to N.
test.each([
  [0, 'N'],
  [11.24, 'N'],
  [11.25, 'NNE'],
  [90, 'E'],
  [348.74, 'NNW'],
  [348.75, 'N'],
  [359.9, 'N'],
])('%d degrees is %s', (bearing, name) => {
  expect(getCompassDirection(bearing)).toBe(name)
})

/**
 * The blanks are deliberate: corners must be read with or without them.
 */
const SQUARE = ['0,0', '0, 10', '10,10', '10 , 0']

test.each([
  { lat: 5, lon: 5, isIn: true },
  { lat: 15, lon: 5, isIn: false },
  { lat: 5, lon: -1, isIn: false },
])('$lat, $lon in a square', ({ lat, lon, isIn }) => {
  expect(isInPolygon(lat, lon, SQUARE)).toBe(isIn)
  // Repeating the first corner adds an edge of no length, which changes nothing.
  expect(isInPolygon(lat, lon, [...SQUARE, SQUARE[0]])).toBe(isIn)
})

// 40 m by 40 m around 45, -90.
const METRE = 1 / 111_111
/**
 * At 45° a degree of longitude is shorter than one of latitude by the factor √½, so the eastward
 * offsets are divided by it.
 */
const yard = [
  [-20, -20],
  [-20, 20],
  [20, 20],
  [20, -20],
].map(([north, east]) => `${45 + north * METRE},${-90 + (east * METRE) / Math.SQRT1_2}`)

// The north edge lies 20 m from the centre, so a position 50 m north is 30 m outside, within a
// radius of 35.
test.each([
  { where: 'in the middle of a yard smaller than the circle', north: 0, radius: 100, isNear: true },
  { where: '30 m outside', north: 50, radius: 35, isNear: true },
  { where: '60 m outside', north: 80, radius: 35, isNear: false },
  { where: 'outside, with the whole yard in the circle', north: 50, radius: 500, isNear: true },
])('$where', ({ north, radius, isNear }) => {
  expect(isRadiusInPolygon(45 + north * METRE, -90, radius, yard)).toBe(isNear)
})

test('nobody is in a geofence without corners', () => {
  expect(isRadiusInPolygon(45, -90, 100, [])).toBe(false)
})
