import { expect, test } from 'vitest'
import { NOT_LOCATION_BASED } from '../../records/route/jobList.ts'
import { clock, dayOf, drive, haltAt, latAt, RULES, seen, stop, timesOf } from './testing/road.ts'
import { timesFrom } from './timesFrom.ts'
import { sayArrival, sayDeparture, takeBack, type Visits } from './visits.ts'

/** Halts near the mill, each "from until" or "from until miles from its door". */
const haltsOf = (texts: string[]): Visits => [
  { ...haltAt(0, '5:00', '5:30'), place: 'start' },
  ...texts.map((text) => {
    const [came, left, miles = '0.02'] = text.split(' ')
    return { ...haltAt(10 + Number(miles), came, left), place: 1 }
  }),
]

test.each([
  { when: 'he was sent away until his appointment', due: '8:00', halts: ['6:20 6:28', '7:15 8:17'], is: 1 },
  {
    when: 'he was early, and passes a red light there later',
    due: '11:00',
    halts: ['6:20 6:50', '10:58 10:59'],
    is: 0,
  },
  { when: 'he waited at a red light there before', due: '9:00', halts: ['8:40 8:42', '9:30 9:50'], is: 1 },
  { when: 'he fuelled 200 m away before', due: '9:00', halts: ['6:20 6:30 0.125', '7:20 7:50'], is: 1 },
  { when: 'he came back for a forgotten paper', due: '9:00', halts: ['8:00 8:20', '8:50 8:55'], is: 0 },
  { when: 'he has his lunch next door', due: '9:00', halts: ['9:02 9:06', '12:00 12:30 0.1'], is: 0 },
  {
    when: 'he spends the evening nearer to the door',
    due: '9:00',
    halts: ['9:10 9:40 0.04', '17:00 18:00 0.01'],
    is: 0,
  },
  { when: 'he was sent away when he was due', due: '9:00', halts: ['8:58 9:06', '11:00 11:40'], is: 1 },
  { when: 'it is due by the evening', due: '17:00', halts: ['8:00 8:04', '12:00 12:30 0.1'], is: 0 },
])("the mill's visit when $when", ({ due, halts, is }) => {
  const plan = dayOf([stop('Mill', 10, { ScheduleDate: clock(due) })])
  const [, mill] = timesFrom(plan, haltsOf(halts), clock('20:00'), RULES)
  expect(mill.ItemArrive).toBe(clock(halts[is].split(' ')[0]))
})

const due = (time: string) => ({ ScheduleDate: clock(time) })
const mill = () => stop('Mill', 10, { JobID: 700, ...due('8:00') })
const farm = (mile: number, time = '9:00') => stop('Farm', mile, due(time))

/** Each halt is "came left mile", each word "arrive|depart|undo time line mile". */
test.each([
  {
    when: 'he has a long lunch beside a stop that he was at before the next one',
    plan: [mill(), farm(30), stop('Dairy', 40, due('10:00'))],
    happened: ['7:50 7:54 10', '8:20 8:40 30', '9:00 9:20 40', '9:50 10:20 10.03'],
    become: ['Mill 7:50-7:54', 'Farm 8:20-8:40', 'Dairy 9:00-9:20'],
  },
  {
    when: 'he does the second one first',
    plan: [mill(), farm(10.06)],
    happened: ['8:00 8:05 10.05', '8:07 8:12 10.01'],
    become: ['Mill 8:07-8:12', 'Farm 8:00-8:05'],
  },
  {
    when: 'he queues for the dock, and is due there again later',
    plan: [mill(), stop('Mill', 10, { JobID: 700, ...due('11:00') })],
    happened: ['8:00 8:10 9.88', '8:10 8:20 9.94', '8:20 9:00 10'],
    become: ['Mill 8:00-9:00', 'Mill'],
  },
  {
    when: 'he stood once for two next door',
    plan: [mill(), farm(10.05)],
    happened: ['8:00 8:30 10'],
    become: ['Mill 8:00-8:30', 'Farm 8:00-8:30'],
  },
  {
    when: 'the one next door is due in the afternoon',
    plan: [mill(), farm(10.05, '15:00')],
    happened: ['8:00 8:30 10'],
    become: ['Mill 8:00-8:30', 'Farm'],
  },
  {
    when: 'he stood once for two next door, and says that he was not at the second one',
    plan: [mill(), farm(10.05)],
    happened: ['8:00 8:30 10', 'undo 9:00 2'],
    become: ['Mill 8:00-8:30', 'Farm'],
  },
  {
    when: 'he taps "Arrive" at his break before it is due',
    plan: [stop('Break', 10, { JobLocationBased: NOT_LOCATION_BASED, ...due('10:00') })],
    happened: ['arrive 9:30 1 10'],
    become: ['Break 9:30'],
  },
  {
    when: 'another phone has told the carrier of a short halt at the first one',
    plan: [mill(), farm(10.12)],
    happened: ['8:00 8:30 9.96', 'heard 7:00 700 10'],
    become: ['Mill 8:00-8:30', 'Farm'],
  },
  {
    when: 'he says that he was only sent away, and comes back',
    plan: [mill()],
    happened: ['8:00 8:40 10', 'undo 8:45 1', '9:30 9:50 10'],
    become: ['Mill 9:30-9:50'],
  },
  {
    when: 'he taps "Depart", and has his lunch there',
    plan: [mill(), farm(10.12)],
    happened: ['8:00 9:00 10', 'depart 8:20 1 10'],
    become: ['Mill 8:00-8:20', 'Farm'],
  },
  {
    when: 'he stands once for two, and taps "Depart" of each',
    plan: [mill(), farm(10)],
    happened: ['8:00 9:00 10', 'depart 8:20 1 10', 'depart 8:50 2 10'],
    become: ['Mill 8:00-8:20', 'Farm 8:20-8:50'],
  },
  {
    when: 'he says next door that he has been there for a while',
    plan: [mill(), farm(10.01)],
    happened: ['8:00 9:00 10', 'arrive 8:30 2 10'],
    become: ['Mill 8:00-8:30', 'Farm 8:30'],
  },
  {
    when: 'he was not at the one that he seems to have been at',
    plan: [mill(), farm(10.1)],
    happened: ['8:00 9:00 10.02', 'undo 8:10 1 10.02'],
    become: ['Mill', 'Farm 8:00-9:00'],
  },
  {
    when: 'his day begins in his yard, 200 m from the first one',
    plan: [mill()],
    happened: ['5:00 7:00 9.88', 'start 6:00 9.88'],
    become: ['Mill'],
  },
  {
    when: 'he has slept at the second one',
    plan: [farm(30, '7:00'), mill()],
    happened: ['-3:00 6:50 10', 'start 6:00 10', '7:30 7:50 30'],
    become: ['Farm 7:30-7:50', 'Mill 6:00-6:50'],
  },
])('the stops have each their own when $when', ({ plan, happened, become }) => {
  let visits: Visits = []
  const route = dayOf(plan)
  const timesOn = (now: string) => timesFrom(route, visits, clock(now), RULES)
  for (const text of happened) {
    const [what, when, where, mile] = text.split(' ')
    const at = clock(when)
    const here = { lat: latAt(Number(mile)), lon: -90 }
    if (what === 'start') visits = [...visits, { ...haltAt(Number(where), when, '7:00'), place: 'start' }]
    else if (what === 'heard')
      visits = [...visits, { ...haltAt(Number(mile), when, '7:01'), by: 'carrier', place: Number(where) }]
    else if (what === 'arrive') visits = sayArrival(visits, route[Number(where)], at, here)
    else if (what === 'depart') visits = sayDeparture(visits, route[Number(where)], at)
    else if (what === 'undo') visits = takeBack(visits, timesOn(when)[Number(where)], at)
    else visits = [...visits, { ...haltAt(Number(where), what, when), place: 1 }]
  }
  const told = timesOf(timesOn('12:00').map((item) => ({ ...item, ItemStart: 0 })))
  expect(told.slice(1, -1)).toEqual(become)
})

test.each([
  { when: 'he is due there on that day, too', next: 10, isThere: false },
  { when: 'he is due elsewhere on that day', next: 30, isThere: true },
  { when: 'he only has his lunch 160 m away', next: 30, mile: 10.1, isThere: false },
])('of a load that comes in the morning after, when $when: $isThere', ({ next, mile = 10, isThere }) => {
  const tomorrow = clock('24:00')
  const late = mill()
  const halt = { ...haltAt(mile, '30:00', '30:40', tomorrow), place: 700 }
  const rules = { ...RULES, stops: [late, stop('Other', next, { routeDay: tomorrow })] }
  const [, told] = timesFrom(dayOf([late]), [halt], clock('31:00'), rules)
  expect(told.ItemArrive).toBe(isThere ? clock('30:00') : 0)
})

test.each([
  { due: '9:30', isThere: true },
  { due: '16:00', isThere: false },
])(
  'of a stop due at $due that the office enters after his halt there at 8:00: $isThere',
  ({ due, isThere }) => {
    const plan = dayOf([stop('Mill', 10, { ScheduleDate: clock(due) })])
    const [, told] = timesFrom(plan, [haltAt(10, '8:00', '8:20')], clock('9:00'), RULES)
    expect(told.ItemArrive > 0).toBe(isThere)
  },
)

test('who has his lunch beside a customer of tomorrow has not been there yet', () => {
  const tomorrow = { ...RULES, routeDay: clock('24:00') }
  const plan = dayOf([stop('Mill', 10, { JobID: 700, ScheduleDate: clock('32:00') })])
  const lunch = { ...haltAt(10.1, '12:00', '12:30'), place: 700 }
  expect(timesFrom(plan, [lunch], clock('13:00'), tomorrow)[1].ItemArrive).toBe(0)
})

test('on a street with a door every 60 metres, each has its visit, also while he is there', () => {
  const names = ['One', 'Two', 'Three', 'Four']
  const street = names.map((name, index) => stop(name, 10 + index * 0.04, { ScheduleDate: clock('8:00') }))
  const halts = ['8:00 at 10', '8:05 at 10.04', '8:10 at 10.08']
  const told = timesOf(
    drive(dayOf(street), ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s', ...halts].map(seen)),
  )
  expect(told.slice(1, -1)).toEqual(['One 7:10 8:00-8:05', 'Two 8:05 8:05-8:10', 'Three 8:10 8:10', 'Four'])
})
