/*
 * Asks `nearestPlace` for positions in the real table and compares the answers with known towns
 * and with a plain scan of all points. The scan reads the same text by its own short parser, so an
 * error in the reading or in the shortcut of the search shows as a difference. The table is kept
 * after the first call, so later tests don't read it again.
 */
import { expect, test } from 'vitest'
import { distanceInMiles } from '../../core/geometry.ts'
import { nearestPlace } from './gazetteer.ts'
import text from './places.generated.txt?raw'

test.each([
  { lat: 41.79, lon: -72.718, found: 'Bristol, CT', why: 'the first of the places that share a point' },
  { lat: 53.2725, lon: -110.006, found: 'Lloydminster, SK', why: 'one town on both sides of a border' },
  { lat: 53.279, lon: -110.025, found: 'Lloydminster, AB', why: 'one town on both sides of a border' },
  { lat: 50.12, lon: -122.95, found: 'Whistler, BC', why: 'a place that follows the sorted ones' },
  { lat: 42.93, lon: -81.23, found: 'London, ON', why: 'a town without its districts' },
  { lat: 70.5, lon: -68.5, found: 'Outer Nunavut (Iqaluit), NU', why: 'an area with its chief place' },
  { lat: 80, lon: -85, found: 'Reserved (Santa Claus), QC', why: 'nothing nearer than the pole' },
])('$lat, $lon is near $found: $why', async ({ lat, lon, found }) => {
  const nearest = await nearestPlace(lat, lon)
  expect(`${nearest?.place.city}, ${nearest?.place.state}`).toBe(found)
})

test.each([
  { lat: 46.2087, lon: -119.1199, zip: '99536', tx: -8 },
  { lat: 53.872, lon: -166.523, zip: '99685', tx: -10 },
  { lat: 63.777, lon: -171.71, zip: '99742', tx: -9 },
])('$zip has the time of its own place', async ({ lat, lon, ...place }) => {
  expect((await nearestPlace(lat, lon))?.place).toMatchObject(place)
})

test('a position that is none has no place', async () => {
  // No comparison with NaN is true, so no place ever counts as nearer than the starting distance.
  expect(await nearestPlace(Number.NaN, -90)).toBeUndefined()
})

test('the search finds what a scan of the whole table finds', async () => {
  const points = allPoints()
  expect(points.length).toBeGreaterThan(43_000)
  // An empty latitude would become 0 and a broken one NaN; `!lat` finds both.
  expect(points.filter(([lat, lon]) => !lat || Number.isNaN(lon))).toEqual([])

  // The positions of places, of which many share a point, and others far from any place, at sea and on ice.
  const asked = points.filter((_, number) => number % 1500 === 0)
  // Latitudes climb from 20 to 82.4 while the longitudes jump about between -60 and -169.
  for (let step = 0; step < 40; step++) asked.push([20 + step * 1.6, -60 - ((step * 37) % 110)])
  for (const [lat, lon] of asked) {
    const away = points.map((point) => distanceInMiles(lat, lon, ...point))
    const distance = away.reduce((least, miles) => Math.min(least, miles))
    const [placeLat, placeLon] = points[away.indexOf(distance)]
    // The distances can be compared exactly, since both sides reckon them with the same function.
    // `indexOf` takes the first of equal distances, as the search does, so places that share a
    // point don't make the test fail.
    expect(await nearestPlace(lat, lon)).toMatchObject({ distance, place: { lat: placeLat, lon: placeLon } })
  }
})

function allPoints(): [number, number][] {
  let above = ['', '']
  return text.split('\n').map((line) => {
    const given = line.split('|').slice(3, 5)
    // An empty column keeps the value of the line above, so the lines have to be read in order.
    above = above.map((value, index) => given[index] || value)
    return [Number(above[0]), Number(above[1])]
  })
}
