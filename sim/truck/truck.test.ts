import { expect, test } from 'vitest'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { nearestPlace } from '../../src/data/gazetteer/gazetteer.ts'
import { getCountry } from '../../src/places/outlines.ts'
import type { Fix } from '../../src/platform/senses/position.ts'
import { PLACES } from '../carrier/places.ts'
import { staysAlong } from '../carrier/route/trips.ts'
import { steppedTime } from '../time.ts'
import { ROAD_NAMES, ROADS } from './roads.ts'
import { simulatedTruck } from './truck.ts'

test.each(ROAD_NAMES)('the road %s leads past the places that it names', async (name) => {
  for (const [town, lat, lon] of ROADS[name]) {
    const nearest = await nearestPlace(lat, lon)
    expect([town, nearest?.place.state]).toEqual([town, town.slice(-2)])
  }
})

test('a truck drives at the speed of its road, counts what it drove, and crosses the border', async () => {
  const time = steppedTime('2026-05-04T08:00')
  const fixes: Fix[] = []
  const truck = simulatedTruck((fix) => fixes.push(fix))
  truck.take('Toledo to London, over the border')
  const { odometerKm, engineHours } = truck.state

  truck.drive()
  await time.passes(HOUR)
  const driven = truck.state.odometerKm - odometerKm
  expect(driven).toBeGreaterThan(90)
  expect(driven).toBeLessThan(106)
  expect(Math.max(...fixes.map((fix) => fix.speedMetersPerSecond! * 3.6))).toBeLessThan(107)

  truck.brake()
  await time.passes(MINUTE)
  expect(truck.state).toMatchObject({ speedKmh: 0, ignition: true, spot: { town: 'Windsor, ON' } })
  truck.drive()
  await time.passes(3 * HOUR)
  expect(truck.state).toMatchObject({ speedKmh: 0, spot: { town: 'London, ON' } })
  const countries = new Set(fixes.map(({ lat, lon }) => getCountry(lat, lon)))
  expect([...countries]).toEqual(['US', 'CA'])
  truck.stopEngine()
  await time.passes(HOUR)
  expect(truck.state.engineHours - engineHours).toBeCloseTo(4 + 1 / 60, 1)
})

test.each(ROAD_NAMES)(
  "along the road %s the truck halts at each of the carrier's doors, there and back",
  (name) => {
    steppedTime('2026-05-04T06:00')
    const truck = simulatedTruck(() => undefined)
    truck.take(name)
    const stays = staysAlong(name)
    for (const { place } of [...stays, ...stays.toReversed().slice(1)]) {
      truck.driveToNextStop()
      let [before, hardestBraking] = [0, 0]
      do {
        before = truck.state.speedKmh
        truck.runsAhead(SECOND)
        hardestBraking = Math.max(hardestBraking, before - truck.state.speedKmh)
      } while (truck.state.speedKmh > 0)
      const { JobLat: lat, JobLon: lon } = PLACES[place]
      expect(truck.state.spot).toMatchObject({ lat, lon })
      expect(hardestBraking).toBeLessThan(7)
    }
  },
)
