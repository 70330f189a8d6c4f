/*
 * Two things are checked: which stop of a route the farm exemption counts from, and how a run of
 * positions turns the exemption on and off. The first is a plain function of the route, so a table
 * of routes is enough. The second remembers whether the truck has spoken yet, so its positions
 * have to come in order.
 */
import { expect, test } from 'vitest'
import { todayMidnight } from '../../core/time/clock.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { AG_SOURCE, jobList, type RouteItem } from '../../records/route/jobList.ts'
import { dayOf, latAt, stop } from '../stops/testing/road.ts'
import { noteAgriculture, sourceInForce } from './agricultureRadius.ts'

/**
 * A work name of '1' makes a source exempt, and '0' one that isn't, such as the mill.
 */
const source = (name: string, WorkName: string, times: Partial<RouteItem> = {}) =>
  stop(name, 0, { JobLocationBased: AG_SOURCE, WorkName, ...times })

/**
 * The route is asked only whether these times are set, so 1 and 2 serve as well as real ones.
 */
const THERE = { ItemArrive: 1 }
const GONE = { ItemArrive: 1, ItemDepart: 2 }

test.each([
  { when: 'he heads for the only source', stops: [source('Field', '1')], counts: 'Field' },
  { when: 'he has left the only source', stops: [source('Field', '1', GONE)], counts: 'Field' },
  {
    when: 'he is at the first of two',
    stops: [source('Field', '1', THERE), source('Farm', '1')],
    counts: 'Field',
  },
  {
    when: 'he has left the first of two',
    stops: [source('Field', '1', GONE), source('Farm', '1')],
    counts: 'Farm',
  },
  {
    when: 'he brings the harvest to the mill',
    stops: [source('Field', '1', GONE), source('Mill', '0')],
    counts: 'Field',
  },
  {
    when: 'he goes on from the mill to the store',
    stops: [source('Field', '1', GONE), source('Mill', '0', GONE), source('Store', '0')],
    counts: undefined,
  },
  {
    when: 'the day begins with the mill',
    stops: [source('Mill', '0'), source('Field', '1')],
    counts: undefined,
  },
  { when: 'he has no source', stops: [stop('Customer', 0)], counts: undefined },
])('the distance counts from $counts when $when', ({ stops, counts }) => {
  // The first and last items of a day are cut off before the search, so dayOf has to put something
  // around the stops. In the store's case Field is remembered and Mill is passed, as he has
  // arrived there. Store follows a source that isn't exempt, so the answer is none.
  expect(sourceInForce(dayOf(stops))?.JobName).toBe(counts)
})

test('his way home in his own car, out of the radius, leaves him exempt', () => {
  const routeDay = todayMidnight()
  jobList.joblistAll = dayOf([source('Field', '1')]).map((item) => ({ ...item, routeDay }))
  const isExempt = ([mile, isAboard]: [number, boolean]) => {
    noteAgriculture({ at: Date.now(), lat: latAt(mile), lon: -90, accuracyMeters: 6 }, isAboard)
    return agExemption.agExempt
  }
  // The limit is 172.5 miles. At 200 the phone alone still counts, and he isn't exempt. At 100 the
  // truck speaks, and he is. The phone's next 200 is ignored, so he stays exempt until the truck
  // itself is at 200.
  const ways: [number, boolean][] = [
    [200, false],
    [100, true],
    [200, false],
    [200, true],
  ]
  expect(ways.map(isExempt)).toEqual([false, true, true, false])
})
