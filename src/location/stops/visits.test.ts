import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { END_OF_ROUTE, type RouteItem, START_OF_ROUTE, type Visit } from '../../records/route/jobList.ts'
import { processRoute } from './processRoute.ts'
import type { Route } from './stopTimes.ts'
import { clock, DAY, dayOf, haltAt, latAt, RULES, seen, stop, timesOf } from './testing/road.ts'
import { timesFrom } from './timesFrom.ts'
import { hear, sayArrival, sayDeparture, stoodOn, takeBack, type Visits } from './visits.ts'

const TAPS = { arrive: sayArrival, depart: sayDeparture, undo: takeBack }

/**
 * "8:05 at 3.2, 7 m/s" is a position, "8:05 arrive 2" a tap on the second stop; "unseen": without satellites. "8:05 enter 15:00": the
 * office enters the plant once more, for the afternoon.
 */
function live(plan: Route, happened: string[]): string[] {
  let [visits, route]: [Visits, Route] = [[], plan]
  let mile = 0
  for (const text of happened) {
    const [time, what, where, how] = text.split(' ')
    const at = clock(time)
    if (what === 'at') {
      mile = Number.parseFloat(where)
      visits = processRoute(visits, seen(text), RULES)
    } else if (what === 'enter') {
      route = route.toSpliced(-1, 0, plant({ ScheduleDate: clock(where) }))
    } else {
      const place = how === 'unseen' ? undefined : { lat: latAt(mile), lon: -90 }
      visits = TAPS[what as keyof typeof TAPS](visits, route[Number(where)], at, place)
    }
    route = timesFrom(route, visits, at, RULES)
  }
  return timesOf(route).slice(1, -1)
}

const plant = (given: Partial<RouteItem> = {}) => stop('Plant', 10, { JobID: 700, ...given })
const OUT = ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s']

test.each([
  {
    when: 'he taps "Depart" a minute before he rolls, and is due there again',
    plan: [plant(), plant()],
    happened: [
      ...OUT,
      '8:00 at 10',
      '8:20 depart 1',
      '8:21 at 10',
      '8:22 at 11, 20 m/s',
      '8:23 at 12, 20 m/s',
    ],
    later: ['8:50 at 20', '8:50 at 15, 20 m/s', '8:51 at 14, 20 m/s', '9:00 at 10'],
    become: ['Plant 7:10 8:00-8:20', 'Plant 8:20 9:00'],
  },
  {
    when: 'he taps "Arrive" at the last red light',
    plan: [plant()],
    happened: [
      ...OUT,
      '7:50 at 9.6',
      '7:50 arrive 1',
      '7:52 at 9.9, 9 m/s',
      '7:53 at 9.95, 9 m/s',
      '7:54 at 10',
    ],
    later: ['8:30 at 11, 20 m/s', '8:31 at 12, 20 m/s'],
    become: ['Plant 7:10 7:50-8:30'],
  },
  {
    when: 'he takes back what he has tapped on the wrong line',
    plan: [plant(), stop('Mill', 20)],
    happened: [
      ...OUT,
      '8:00 at 10',
      '8:01 arrive 2',
      '8:30 at 11, 20 m/s',
      '8:31 at 12, 20 m/s',
      '8:50 at 20',
    ],
    later: ['8:51 undo 2', '9:00 at 21, 20 m/s', '9:01 at 22, 20 m/s'],
    become: ['Plant 7:10 8:00-8:30', 'Mill 8:30 8:50-9:00'],
  },
  {
    when: 'he never notices that he has tapped on the wrong line',
    plan: [plant(), stop('Mill', 20)],
    happened: [...OUT, '8:00 at 10', '8:01 arrive 2', '8:30 at 11, 20 m/s', '8:31 at 12, 20 m/s'],
    later: ['8:50 at 20', '9:00 at 21, 20 m/s', '9:01 at 22, 20 m/s'],
    become: ['Plant 7:10 8:00-8:30', 'Mill 8:30 8:50-9:00'],
  },
  {
    when: 'he takes a "Depart" back after a rightful "Arrive", a mile from the listed place',
    plan: [plant()],
    happened: [...OUT, '8:00 at 11', '8:01 arrive 1', '8:05 depart 1', '8:06 undo 1'],
    later: ['8:30 at 12, 20 m/s', '8:31 at 13, 20 m/s'],
    become: ['Plant 7:10 8:01-8:30'],
  },
  {
    when: 'he says in a hall that he is there, and his phone is off until he is home',
    plan: [plant()],
    happened: [...OUT, '8:00 arrive 1 unseen'],
    later: ['9:00 at 0', '9:01 at 0'],
    become: ['Plant 7:10 8:00-9:00'],
  },
  {
    when: 'he says in a hall that he is there, and the address has no position',
    plan: [plant({ JobLat: 0, JobLon: 0 })],
    happened: [...OUT, '8:00 arrive 1 unseen', '8:05 at 10', '8:06 at 10'],
    later: ['8:30 at 11, 20 m/s', '8:31 at 12, 20 m/s'],
    become: ['Plant 7:10 8:00-8:30'],
  },
  {
    when: 'he says in a hall, two miles from the listed place, that he is there',
    plan: [plant()],
    happened: [...OUT, '8:00 arrive 1 unseen', '8:05 at 12'],
    later: ['8:30 at 13, 20 m/s', '8:31 at 14, 20 m/s'],
    become: ['Plant 7:10 8:00-8:30'],
  },
  {
    when: 'he has stood for a while, eight miles from the listed place, and the phone looks where he is',
    plan: [plant()],
    happened: [...OUT, '8:00 at 18', '8:05 arrive 1 unseen', '8:05:02 at 18', '8:05:10 at 18', '8:20 at 18'],
    later: ['8:30 at 19, 20 m/s', '8:31 at 20, 20 m/s'],
    become: ['Plant 7:10 8:05-8:30'],
  },
  {
    when: 'he waits at a red light before its door, hours before he comes there',
    plan: [plant(), stop('Mill', 20)],
    happened: [...OUT, '8:00 at 10', '8:01 at 11, 20 m/s', '8:02 at 12, 20 m/s', '8:10 at 20'],
    later: [
      '9:00 at 19, 20 m/s',
      '9:01 at 18, 20 m/s',
      '9:10 at 10',
      '9:30 at 9, 20 m/s',
      '9:31 at 8, 20 m/s',
    ],
    become: ['Plant 9:00 9:10-9:30', 'Mill 7:10 8:10-9:00'],
  },
  {
    when: 'he has only handed something over, and waits at a red light there later',
    plan: [plant(), stop('Mill', 20)],
    happened: [...OUT, '8:00 at 10', '8:01 at 11, 20 m/s', '8:02 at 12, 20 m/s', '8:10 at 20'],
    later: [
      '9:00 at 19, 20 m/s',
      '9:01 at 18, 20 m/s',
      '9:10 at 10',
      '9:11 at 9, 20 m/s',
      '9:12 at 8, 20 m/s',
    ],
    become: ['Plant 7:10 8:00-8:01', 'Mill 8:01 8:10-9:00'],
  },
  {
    when: 'he is back for a forgotten paper, and the office sends him there again in the afternoon',
    plan: [plant()],
    happened: [...OUT, '8:00 at 10', '8:20 at 11, 20 m/s', '8:21 at 12, 20 m/s'],
    later: ['8:30 at 10', '8:35 at 11, 20 m/s', '8:36 at 12, 20 m/s', '12:00 enter 15:00'],
    become: ['Plant 7:10 8:00-8:20', 'Plant 8:20'],
  },
  {
    when: 'he taps "Arrive" as he rolls in next door, and is back in the afternoon for a forgotten paper',
    plan: [plant(), stop('Mill', 10.12)],
    happened: [
      ...OUT,
      '8:00 at 10',
      '8:20 at 10.12, 3 m/s',
      '8:21 arrive 2',
      '8:50 at 11, 20 m/s',
      '8:51 at 12, 20 m/s',
    ],
    later: ['15:00 at 10.12', '15:10 at 11, 20 m/s', '15:11 at 12, 20 m/s'],
    become: ['Plant 7:10 8:00-8:21', 'Mill 8:21 8:21-8:50'],
  },
  {
    when: 'he taps "Arrive" in a hall before the phone has seen him leave the last stop, and is back in the afternoon',
    plan: [plant(), stop('Mill', 20)],
    happened: [
      ...OUT,
      '8:00 at 10',
      '8:30 arrive 2 unseen',
      '8:31 at 20',
      '9:00 at 21, 20 m/s',
      '9:01 at 22, 20 m/s',
    ],
    later: ['14:00 at 20', '14:20 at 21, 20 m/s', '14:21 at 22, 20 m/s'],
    become: ['Plant 7:10 8:00-8:30', 'Mill 8:30 8:30-9:00'],
  },
  {
    when: 'his phone is off while he is away, until a few minutes before he is back',
    plan: [plant(), plant()],
    happened: [...OUT, '8:00 at 10', '8:20 at 10', '9:20 at 14, 20 m/s', '9:21 at 13, 20 m/s'],
    later: ['9:26 at 10'],
    become: ['Plant 7:10 8:00-9:20', 'Plant 9:20 9:26'],
  },
])('each visit stands once, on its stop, when $when', ({ plan, happened, later, become }) => {
  expect(live(dayOf(plan), [...happened, ...later])).toEqual(become)
})

test("a halt before today's plan has come isn't a visit of yesterday's, at the same place", () => {
  const yesterday = dayDelta(DAY, -1)
  const mill = stop('Mill', 10, { routeDay: yesterday, ScheduleDate: clock('-14:00') })
  const visits = [...OUT, '8:00 at 10'].reduce<Visits>(
    (known, text) => processRoute(known, seen(text), RULES),
    [{ ...haltAt(0, '-18:00', '-17:00', yesterday), place: 'start' }],
  )
  const [, told] = timesFrom(dayOf([mill]), visits, clock('8:10'), { ...RULES, routeDay: yesterday })
  expect(told.ItemArrive).toBe(0)
})

test.each([
  { due: '9:00', becomes: 'Mill 7:10 8:00-8:10' },
  { due: '15:00', becomes: 'Mill 7:10' },
])('of a halt from 8:00, the office enters the place for $due: $becomes', ({ due, becomes }) => {
  const road = [...OUT, '8:00 at 10', '8:09 at 10', '8:10 at 11, 20 m/s', '8:11 at 12, 20 m/s'].map(seen)
  const halts = road.reduce<Visits>((visits, fix) => processRoute(visits, fix, RULES), [])
  const plan = timesFrom(
    dayOf([stop('Mill', 10, { ScheduleDate: clock(due) })]),
    halts,
    clock('12:00'),
    RULES,
  )
  const [, mill] = timesOf(timesFrom(plan, halts, clock('12:00'), RULES))
  expect(mill).toBe(becomes)
})

test.each([
  { worksOn: "yesterday's route", of: DAY, becomes: 'Mill 7:00 0:35-0:47' },
  { worksOn: "today's route", of: clock('24:00'), becomes: 'Mill 7:00' },
])("of a halt after midnight, on $worksOn, yesterday's mill has $becomes", ({ of, becomes }) => {
  const start: Visit = { ...haltAt(0, '7:00', '7:00'), place: 'start' }
  const visits = [start, haltAt(10, '24:35', '24:47', of)]
  const plan = dayOf([stop('Mill', 10, { ScheduleDate: clock('23:30') })])
  const [, mill] = timesOf(timesFrom(plan, visits, clock('25:00'), RULES))
  expect(mill).toBe(becomes)
})

/** "8:00-8:20 by carrier at 10", with what else is known of the stop. */
const at10 = (times: string, given: Partial<RouteItem> = {}) => {
  const [ItemArrive, ItemDepart = 0] = times.split('-').filter(Boolean).map(clock)
  return stop('Mill', 10, { JobID: 700, ItemArrive, ItemDepart, ...given })
}

test.each<{ when: string; left?: string; stops: RouteItem[]; become: string[] }>([
  { when: 'it never was', stops: [at10('')], become: ['carrier 700 08:00-'] },
  {
    when: 'it ended at 8:20',
    stops: [at10('8:00-8:20')],
    become: ['carrier 700 08:00-08:20'],
  },
  {
    when: 'it ended at 8:20, which this phone knows better',
    left: '8:10',
    stops: [at10('8:00-8:20')],
    become: ['carrier 700 08:00-08:10'],
  },
  {
    when: 'the driver was there again, and next door',
    stops: [at10('9:00-9:20'), at10('8:00-8:20', { JobID: 800 })],
    become: ['carrier 700 08:00-', 'carrier 800 08:00-08:20', 'carrier 700 09:00-09:20'],
  },
  {
    when: 'he was there at that time of another day',
    stops: [at10('8:00-8:20', { routeDay: dayDelta(DAY, -1) })],
    become: ['carrier 700 08:00-', 'carrier 700 08:00-08:20'],
  },
  {
    when: 'he has entered his arrival by hand',
    stops: [at10('9:00', { ForceArrive: clock('9:00') })],
    become: ['carrier 700 08:00-', 'driver 700 09:00-09:00'],
  },
  {
    when: 'he said that he was there, 270 m to the north-west',
    stops: [at10('9:00', { ArriveLAT: latAt(10.12), ArriveLONG: -90.0023 })],
    become: ['carrier 700 08:00-', 'driver 700 09:00-'],
  },
  {
    when: 'the route has ended',
    stops: [stop(END_OF_ROUTE, 10, { JobID: 0, ItemArrive: clock('9:00') })],
    become: ['carrier 700 08:00-', 'carrier end 09:00-'],
  },
])('of a visit from 8:00 the carrier says that $when', ({ left, stops, become }) => {
  const known = {
    ...haltAt(10, '8:00', '8:00'),
    place: 700,
    by: 'carrier',
    left: left ? clock(left) : 0,
  } as const
  const told = hear([known], stops).map(({ by, place, came, left }) => {
    const [from, to] = [came, left].map((time) => time && formatDate(time, 'HH:mm'))
    return `${by} ${place} ${from}-${to || ''}`
  })
  expect(told).toEqual(become)
})

test('where his day began, his next phone knows by its first position', () => {
  const began = stop(START_OF_ROUTE, 50, { JobID: 0, ItemArrive: clock('7:00') })
  const visits = processRoute(hear([], [began]), seen('7:05 at 10'), RULES)
  expect(visits).toContainEqual(expect.objectContaining({ place: 'start', lat: latAt(10), left: 0 }))
})

test('he takes back his last word of this stop and day, and no other one', () => {
  const [mill, farm] = [at10('8:00'), at10('8:00', { JobID: 800 })]
  const others = [
    ...sayArrival([], farm, clock('8:02')),
    ...sayArrival([], { ...mill, routeDay: dayDelta(DAY, -1) }, clock('8:03')),
    ...hear([], [mill]),
    ...takeBack([], mill, clock('8:04')),
  ]
  expect(takeBack([...sayArrival([], mill, clock('8:01')), ...others], mill, clock('8:05'))).toEqual(others)
})

test.each([
  { times: '8:00-8:20', denied: ['8:00-8:20'] },
  { times: '8:00', denied: ['8:00-9:00'] },
  { times: '', denied: [] },
])("at 9:00 he says that he wasn't where the app has $times: $denied", ({ times, denied }) => {
  const told = takeBack([], at10(times), clock('9:00')).map(({ came, left }) => [came, left])
  expect(told).toEqual(denied.map((text) => text.split('-').map(clock)))
})

test('a phone that falls silent minutes after its first position elsewhere shows that he has left', () => {
  const away = ['8:00 at 10', '8:20 at 11, 20 m/s'].map(seen)
  const visits = away.reduce<Visits>((known, fix) => processRoute(known, fix, RULES), [])
  const leftBy = (time: string) =>
    timesFrom(dayOf([stop('Mill', 10, { ScheduleDate: clock('8:00') })]), visits, clock(time), RULES)[1]
      .ItemDepart
  expect([leftBy('8:22'), leftBy('8:24')]).toEqual([0, clock('8:20')])
})

test('after an update of the app, the visits that the last version had stored stay, and the open one goes on', () => {
  // That version kept one entry a visit, with the stop's id, whoever had noticed it first.
  const stored = (place: Visit['place'], by: Visit['by'], mile: number, times: string, more = {}): Visit => {
    const [came, left = 0, saidLeft] = times.split(' ').map(clock)
    return { routeDay: DAY, place, by, came, left, saidLeft, lat: latAt(mile), lon: -90, ...more }
  }
  const [mill, farm, dairy, hub, port] = [1, 2, 3, 4, 5]
  const known = [
    stored('start', 'track', 0, '7:00 7:10'),
    stored(mill, 'track', 10.1, '8:00 8:22 8:20'),
    stored(farm, 'driver', 19.9, '8:50 9:10', { isUnseen: false, isOdd: false }),
    stored('elsewhere', 'track', 25, '9:30 9:35'),
    stored(dairy, 'driver', 30, '9:50 10:12 10:10', { isOdd: false }),
    stored(hub, 'carrier', 40, '10:30 10:40 10:40'),
    stored(port, 'track', 50, '11:00'),
  ]
  const plan = dayOf(
    ['Mill', 'Farm', 'Dairy', 'Hub', 'Port'].map((name, index) =>
      stop(name, 10 * (index + 1), { JobID: index + 1, ScheduleDate: clock('17:00') }),
    ),
  )
  const after = ['11:10 at 50', '11:30 at 51, 20 m/s', '11:31 at 52, 20 m/s'].map(seen)
  const visits = after.reduce<Visits>((visits, fix) => processRoute(visits, fix, RULES), known)
  expect(timesOf(timesFrom(plan, visits, clock('11:32'), RULES)).slice(1, -1)).toEqual([
    'Mill 7:10 8:00-8:20',
    'Farm 8:20 8:50-9:10',
    'Dairy 9:10 9:50-10:10',
    'Hub 10:10 10:30-10:40',
    'Port 10:40 11:00-11:30',
  ])
})

test('when his truck has stood on while he rode elsewhere, that halt goes on, and later ones are none', () => {
  const word = sayArrival([], stop('Mill', 10), clock('9:10'))
  const [port, mill, lunch] = [
    haltAt(5, '7:00', '7:10'),
    haltAt(10, '8:00', '8:20'),
    haltAt(30, '9:00', '9:30'),
  ]
  expect(stoodOn([port, mill, lunch, ...word], mill)).toEqual([port, { ...mill, left: 0 }, ...word])
})
