/*
 * Checks in what order waiting route changes may be sent. Each case gives a queue and the standing
 * expected for each change in it, judged against one small route list that holds both the
 * carrier's and the phone's own route ids.
 */
import { beforeEach, expect, test } from 'vitest'
import { HOUR } from '../../../core/text/units.ts'
import { setHomeTimeZone } from '../../../core/time/clock.ts'
import { routeItem } from '../../route/routeItem.ts'
import type { WaitingChange } from './routeChanges.ts'
import { standingsOf } from './standing.ts'

beforeEach(() => setHomeTimeZone(-6, false))

/**
 * Midnight of 10 June at home, where summer time puts the clock at five hours behind UTC. It has
 * to be a midnight, as `routeOf` compares `routeDay` with the midnight before `stoptime`.
 */
const TODAY = Date.UTC(2026, 5, 10, 5)
const MADE_ROUTE = 100000007
const MADE = 100000000

/** Written one after the other: the first is row 1. */
const rows = (...changes: Partial<WaitingChange>[]) =>
  changes.map((change, index) => ({
    type: 'N',
    jobid: 301,
    routeid: 4711,
    stoptime: TODAY + 9 * HOUR,
    stopID: MADE + index,
    queuedAt: index + 1,
    ...change,
  })) as WaitingChange[]

// Rows without a `stopID` of their own get different ones, so they hold nothing up. A `routeid` of
// null or -1 is no id of the phone's and is returned as it is; only undefined means `no route`.
test.each([
  {
    what: 'a stop at a location that waits itself does not hold up the next one',
    changes: rows({ jobid: MADE + 50 }, {}),
    standings: ['waits', 'may go'],
  },
  {
    what: 'what the driver did with a stop goes in his order',
    changes: rows({}, { type: 'R', stopID: MADE }, { type: 'R', stopID: 512 }),
    standings: ['may go', 'waits', 'may go'],
  },
  {
    what: 'a refused stop keeps its removal back, and nothing else',
    changes: rows({}, { type: 'R', stopID: MADE }, {}),
    refused: [1],
    standings: ['refused', 'refused', 'may go'],
  },
  {
    what: 'a route that the phone made is the carrier’s of that day',
    changes: rows({ routeid: MADE_ROUTE }, { routeid: MADE_ROUTE, stoptime: TODAY + 33 * HOUR }),
    standings: ['may go', 'no route'],
  },
  {
    what: 'a removal and a deleted location name no route',
    changes: rows({ type: 'R', routeid: null, stopID: 512 }, { type: 'D', routeid: -1, stopID: null }),
    standings: ['may go', 'may go'],
  },
])('$what', ({ changes, refused = [], standings }) => {
  // For today the search passes over the phone's own route and finds 4711. The next day has
  // nothing but the phone's route, so a change 33 hours after today's midnight finds no route.
  const items = [
    routeItem({ routeDay: TODAY, RouteID: MADE_ROUTE }),
    routeItem({ routeDay: TODAY, RouteID: 4711 }),
    routeItem({ routeDay: TODAY + 24 * HOUR, RouteID: MADE_ROUTE }),
  ]
  // `refused` holds places in the queue (`queuedAt`), not stop ids: 1 is the first row.
  const known = { items, summaries: [], underWay: new Set([MADE + 50]), refused: new Set(refused) }
  expect(standingsOf(changes, known)).toEqual(standings)
})
