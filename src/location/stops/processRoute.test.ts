import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { END_OF_ROUTE, type RouteItem } from '../../records/route/jobList.ts'
import { processRoute } from './processRoute.ts'
import type { StopRules } from './stopRules.ts'
import {
  clock,
  DAY,
  dayOf,
  drive,
  fence,
  haltAt,
  latAt,
  RULES,
  seen,
  stop,
  timesOf,
  visitsTo,
} from './testing/road.ts'
import { timesFrom } from './timesFrom.ts'
import { sayArrival, type Visits } from './visits.ts'

type Case = {
  when: string
  stops: RouteItem[]
  end?: Partial<RouteItem>
  rules?: Partial<StopRules>
  seen: string[]
  become: string[]
  /** The day's last item, where it matters. */
  ends?: string
}

const LEFT = ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s']
const AGRICULTURE = {
  MAXIMUM_ARRIVAL_DISTANCE: 1,
  DISTANCE_FOR_DEPARTING: 1,
  DISTANCE_FOR_DEPARTING2: 1.1,
  NEXT_DOOR: 1.1,
}
const MILL = { ItemStart: clock('7:00'), ItemArrive: clock('8:00') }

const DONE = {
  ItemStart: clock('6:00'),
  ItemArrive: clock('6:00'),
  ItemDepart: clock('6:30'),
  ItemEnd: clock('6:30'),
}

const CASES: Case[] = [
  {
    when: 'the truck passes at a walk, and then stands within 0.15 miles',
    stops: [stop('Mill', 10)],
    seen: [...LEFT, '8:00 at 9.9, 2.1 m/s', '8:01 at 9.84', '8:02 at 9.86'],
    become: ['Mill 7:10 8:02'],
  },
  {
    when: 'he is home at noon, and his route ends there in the evening',
    stops: [stop('Mill', 10), stop('Farm', 30)],
    end: { JobLat: latAt(0), JobLon: -90 },
    seen: [
      ...LEFT,
      ...['8:00 at 10', '8:10 at 8, 9 m/s', '8:11 at 7, 9 m/s'],
      ...['9:00 at 0', '9:30 at 2, 9 m/s', '9:31 at 3, 9 m/s', '22:50 at 0', '22:55 at 0', '23:05 at 0'],
    ],
    become: ['Mill 7:10 8:00-8:10', 'Farm 8:10'],
    ends: 'End of Route',
  },
  {
    when: 'two customers are 0.2 miles apart: each has half of that',
    stops: [stop('Mill', 10), stop('Farm', 10.2)],
    seen: [...LEFT, '8:00 at 10.11'],
    become: ['Mill', 'Farm 7:10 8:00'],
  },
  {
    when: 'the neighbour is done, and takes no ground',
    stops: [stop('Mill', 10), stop('Farm', 10.2, DONE)],
    seen: [...LEFT, '8:00 at 10.14'],
    become: ['Mill 6:30 8:00', 'Farm 5:00 6:00-6:30'],
  },
  {
    when: 'one stray position lies far off',
    stops: [stop('Mill', 10, MILL)],
    seen: ['7:00 at 10', '8:10 at 11, 9 m/s', '8:16 at 10', '8:17 at 11, 9 m/s'],
    become: ['Mill 7:00 8:00'],
  },
  {
    when: 'the clock is set back by an hour at the customer: he was there all the same',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30)],
    seen: ['7:10 at 10', '7:30 at 11, 9 m/s', '7:31 at 12, 9 m/s'],
    become: ['Mill 7:00 7:30-7:30', 'Farm 7:30'],
  },
  {
    when: 'he rolls off slowly, in traffic',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30)],
    seen: [...['8:10 at 10.1, 3 m/s', '8:11 at 10.3, 5 m/s'], '8:12 at 10.51, 5 m/s', '8:13 at 10.6'],
    become: ['Mill 7:00 8:00-8:10', 'Farm 8:10'],
  },
  {
    when: 'he rolls into a hall without satellites, and is out of it an hour later',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30)],
    seen: ['8:10 at 10.1, 3 m/s', '9:10 at 10.1, 3 m/s', '9:11 at 11, 20 m/s', '9:12 at 12, 20 m/s'],
    become: ['Mill 7:00 8:00-9:10', 'Farm 9:10'],
  },
  {
    when: 'he drives fast, and has left at 0.2 miles',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30)],
    seen: ['8:10 at 10.21, 7 m/s', '8:10:05 at 10.23, 7 m/s'],
    become: ['Mill 7:00 8:00-8:10', 'Farm 8:10'],
  },
  {
    when: 'he crosses the ground at 15 mph, and comes back to the dock',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30)],
    seen: ['8:10 at 10.19, 7 m/s', '8:10:05 at 10.19, 7 m/s', '8:16 at 10'],
    become: ['Mill 7:00 8:00', 'Farm'],
  },
  {
    when: 'he leaves through the large yard next door',
    stops: [stop('Mill', 10, MILL), stop('Port', 30, { Polygon: fence(10.1, 13) })],
    seen: ['8:10 at 11, 7 m/s', '8:11 at 12, 7 m/s'],
    become: ['Mill 7:00 8:00-8:10', 'Port 8:10'],
  },
  {
    when: 'the yard is large: he stays in it while its fence is within reach of his position',
    stops: [stop('Mill', 10, { ...MILL, Polygon: fence(9, 11) })],
    seen: [
      ...['8:10 at 10.9, 7 m/s', '8:11 at 11.01, 7 m/s', '8:12 at 11.01, 7 m/s'],
      ...['8:13 at 11.03, 7 m/s, 30 m', '8:14 at 11.03, 7 m/s, 30 m'],
    ],
    become: ['Mill 7:00 8:00'],
  },
  {
    when: 'he waits at the gate, outside of the fence, before he unloads inside',
    stops: [stop('Mill', 10, { Polygon: fence(10.05, 11) })],
    seen: [
      ...LEFT,
      '8:00 at 9.98',
      '8:01 at 9.98',
      '8:02 at 9.98',
      '8:30 at 10.8',
      '8:31 at 10.8',
      '9:00 at 9, 9 m/s',
      '9:01 at 8, 9 m/s',
    ],
    become: ['Mill 7:10 8:00-9:00'],
  },
  {
    when: 'he rolls over to the neighbour, whose fence begins at the corner',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30), stop('Silo', 10.5, { Polygon: fence(10.25, 11) })],
    seen: ['8:10 at 10.3, 3 m/s, 30 m', '8:11 at 10.3, 3 m/s, 30 m', '8:12 at 10.3, 3 m/s', '8:13 at 10.3'],
    become: ['Mill 7:00 8:00-8:13', 'Farm', 'Silo 8:13 8:13'],
  },
  {
    when: 'the appointment is at 9: nobody arrives before that',
    stops: [stop('Call', 10, { JobLocationBased: 1, ScheduleDate: clock('9:00') }), stop('Mill', 30)],
    seen: [...LEFT, '8:00 at 10', '9:00 at 10'],
    become: ['Call 7:10 9:00', 'Mill'],
  },
  {
    when: 'the driver has entered his arrival by hand',
    stops: [
      stop('Mill', 10, MILL),
      stop('Farm', 30, { ItemArrive: clock('8:30'), ForceArrive: clock('8:30') }),
    ],
    seen: ['8:29 at 10', '8:31 at 30', '8:32 at 30'],
    become: ['Mill 7:00 8:00-8:30', 'Farm 8:30 8:30'],
  },
  {
    when: 'the stop after this one was done before, by hand',
    stops: [stop('Mill', 10, MILL), stop('Farm', 30, { ...DONE, ForceArrive: clock('6:00') })],
    seen: ['8:10 at 10', '8:20 at 10'],
    become: ['Mill 6:30 8:00', 'Farm 5:00 6:00-6:30'],
  },
  {
    when: 'he passes the end of the route before any stop',
    stops: [stop('Mill', 10)],
    end: { JobLat: latAt(5), JobLon: -90 },
    seen: [...LEFT, '7:30 at 5', '8:00 at 10'],
    become: ['Mill 7:10 8:00'],
  },
  {
    when: 'he comes back to the end with a stop left',
    stops: [
      stop('Mill', 10, { ...MILL, ItemDepart: clock('8:30'), ItemEnd: clock('8:30') }),
      stop('Farm', 30),
    ],
    end: { JobLat: latAt(5), JobLon: -90 },
    seen: ['9:00 at 5', '9:10 at 6, 9 m/s', '9:11 at 7, 9 m/s'],
    become: ['Mill 7:00 8:00-8:30', 'Farm 8:30'],
  },
  {
    when: 'he comes back to the end with all stops done',
    stops: [stop('Mill', 10, { ...MILL, ItemDepart: clock('8:30'), ItemEnd: clock('8:30') })],
    end: { JobLat: latAt(5), JobLon: -90 },
    seen: ['9:00 at 5'],
    become: ['Mill 7:00 8:00-8:30'],
    ends: `${END_OF_ROUTE} 8:30 9:00-9:00`,
  },
  {
    when: 'two farm sources share their ground',
    stops: [stop('Field', 10), stop('Silo', 11), stop('Mill', 30)],
    rules: AGRICULTURE,
    seen: ['7:00 at 0', '8:00 at 10', '8:10 at 8, 9 m/s', '8:11 at 7, 9 m/s'],
    become: ['Field 8:00 8:00-8:10', 'Silo 8:00 8:00-8:10', 'Mill 8:10'],
  },
]

test.each(CASES)('the stops when $when', ({ stops, end, rules, seen: positions, become, ends }) => {
  const day = dayOf(stops, end)
  // Who has been at a stop has left the yard before.
  const left = stops.some(({ ItemArrive }) => ItemArrive < clock('7:00') && ItemArrive) ? '5:00' : '7:00'
  if (stops.some(({ ItemArrive }) => ItemArrive))
    Object.assign(day[0], { ItemStart: clock(left), ItemArrive: clock(left), ItemDepart: clock(left) })
  const told = timesOf(drive(day, positions.map(seen), rules))
  expect(told.slice(1, -1)).toEqual(become)
  if (ends) expect(told.at(-1)).toBe(ends)
})

test.each([
  { what: 'a night at the first stop goes on', due: '6:00', seen: ['5:30 at 0'], times: '5:30 5:30' },
  {
    what: 'who leaves his first stop in the morning has been there',
    due: '6:00',
    seen: ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s'],
    times: '7:00 7:00-7:10',
  },
  {
    what: 'who is due there tonight only will come back',
    due: '21:00',
    seen: ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s', '20:50 at 0'],
    times: '7:10 20:50',
  },
])("after a night at yesterday's hub: $what", ({ due, seen: positions, times }) => {
  const hub = stop('Hub', 0, { ScheduleDate: clock(due) })
  const night = stop('Hub', 0, { ...hub, routeDay: dayDelta(DAY, -1), ItemArrive: clock('-3:00') })
  const mill = stop('Mill', 30, { ScheduleDate: clock('9:00') })
  const plan = dayOf([hub, mill].toSorted((one, other) => one.ScheduleDate - other.ScheduleDate))
  const told = timesOf(drive(plan, positions.map(seen), {}, visitsTo([night])))
  expect(told).toContain(`Hub ${times}`)
})

test('the day begins where its first position finds the truck', () => {
  const [start] = drive(dayOf([stop('Mill', 30)]), [seen('7:00 at 3'), seen('7:01 at 3')])
  expect(start).toMatchObject({
    ItemArrive: clock('7:00'),
    JobLat: latAt(3),
    StartJobLAT: latAt(3),
    JobLon: -90,
  })
})

test('the driver leaves the radius around his first stop once a day', () => {
  const rules = { measuresRadius: true, shortHaulMiles: 115.08, routeDay: RULES.routeDay }
  const yard = stop('Yard', 0, { outsideNonCDL150Nautical: clock('-5:00') })
  const at = (...positions: string[]) => drive(dayOf([yard]), positions.map(seen), rules)[1]
  expect(at('8:00 at 115')).toMatchObject({ nauticalDistance: 100, outside100Nautical: 0 })
  const far = at('8:00 at 116', '9:00 at 180', '10:00 at 20')
  expect(far).toMatchObject({
    nauticalDistance: 17,
    outside100Nautical: clock('8:00'),
    outsideNonCDL150Nautical: clock('9:00'),
  })
})

test.each([
  { of: 'an edition without that exemption', stops: [stop('Yard', 0)], measuresRadius: false },
  { of: 'a stop whose place the carrier does not know', stops: [stop('Yard', 0, { JobLat: 0 })] },
  { of: 'a day without stops', stops: [] },
])('nobody leaves the radius of $of', ({ stops, measuresRadius = true }) => {
  const day = dayOf(stops, { JobLat: latAt(0), JobLon: -90 })
  const [, first] = drive(day, [seen('8:00 at 180')], { measuresRadius, shortHaulMiles: 115.08 })
  expect(first.outside100Nautical).toBeUndefined()
})

test('who fetches his truck from yesterday’s customer hasn’t come for the load that the office plans there for tomorrow', () => {
  const [yesterday, tomorrow] = [-1, 1].map((days) => dayDelta(DAY, days))
  const mill = stop('Mill', 10, { routeDay: yesterday })
  const visits = ['6:00 at 10', '6:20 at 12, 20 m/s', '6:21 at 13, 20 m/s'].reduce<Visits>(
    (before, text) => processRoute(before, seen(text), { ...RULES, stops: [mill] }),
    [haltAt(10, '-8:00', '-7:00', yesterday)],
  )
  const again = stop('Mill', 10, { JobID: mill.JobID, routeDay: tomorrow, ScheduleDate: clock('32:00') })
  const rules = { ...RULES, stops: [mill, again], routeDay: tomorrow, workDay: tomorrow }
  expect(timesOf(timesFrom([mill, again], visits, clock('30:00'), rules))[1]).toBe('Mill')
})

test('who works past midnight begins the new day where he has slept', () => {
  const tomorrow = { ...RULES, routeDay: clock('24:00') }
  const late = processRoute([], seen('24:10 at 10'), { ...tomorrow, workDay: DAY })
  const visits = processRoute(late, seen('30:05 at 3'), {
    ...tomorrow,
    workDay: tomorrow.routeDay,
    began: clock('30:00'),
  })
  expect(visits.filter(({ place }) => place === 'start')).toMatchObject([
    { came: clock('30:00'), lat: latAt(3) },
  ])
})

const ARRIVED = sayArrival([], stop('Mill', 10), clock('7:59'), { lat: latAt(10), lon: -90 })

const LUNCH = [
  ...['8:00 at 10', '8:20 at 11, 20 m/s', '8:21 at 12, 20 m/s', '8:30 at 15'],
  ...['8:50 at 14, 20 m/s', '8:51 at 12, 20 m/s', '8:55 at 10'],
]

test.each([
  {
    when: 'he creeps up to the dock',
    seen: ['8:00 at 9.985, 1.5 m/s', '8:00:20 at 10'],
    are: ['8:00 at 10'],
  },
  {
    when: 'he moves the truck a little, hours later',
    seen: ['8:00 at 10', '9:00 at 10.01'],
    are: ['8:00 at 10'],
  },
  {
    when: 'he rolls in behind a jam, and a phone that stands tells nothing more',
    seen: ['8:00 at 9.6', '8:01 at 10, 1.5 m/s'],
    are: ['8:00 at 9.6', '8:01 at 10'],
  },
  {
    when: 'he was elsewhere 16 days ago',
    known: [haltAt(5, '-384:00', '-383:00')],
    seen: ['8:00 at 10'],
    are: ['8:00 at 10'],
  },
  { when: 'he has said before that he is there', known: ARRIVED, seen: ['8:00 at 10'], are: ['8:00 at 10'] },
  {
    when: 'he has said so, and creeps in',
    known: ARRIVED,
    seen: ['8:00 at 10.05, 1.5 m/s'],
    are: ['8:00 at 10.05'],
  },
  {
    when: 'he waits at a light for 20 seconds',
    seen: ['8:00 at 9', '8:00:20 at 9.5', '8:02 at 10'],
    are: ['8:00:20 at 9.5', '8:02 at 10'],
  },
  {
    when: 'he goes off duty, and rides to his lunch and back',
    off: '8:10',
    isInOwnCar: true,
    seen: LUNCH,
    are: ['8:00 at 10'],
  },
  {
    when: 'he goes off duty on his way, and comes back in his own car',
    off: '8:25',
    isInOwnCar: true,
    seen: LUNCH,
    are: ['8:00 at 10', '8:55 at 10'],
  },
  {
    when: 'he forgets to go on duty again, delivers elsewhere, and comes back',
    off: '8:10',
    seen: LUNCH,
    are: ['8:00 at 10', '8:30 at 15', '8:55 at 10'],
  },
  {
    when: 'he shops in his own car, and begins the next day there',
    off: '8:10',
    isInOwnCar: true,
    seen: [...LUNCH.slice(0, 4), '31:00 at 10.01'],
    are: ['8:00 at 10', '31:00 at 10.01'],
  },
  {
    when: 'he goes off duty, rides home, and begins the next day there',
    off: '8:10',
    seen: [...LUNCH.slice(0, 4), '31:00 at 10'],
    are: ['8:00 at 10', '8:30 at 15', '31:00 at 10'],
  },
])('the halts when $when', ({ known = [], off = '48:00', isInOwnCar, seen: positions, are }) => {
  const rules = { ...RULES, isAtWork: false, isInOwnCar, offDutySince: clock(off) }
  const visits = positions.map(seen).reduce((before, fix) => processRoute(before, fix, rules), known)
  const halts = visits.filter(({ by }) => by === 'track')
  expect(halts).toMatchObject(are.map(seen).map(({ at: came, lat }) => ({ came, lat })))
  expect(halts.at(-1)).toMatchObject({ left: 0 })
})

test('a day begins once, and no later than its first position', () => {
  const known: Visits = [
    { ...haltAt(0, '-18:00', '-17:00', dayDelta(DAY, -1)), place: 'start' },
    haltAt(0, '-3:00', '6:59'),
  ]
  const rules = { ...RULES, began: clock('7:05') }
  const after = ['7:00 at 3', '8:00 at 3']
    .map(seen)
    .reduce((before, at) => processRoute(before, at, rules), known)
  const starts = after.filter(({ place, routeDay }) => place === 'start' && routeDay === DAY)
  expect(starts).toMatchObject([{ came: clock('7:00') }])
  expect(processRoute(after, seen('8:05 at 3'), rules)).toBe(after)
})

test('who creeps past the door next door to his dock is at the dock', () => {
  const [farm, mill] = [stop('Farm', 9.975), stop('Mill', 10)]
  const rules = { ...RULES, isAtWork: false, stops: [farm, mill] }
  const halts = ['8:00 at 9.985, 1.5 m/s', '8:00:20 at 10']
    .map(seen)
    .reduce<Visits>((before, at) => processRoute(before, at, rules), [])
  expect(halts).toMatchObject([{ came: clock('8:00'), place: mill.JobID }])
})

test('a truck that stands has halted once, however far its inaccurate positions drift', () => {
  const rules = { ...RULES, isAtWork: false }
  const halted = processRoute([], seen('8:00 at 10'), rules)
  expect(processRoute(halted, seen('8:10 at 10.03, 0 m/s, 40 m'), rules)).toBe(halted)
})
