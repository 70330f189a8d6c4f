/*
 * Checks which state or province a position falls in. The country is settled first, and only that
 * country's outlines are then searched, so Detroit and Windsor can't take each other's.
 */
import { expect, test } from 'vitest'
import { getCountryFromLatLon } from './states.ts'

// Honolulu has a state here, although getCountry puts it outside the continent. Monterrey lies in
// no outline, so its country becomes "None" along with its state, as it does for 0, 0 and for no
// number.
test.each([
  ['Denver', 39.74, -104.99, 'US Colorado'],
  ['Marquette', 46.54, -87.4, 'US Michigan'],
  ['Detroit', 42.331, -83.046, 'US Michigan'],
  ['Windsor', 42.314, -83.037, 'CA Ontario'],
  ['Guymon in the panhandle', 36.68, -101.48, 'US Oklahoma'],
  ['El Paso', 31.77, -106.44, 'US Texas'],
  ['Providence', 41.82, -71.41, 'US Rhode_Island'],
  ['Juneau', 58.3, -134.42, 'US Alaska'],
  ['Honolulu', 21.3, -157.86, 'US Hawaii'],
  ['Jasper', 52.87, -118.08, 'CA Alberta'],
  ['Prince Rupert', 54.31, -130.32, 'CA BritishColumbia'],
  ['Regina', 50.45, -104.61, 'CA Saskatchewan'],
  ['Winnipeg', 49.9, -97.14, 'CA Manitoba'],
  ['Whitehorse', 60.72, -135.05, 'CA Northwest'],
  ['Iqaluit', 63.75, -68.52, 'CA Nunavut'],
  ['Goose Bay', 53.3, -60.4, 'CA Newfoundland'],
  ['Halifax', 44.65, -63.58, 'CA Quebec'],
  ['Monterrey', 25.67, -100.31, 'None None'],
  ['A fix without a position', 0, 0, 'None None'],
  ['No number', Number.NaN, -90, 'None None'],
])('%s at %d, %d lies in %s', (_, lat, lon, expected) => {
  const { country, state } = getCountryFromLatLon(lat, lon)
  expect(`${country} ${state}`).toBe(expected)
})
