/*
 * Checks the country of a position in pairs close to the border, at the rims of the continent and
 * with the position check switched off. getCountry first asks whether the position lies on the
 * continent, then whether it lies in Canada; what remains is the US. The records are reset after
 * each test.
 */
import { afterEach, expect, test } from 'vitest'
import { setConfigID } from '../config/settings.ts'
import { resetRecords } from '../core/record.ts'
import { getContinent, getCountry } from './outlines.ts'

afterEach(resetRecords)

// Latitude alone can't tell the sides apart: Windsor's side of the Detroit River, Victoria and
// Prince Rupert lie south of their American partners. The two Detroit River points are little more
// than a mile apart, so a coarser outline of Canada could fail here.
test.each([
  { border: 'Detroit River', us: [42.331, -83.046], canada: [42.314, -83.037] },
  { border: 'Niagara River', us: [42.886, -78.878], canada: [42.915, -78.925] },
  { border: 'Saint Marys River', us: [46.495, -84.345], canada: [46.514, -84.336] },
  { border: 'Rainy River', us: [48.602, -93.411], canada: [48.61, -93.4] },
  { border: 'Vanceboro and Saint Croix', us: [45.563, -67.43], canada: [45.567, -67.42] },
  { border: 'Pacific Highway', us: [48.993, -122.735], canada: [49.01, -122.735] },
  { border: 'Sweetgrass and Coutts', us: [48.996, -111.96], canada: [49.005, -111.96] },
  { border: 'Derby Line and Stanstead', us: [45.0, -72.1], canada: [45.02, -72.1] },
  { border: 'Point Roberts and Tsawwassen', us: [48.985, -123.06], canada: [49.02, -123.07] },
  { border: 'San Juan Islands and Victoria', us: [48.53, -123.01], canada: [48.43, -123.36] },
  { border: 'Klondike Highway', us: [59.458, -135.31], canada: [59.71, -135.05] },
  { border: 'Ketchikan and Prince Rupert', us: [55.34, -131.65], canada: [54.31, -130.32] },
  { border: 'Alaska Highway', us: [62.62, -141.1], canada: [62.6, -140.9] },
])('$border', ({ us, canada }) => {
  expect([getCountry(us[0], us[1]), getCountry(canada[0], canada[1])]).toEqual(['US', 'CA'])
})

// The first two must still fall inside the continent's outline. The others must fail that first
// step, since anything that passes it and isn't in Canada counts as US, even a position that is no
// number.
test.each([
  { place: 'the last of the Keys', lat: 24.555, lon: -81.78, country: 'US' },
  { place: 'the east of Newfoundland', lat: 47.52, lon: -52.63, country: 'CA' },
  { place: 'Honolulu', lat: 21.3, lon: -157.86, country: 'None' },
  { place: 'a fix without a position', lat: 0, lon: 0, country: 'None' },
  { place: 'no number', lat: Number.NaN, lon: -90, country: 'None' },
])('$place lies in $country', ({ lat, lon, country }) => {
  expect(getCountry(lat, lon)).toBe(country)
})

test('a carrier can take positions from anywhere', () => {
  setConfigID('DISABLE_BAD_LOCATION_CHECK', 1)
  // With the setting at 1 the continent's outline is no longer consulted, so 0, 0 comes out as US.
  // Canada's outline still counts, as Toronto shows.
  expect([getContinent(0, 0), getCountry(0, 0), getCountry(43.65, -79.38)]).toEqual(['NA', 'US', 'CA'])
})
