import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { END_OF_ROUTE, type RouteItem, START_OF_ROUTE, type Visit } from '../../records/route/jobList.ts'
import { replayRadius, replayRoute } from './replayRoute.ts'
import {
  clock,
  dayOf,
  haltAt,
  latAt,
  RULES,
  stop,
  DAY as TODAY,
  timesOf,
  tracked,
  visitsTo,
} from './testing/road.ts'
import { timesFrom } from './timesFrom.ts'
import { sayArrival, sayDeparture, type Visits } from './visits.ts'

const DAY = { ...RULES, workDay: clock('24:00') }

const times = (start: string, arrive = '', depart = ''): Partial<RouteItem> => ({
  ItemStart: clock(start),
  ItemArrive: arrive ? clock(arrive) : 0,
  ItemDepart: depart ? clock(depart) : 0,
  ItemEnd: depart ? clock(depart) : 0,
})

type Says = (visits: Visits, mill: RouteItem) => Visits

async function replay(recorded: RouteItem[], track: string[], says: Says = (visits) => visits) {
  const yesterday: Visit = { ...haltAt(90, '-17:00', '-16:00', dayDelta(TODAY, -1)), place: 'start' }
  const known = [yesterday, ...says(visitsTo(recorded), recorded[1])]
  const rules = { ...DAY, stops: recorded.filter(({ JobID }) => JobID) }
  const visits = replayRoute(known, track.map(tracked), rules)
  // Today is replayed every five minutes.
  expect(replayRoute(visits, track.map(tracked), rules)).toEqual(visits)
  return timesOf(timesFrom(recorded, visits, clock('26:00'), rules))
}

const MORNING = ['0:00 at 0', '5:00 at 0', '7:00 at 0', '7:04 at 2, 25 m/s', '7:06 at 4, 25 m/s']

test.each<{ day: string; mill: Partial<RouteItem>; says?: Says; track: string[]; become?: string[] }>([
  {
    day: 'that the live positions missed',
    mill: {},
    track: [...MORNING, '8:00 at 10, 2 m/s', '8:10 at 10', '8:12 at 12, 25 m/s', '8:14 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:12', `${END_OF_ROUTE} 8:12`],
  },
  {
    day: 'of which live positions saw only the beginning, and a halt in the afternoon',
    mill: {},
    says: (visits) => [
      ...visits,
      { ...haltAt(0, '6:50', '7:04'), place: 'start' },
      haltAt(30, '15:00', '15:20'),
    ],
    track: [...MORNING, '8:00 at 10', '8:10 at 10', '8:12 at 12, 25 m/s', '8:14 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 6:50 6:50-7:04`, 'Mill 7:04 8:00-8:12', `${END_OF_ROUTE} 8:12`],
  },
  {
    day: 'of which the carrier knows the visit to the second, from before a sign-out',
    mill: {},
    says: (visits, mill) => [
      ...visits,
      { ...haltAt(10, '8:00:30', '8:11:10'), by: 'carrier', place: mill.JobID },
    ],
    track: [
      ...MORNING,
      '8:00 at 10',
      '8:10 at 10',
      '8:12 at 12, 25 m/s',
      '8:14 at 14, 25 m/s',
      '8:30 at 20, 25 m/s',
    ],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00:30-8:11:10', `${END_OF_ROUTE} 8:11:10`],
  },
  {
    day: 'on which he drove on without ending his lunch: the track of his work lacks that way',
    mill: {},
    says: (visits) => [...visits, haltAt(10, '8:00', '8:30'), haltAt(20, '8:40', '-')],
    track: [...MORNING, '8:00 at 10', '8:07 at 10', '8:39 at 19.8, 5 m/s', '8:41 at 20'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:30', `${END_OF_ROUTE} 8:30`],
  },
  {
    day: 'on which he tapped "Depart", and else the phone was off',
    mill: {},
    says: (visits, mill) => sayDeparture(visits, mill, clock('8:20')),
    track: [...MORNING, '8:00 at 10', '8:10 at 10', '8:22 at 12, 25 m/s', '8:24 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:20', `${END_OF_ROUTE} 8:20`],
  },
  {
    day: 'whose last position only shows him there',
    mill: {},
    says: (visits) => [...visits, { ...haltAt(0, '6:50', '-'), place: 'start' }],
    track: ['6:51 at 0', '7:10 at 10'],
    become: [`${START_OF_ROUTE} 6:50 6:50`, 'Mill 7:10 7:10', END_OF_ROUTE],
  },
  {
    day: 'with a short halt a minute after another',
    mill: {},
    says: (visits) => [...visits, haltAt(9, '7:50', '8:00'), haltAt(30, '15:00', '15:20')],
    track: [...MORNING, '8:01 at 10', '8:03 at 10', '8:04 at 12, 25 m/s', '8:06 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:01-8:04', `${END_OF_ROUTE} 8:04`],
  },
  {
    day: 'that begins in the yard, 300 m from a customer, with few points',
    mill: { JobLat: latAt(0) },
    says: (visits) => [
      ...visits,
      { ...haltAt(0, '6:20', '6:47'), place: 'start' },
      haltAt(0, '-12:00', '6:47', dayDelta(TODAY, -1)),
      haltAt(0.19, '6:47:30', '7:20'),
    ],
    track: ['0:07 at 0', '6:40 at 0', '6:53 at 0.19', '7:15 at 0.19'],
    become: [`${START_OF_ROUTE} 6:20 6:20-6:47`, 'Mill 6:20 6:20-6:47', `${END_OF_ROUTE} 6:47`],
  },
  {
    day: 'whose track says that he left an hour later',
    mill: {},
    says: (visits, { JobID: place }) => [
      ...visits,
      { ...haltAt(10, '8:00', '8:30'), place },
      haltAt(30, '15:00', '15:20'),
    ],
    track: [...MORNING, '8:00 at 10', '9:28 at 10', '9:30 at 12, 25 m/s', '9:32 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-9:30', `${END_OF_ROUTE} 9:30`],
  },
  {
    day: 'that he spends at home',
    mill: {},
    track: ['5:00 at 0', '12:00 at 0', '20:00 at 0'],
    become: [START_OF_ROUTE, 'Mill', END_OF_ROUTE],
  },
  {
    day: 'with a visit between two points',
    mill: { ...times('7:04', '8:00:30', '8:01:10'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    track: [...MORNING, '8:00 at 9, 20 m/s', '8:02 at 11, 20 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00:30-8:01:10', `${END_OF_ROUTE} 8:01:10`],
  },
  {
    day: 'whose track says that the driver never left',
    mill: { ...times('7:04', '8:00', '8:30'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    track: [...MORNING, '8:00 at 10', '8:32 at 10', '9:00 at 10'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00', END_OF_ROUTE],
  },
  {
    day: 'on which his phone was off when he left, and the engine device saw it',
    mill: { ...times('7:04', '8:00', '12:00'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    track: [
      ...MORNING,
      '8:00 at 10',
      '8:30 at 12, 25 m/s',
      '8:32 at 14, 25 m/s',
      '9:00 at 40',
      '12:00 at 40',
    ],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:30', `${END_OF_ROUTE} 8:30`],
  },
  {
    day: 'on which his phone was off then, and he came back for a paper',
    mill: { ...times('7:04', '8:00', '12:00'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    track: [
      ...[...MORNING, '8:00 at 10', '8:30 at 12, 25 m/s', '8:32 at 14, 25 m/s', '12:00 at 40'],
      ...['15:00 at 10', '15:02 at 10', '15:04 at 12, 25 m/s', '15:06 at 14, 25 m/s'],
    ],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:30', `${END_OF_ROUTE} 8:30`],
  },
  {
    day: 'on which live positions saw him leave, minutes after the track',
    mill: { ...times('7:04', '8:00', '8:33:20'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    track: [...MORNING, '8:00 at 10', '8:30 at 12, 25 m/s', '8:32 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:33:20', `${END_OF_ROUTE} 8:33:20`],
  },
  {
    day: 'on which he rode to his lunch and back while he unloaded',
    mill: { ...times('7:04', '8:00', '10:00'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    track: [...MORNING, '8:00 at 10', '8:30 at 12, 25 m/s', '8:32 at 14, 25 m/s', '9:00 at 20', '9:40 at 10'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-10:00', `${END_OF_ROUTE} 10:00`],
  },
  {
    day: 'whose track begins at noon',
    mill: times('7:00', '8:00', '9:00'),
    track: ['12:00 at 30', '12:10 at 32, 25 m/s', '12:12 at 34, 25 m/s'],
    become: [`${START_OF_ROUTE} 12:00 12:00-12:10`, 'Mill 8:00 8:00-9:00', `${END_OF_ROUTE} 12:10`],
  },
  {
    day: 'with an arrival that was entered by hand',
    mill: { ItemArrive: clock('7:30'), ForceArrive: clock('7:30') },
    track: [...MORNING, '8:00 at 30'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 7:30-7:30', `${END_OF_ROUTE} 7:30`],
  },
  {
    day: 'on which he said himself that he was there, a mile from the listed place',
    mill: {},
    says: (visits, mill) => sayArrival(visits, mill, clock('8:05'), { lat: latAt(11), lon: -90 }),
    track: [...MORNING, '8:00 at 11', '8:10 at 11', '8:30 at 13, 25 m/s', '8:32 at 15, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:05-8:30', `${END_OF_ROUTE} 8:30`],
  },
  {
    day: 'on which he said at the last red light that he was there',
    mill: {},
    says: (visits, mill) => sayArrival(visits, mill, clock('7:58'), { lat: latAt(9), lon: -90 }),
    track: [...MORNING, '7:58 at 9', '8:00 at 10', '8:10 at 10', '8:30 at 12, 25 m/s', '8:32 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 7:58-8:30', `${END_OF_ROUTE} 8:30`],
  },
  {
    day: 'that is over, and the office had entered its only customer when he had been there',
    mill: { ScheduleDate: clock('15:00') },
    says: (visits) => [...visits, haltAt(10, '8:00', '8:10')],
    track: [...MORNING, '8:00 at 10', '8:08 at 10', '8:10 at 12, 25 m/s', '8:12 at 14, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:10', `${END_OF_ROUTE} 8:10`],
  },
  {
    day: 'on which he said himself that he left, and went on standing there',
    mill: { ...times('7:06', '8:00'), ArriveLAT: latAt(10), ArriveLONG: -90 },
    says: (visits, mill) => sayDeparture(visits, mill, clock('8:20')),
    track: [...MORNING, '7:58 at 10', '8:10 at 10', '8:30 at 10', '8:50 at 15, 25 m/s'],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 8:00-8:20', `${END_OF_ROUTE} 8:20`],
  },
  {
    day: 'whose last stop he left after midnight, to pass the next one',
    mill: {},
    track: [
      ...MORNING,
      '23:40 at 10',
      '24:10 at 10',
      '24:30 at 12, 25 m/s',
      '24:32 at 14, 25 m/s',
      '25:00 at 20',
    ],
    become: [`${START_OF_ROUTE} 7:00 7:00-7:04`, 'Mill 7:04 23:40-0:30', `${END_OF_ROUTE} 0:30`],
  },
])('the replay of a day $day', async ({ mill, says, track, become }) => {
  expect(await replay(dayOf([stop('Mill', 10, mill)]), track, says)).toEqual(become)
})

test('who rides away from the mill in another car has left it, and halts nowhere else', () => {
  const ofTruck = [...MORNING, '8:00 at 10'].map(tracked)
  const track = [...ofTruck, ...['8:20 at 12, 25 m/s', '8:22 at 14, 25 m/s', '8:40 at 30'].map(tracked)]
  const halts = replayRoute([], track, DAY, ofTruck).filter(({ came }) => came > clock('7:06'))
  expect(halts).toMatchObject([{ came: clock('8:00'), left: clock('8:20') }])
})

test("the present day begins with a live position only: the track after midnight may be that of the night's work", () => {
  expect(replayRoute([], MORNING.map(tracked), RULES).some(({ place }) => place === 'start')).toBe(false)
})

test('who is far away when his phone is on again has left the radius of that day, and not of the day before', () => {
  const track = [...MORNING, '23:40 at 10', '32:00 at 200, 25 m/s', '32:02 at 202, 25 m/s'].map(tracked)
  const day = { ...DAY, measuresRadius: true, shortHaulMiles: 172.5 }
  const [, mill] = replayRadius(dayOf([stop('Mill', 10)]), track, day)
  expect(mill).toMatchObject({ outside100Nautical: 0, outsideNonCDL150Nautical: 0 })
  expect(replayRadius([], track, day)).toEqual([])
})
