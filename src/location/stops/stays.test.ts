import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { NOT_LOCATION_BASED, YARD } from '../../records/route/jobList.ts'
import { nearestStop } from './geofences.ts'
import { clock, DAY, dayOf, drive, haltAt, latAt, RULES, seen, stop, timesOf } from './testing/road.ts'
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
  { when: 'he rests there when it is due', due: '14:00', halts: ['6:50 7:06', '13:00 19:00'], is: 0 },
  {
    when: 'he has his lunch 90 m before the door when it is due',
    due: '7:40',
    halts: ['7:02 7:06 0.019', '7:31 8:03 0.054'],
    is: 0,
  },
  {
    when: 'he has his lunch 70 m before the door',
    due: '8:50',
    halts: ['9:04 9:34 0.043', '9:39 9:43 0.005'],
    is: 1,
  },
])("the mill's visit when $when", ({ due, halts, is }) => {
  const plan = dayOf([stop('Mill', 10, { ScheduleDate: clock(due) })])
  const [, mill] = timesFrom(plan, haltsOf(halts), clock('20:00'), RULES)
  expect(mill.ItemArrive).toBe(clock(halts[is].split(' ')[0]))
})

const due = (time: string) => ({ ScheduleDate: clock(time) })
const mill = () => stop('Mill', 10, { JobID: 700, ...due('8:00') })
const farm = (mile: number, time = '9:00') => stop('Farm', mile, due(time))

const YESTERDAY = dayDelta(DAY, -1)
/**
 * Yesterday he began 90 miles off, said that he was at the mill, and the carrier knows it. Today he left a stop that the office has taken off
 * since. None of that counts.
 */
const KNOWN: Visits = [
  { ...haltAt(10, '4:00', '4:00'), place: 900, by: 'driver', saidLeft: clock('4:00') },
  { ...haltAt(90, '-18:00', '-17:00', YESTERDAY), place: 'start' },
  { ...haltAt(10, '-14:00', '-13:00', YESTERDAY), place: 700 },
  { ...haltAt(10, '-16:00', '-15:00', YESTERDAY), place: 700, by: 'driver' },
  { ...haltAt(10, '-16:00', '-15:00', YESTERDAY), place: 700, by: 'carrier' },
]
const before = dayOf([stop('Mill', 10, { JobID: 700, ScheduleDate: clock('-14:00') })]).map((item) => ({
  ...item,
  routeDay: YESTERDAY,
}))
const atBreak = { JobLocationBased: NOT_LOCATION_BASED } as const

/** Each halt is "came left mile", and its route day, if that isn't today's; each word "arrive|depart|undo time line mile", or "arrive time line mile until"; "heard came left place mile" comes from the carrier. */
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
    plan: [mill(), farm(30), stop('Mill', 10, { JobID: 700, ...due('11:00') })],
    happened: ['8:00 8:10 9.88', '8:10 8:20 9.94', '8:20 9:00 10'],
    become: ['Mill 8:00-9:00', 'Farm', 'Mill'],
  },
  {
    when: 'he stood once for two next door',
    plan: [mill(), farm(10.05)],
    happened: ['8:00 8:30 10'],
    become: ['Mill 8:00-8:30', 'Farm 8:00-8:30'],
  },
  {
    when: 'he is due at the second one twice, and moves on to it',
    plan: [mill(), stop('Farm', 10.05, { JobID: 701, ...due('8:30') }), stop('Farm', 10.05, { JobID: 701 })],
    happened: ['8:00 8:10 10', '8:11 8:20 10.05'],
    become: ['Mill 8:00-8:10', 'Farm 8:11-8:20', 'Farm 8:11-8:20'],
  },
  {
    when: 'the office has entered it twice, and he waits next door first, where he has nothing to do',
    plan: [mill(), mill(), farm(9.9)],
    happened: ['7:50 7:55 9.94', '7:56 8:10 10', 'undo 8:11 3'],
    become: ['Mill 7:56-8:10', 'Mill 7:56-8:10', 'Farm'],
  },
  {
    when: 'the office has entered it twice, and he has turned round after a mile',
    plan: [mill(), mill()],
    happened: ['8:00 8:10 10', '8:12 8:13 11', '8:14 8:25 10'],
    become: ['Mill 8:00-8:10', 'Mill 8:14-8:25'],
  },
  {
    when: 'he is due at the first one again, and then serves it from next door',
    plan: [mill(), farm(10.05, '11:00'), stop('Mill', 10, { JobID: 700, ...due('11:00') })],
    happened: ['8:00 8:20 10', '10:50 11:10 10.05'],
    become: ['Mill 8:00-8:20', 'Farm 10:50-11:10', 'Mill 10:50-11:10'],
  },
  {
    when: 'he is due at both of one building twice, and stands at the first one each time',
    plan: ['7:25', '8:15'].flatMap((time, nth) => [
      stop('Mill', 10, { JobID: 700, ...due(time) }),
      stop('Farm', 10, { JobID: 701, ...due(['7:50', '8:40'][nth]) }),
    ]),
    happened: ['8:12 8:18 10', '8:36 9:04 10'],
    become: ['Mill 8:12-8:18', 'Farm 8:12-8:18', 'Mill 8:36-9:04', 'Farm 8:36-9:04'],
  },
  {
    when: 'he stood once for two that are listed 110 m apart, and fuelled near one of them before',
    plan: [mill(), farm(10.07)],
    happened: ['6:30 6:41 9.89', '7:55 8:04 10.04'],
    become: ['Mill 7:55-8:04', 'Farm 7:55-8:04'],
  },
  {
    when: 'he stood once for two at one address, 130 m from it',
    plan: [mill(), farm(10)],
    happened: ['8:00 8:30 9.92'],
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
    when: 'he stood there once for two orders, nearer to the hour of the second one',
    plan: [mill(), stop('Mill', 10, { JobID: 700, ...due('9:00') })],
    happened: ['9:20 9:50 10'],
    become: ['Mill 9:20-9:50', 'Mill 9:20-9:50'],
  },
  {
    when: 'he stands at the first one of a route without hours, and is due there again',
    plan: ['Border', 'Farm', 'Border'].map((name, nth) =>
      stop(name, nth === 1 ? 30 : 10, { JobID: nth === 1 ? 701 : 700 }),
    ),
    happened: ['8:00 - 10'],
    become: ['Border 8:00', 'Farm', 'Border'],
  },
  {
    when: 'he taps "Arrive" at his break before it is due',
    plan: [stop('Break', 10, { JobLocationBased: NOT_LOCATION_BASED, ...due('10:00') })],
    happened: ['arrive 9:30 1 10'],
    become: ['Break 9:30'],
  },
  {
    when: 'he stood once for two, and the third one is next door to the second only',
    plan: [mill(), farm(10.05), stop('Dairy', 10.1, due('10:00'))],
    happened: ['8:00 8:30 10'],
    become: ['Mill 8:00-8:30', 'Farm 8:00-8:30', 'Dairy'],
  },
  {
    when: 'another phone has told the carrier of a short halt at the first one',
    plan: [mill(), farm(10.12)],
    happened: ['8:00 8:30 9.96', 'heard 7:00 7:01 700 10'],
    become: ['Mill 8:00-8:30', 'Farm'],
  },
  {
    when: 'another phone has told the carrier of the first one, and this one sees the second',
    plan: [mill(), farm(10.1)],
    happened: ['8:00 8:30 10.1', 'heard 7:00 7:20 700 10'],
    become: ['Mill 7:00-7:20', 'Farm 8:00-8:30'],
  },
  {
    when: 'he works with another phone, and this one lies at home',
    plan: [mill()],
    happened: ['6:00 11:00 50', 'heard 8:00 8:20 700 10'],
    become: ['Mill 8:00-8:20'],
  },
  {
    when: 'his phone breaks there, and he signs in on another one 20 minutes later',
    plan: [mill()],
    happened: ['heard 8:00 - 700 10', '8:20 8:40 10'],
    become: ['Mill 8:00-8:40'],
  },
  {
    when: 'he has to sign in anew, four minutes after he came',
    plan: [mill()],
    happened: ['heard 8:00 - 700 10', '8:04 8:40 10'],
    become: ['Mill 8:00-8:40'],
  },
  {
    when: 'he signs out there, and in again 13 minutes later',
    plan: [mill()],
    happened: ['heard 8:00 8:07 700 10', 'heard 8:07 8:07 end 10', '8:20 8:40 10'],
    become: ['Mill 8:00-8:40'],
  },
  {
    when: 'he signs out there, and in again, two miles from where it is listed',
    plan: [mill()],
    happened: ['arrive 8:00 1 12 8:07', 'heard 8:07 8:07 end 12', '8:20 8:40 12'],
    become: ['Mill 8:00-8:40'],
  },
  {
    when: 'he ends his day there, moves on next door later, and changes phones',
    plan: [mill(), stop('Farm', 10.055, { JobID: 701, ...due('9:00') })],
    happened: ['heard 8:00 9:00 700 10', 'heard 8:20 8:20 end 10', 'heard 9:01 9:40 701 10.055'],
    become: ['Mill 8:00-9:00', 'Farm 9:01-9:40'],
  },
  {
    when: 'he goes to sleep there, and changes phones later',
    plan: [mill()],
    happened: ['heard 8:00 - 700 10', 'heard 8:20 8:20 end 10', '8:40 9:10 10'],
    become: ['Mill 8:00-9:10'],
  },
  {
    when: 'he lends his phone to somebody there for hours',
    plan: [mill()],
    happened: ['heard 8:00 8:20 700 10', 'heard 8:20 8:20 end 10', '13:30 13:40 10'],
    become: ['Mill 8:00-13:40'],
  },
  {
    when: 'he has tapped on two orders, and the carrier tells them to his next phone',
    plan: [mill(), mill()],
    happened: ['heard 8:00 8:20 700 10', 'heard 8:21 8:45 700 10'],
    become: ['Mill 8:00-8:20', 'Mill 8:21-8:45'],
  },
  {
    when: 'he was there twice, and takes the second visit back',
    plan: [mill()],
    happened: ['7:00 7:10 10', '8:00 8:40 10', 'undo 8:45 1'],
    become: ['Mill 7:00-7:10'],
  },
  {
    when: 'he says that he is not there while he stands at the door',
    plan: [mill()],
    happened: ['8:00 - 10', 'undo 8:10 1'],
    become: ['Mill'],
  },
  {
    when: 'he says at once that he is next door',
    plan: [mill(), farm(10.01), stop('Dairy', 30, due('10:00'))],
    happened: ['8:00 - 10', 'arrive 8:02 2 10'],
    become: ['Mill', 'Farm 8:02', 'Dairy'],
  },
  {
    when: 'he taps "Depart" 80 m before the door, and then has his lunch at it',
    plan: [mill()],
    happened: ['8:00 8:21 9.95', 'depart 8:20 1 9.95', '8:22 8:50 10'],
    become: ['Mill 8:00-8:20'],
  },
  {
    when: 'he taps "Depart" when he is there for the second time',
    plan: [mill()],
    happened: ['6:00 6:20 10', '8:00 8:20 9.95', 'depart 8:18 1 9.95'],
    become: ['Mill 8:00-8:18'],
  },
  {
    when: 'he taps both "Arrive" and "Depart"',
    plan: [mill()],
    happened: ['8:00 9:00 10', 'arrive 8:10 1 10', 'depart 8:20 1 10'],
    become: ['Mill 8:10-8:20'],
  },
  {
    when: 'he has said where he was, and moves to the next one',
    plan: [mill(), farm(10.05)],
    happened: ['8:00 8:10 10', 'arrive 8:01 1 10', '8:10 8:30 10.05'],
    become: ['Mill 8:01-8:10', 'Farm 8:10-8:30'],
  },
  {
    when: 'he has his break at a customer, and ends it by a tap',
    plan: [mill(), stop('Break', 10, { ...atBreak, ...due('8:30') })],
    happened: ['8:00 9:10 10', 'depart 9:00 2 10'],
    become: ['Mill 8:00-9:10', 'Break 8:30-9:00'],
  },
  {
    when: 'he ends his break before it is due',
    plan: [mill(), stop('Break', 10, { ...atBreak, ...due('8:50') })],
    happened: ['8:00 9:10 10', 'depart 8:40 2 10'],
    become: ['Mill 8:00-9:10', 'Break 8:40-8:40'],
  },
  {
    when: 'he comes from next door, and taps "Depart" soon',
    plan: [farm(10.05, '7:50'), mill()],
    happened: ['8:00 8:10 10.05', '8:11 8:15 10', 'depart 8:14 2 10'],
    become: ['Farm 8:00-8:10', 'Mill 8:11-8:14'],
  },
  {
    when: 'he taps "Depart" on the wrong line',
    plan: [mill(), farm(30)],
    happened: ['8:00 8:20 10', 'depart 8:19 2 10', '9:00 9:20 30'],
    become: ['Mill 8:00-8:20', 'Farm 9:00-9:20'],
  },
  {
    when: 'he signs out at the first one, and in again at the second',
    plan: [mill(), farm(30)],
    happened: ['8:00 8:20 10', 'heard 8:20 8:20 end 10', '9:00 9:20 30'],
    become: ['Mill 8:00-8:20', 'Farm 9:00-9:20'],
  },
  {
    when: 'he drives to the first one before he is on duty',
    plan: [mill()],
    happened: ['5:30 7:00 10', 'start 6:00 10'],
    become: ['Mill 5:30-7:00'],
  },
  {
    when: 'he was 190 m from the first one before he is on duty elsewhere',
    plan: [mill()],
    happened: ['5:00 5:30 9.88', 'start 6:00 30'],
    become: ['Mill 5:00-5:30'],
  },
  {
    when: 'he spends the night where he has been',
    plan: [stop('Mill', 10, due('17:00'))],
    happened: ['8:00 8:08 10', '18:00 30:00 10'],
    become: ['Mill 8:00-8:08'],
  },
  {
    when: 'he comes after closing time, sleeps at the gate, and unloads in the morning',
    plan: [stop('Mill', 10, due('16:00'))],
    happened: ['18:00 30:50 10.012', '31:00 32:00 10 24:00'],
    become: ['Mill 7:00-8:00'],
  },
  {
    when: 'he was at the wrong gate first, and is due next door, too',
    plan: [mill(), farm(10.14)],
    happened: ['7:50 7:53 9.86', '7:54 8:10 10', '9:00 9:10 10.07'],
    become: ['Mill 7:50-8:10', 'Farm 9:00-9:10'],
  },
  {
    when: 'he is at the wrong gate of the second one before he finds its door',
    plan: [mill(), farm(10.05)],
    happened: ['7:58 8:08 10', '8:08 8:13 10.19', '8:13 8:41 10.05'],
    become: ['Mill 7:58-8:08', 'Farm 8:08-8:41'],
  },
  {
    when: 'he stood once for two, and spends the night there',
    plan: [mill(), farm(10)],
    happened: ['8:00 8:30 10', '18:00 30:00 10'],
    become: ['Mill 8:00-8:30', 'Farm 8:00-8:30'],
  },
  {
    when: 'he has slept at the second one, and comes back to it',
    plan: [farm(30, '7:00'), mill()],
    happened: ['-3:00 6:50 10', 'start 6:00 10', '7:10 7:20 30', '7:50 7:56 10'],
    become: ['Farm 7:10-7:20', 'Mill 7:50-7:56'],
  },
  {
    when: 'he begins at the first one, and is back there for his lunch',
    plan: [mill(), farm(30)],
    happened: ['-3:00 7:20 10', 'start 7:00 10', '9:00 9:20 30', '10:30 11:00 10'],
    become: ['Mill 7:00-7:20', 'Farm 9:00-9:20'],
  },
  {
    when: 'he waits at a light before the second one, and then unloads behind it',
    plan: [mill(), farm(30)],
    happened: ['7:50 8:10 10', '8:50 8:51 30', '9:00 9:20 30.01'],
    become: ['Mill 7:50-8:10', 'Farm 9:00-9:20'],
  },
  {
    when: 'he does three next door in another order, and halts between their doors',
    plan: [mill(), farm(10.03), stop('Dairy', 10.06, due('10:00'))],
    happened: ['7:55 7:58 10.039', '8:09 8:26 10.012', '8:37 8:45 10.06'],
    become: ['Mill 8:09-8:26', 'Farm 7:55-7:58', 'Dairy 8:37-8:45'],
  },
  {
    when: 'he parks at the far end of the ground, and then unloads',
    plan: [mill(), farm(10.15)],
    happened: ['7:50 8:05 9.94', '8:06 8:20 10', '8:40 8:50 10.1'],
    become: ['Mill 7:50-8:20', 'Farm 8:40-8:50'],
  },
  {
    when: 'he says that another phone was wrong',
    plan: [mill()],
    happened: ['heard 8:00 8:20 700 10', 'undo 9:00 1'],
    become: ['Mill'],
  },
  {
    when: 'he taps "Depart" each time',
    plan: [mill(), stop('Mill', 10, { JobID: 700, ...due('11:00') })],
    happened: ['8:00 8:20 10', 'depart 8:18 1 10', '10:50 11:10 10', 'depart 11:08 2 10'],
    become: ['Mill 8:00-8:18', 'Mill 10:50-11:08'],
  },
  {
    when: 'he taps "Arrive" 600 m before the door, and serves the one next door, too',
    plan: [mill(), farm(10.01)],
    happened: ['arrive 8:00 1 9.63 8:02', '8:03 8:30 10'],
    become: ['Mill 8:00-8:30', 'Farm 8:00-8:30'],
  },
  {
    when: 'he taps "Arrive" on the wrong line, and comes there later',
    plan: [mill(), farm(30)],
    happened: ['8:00 8:30 10', 'arrive 8:01 2 10 8:30', '9:00 9:20 30'],
    become: ['Mill 8:00-8:30', 'Farm 9:00-9:20'],
  },
  {
    when: 'he does the second one first, and stands between their doors',
    plan: [mill(), farm(10.06)],
    happened: ['8:00 8:04 10.04', '8:05 8:25 10.02'],
    become: ['Mill 8:05-8:25', 'Farm 8:00-8:04'],
  },
  {
    when: 'he has a long breakfast at the door of the second one',
    plan: [mill(), farm(30)],
    happened: ['7:00 7:20 30', '8:00 8:20 10', '9:00 9:10 30'],
    become: ['Mill 8:00-8:20', 'Farm 9:00-9:10'],
  },
  {
    when: 'he says in a hall that he is at the first of two visits',
    plan: [mill(), farm(30), stop('Mill', 10, { JobID: 700, ...due('11:00') })],
    happened: ['arrive 8:01 1 10 8:30'],
    become: ['Mill 8:01-8:30', 'Farm', 'Mill'],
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
    happened: ['8:00 9:00 10', 'depart 8:46 1 10', 'depart 8:50 2 10'],
    become: ['Mill 8:00-8:46', 'Farm 8:46-8:50'],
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
    happened: ['5:00 7:00 9.88', 'start 6:00 9.88', '7:05 7:30 10'],
    become: ['Mill 7:05-7:30'],
  },
  {
    when: 'he has slept at the dock of the first one, 170 m from its address, and unloads there',
    plan: [mill()],
    happened: ['-3:00 8:20 9.895', 'start 7:00 9.895'],
    become: ['Mill 7:00-8:20'],
  },
  {
    when: 'he comes from the night to the terminal where the next night begins',
    plan: [stop('Hub', 10, { JobID: 700, ...due('1:00') }), stop('Hub', 10, { JobID: 700, ...due('10:30') })],
    happened: ['1:00 10:40 10', 'start 10:30 10'],
    become: ['Hub 1:00-10:30', 'Hub 10:30-10:40'],
  },
  {
    when: 'he taps "Arrive" before the door, and is next door four minutes later',
    plan: [mill(), farm(10.05)],
    happened: ['arrive 8:00 1 9.97', '8:01 8:03 10', '8:04 8:12 10.05'],
    become: ['Mill 8:00-8:03', 'Farm 8:04-8:12'],
  },
  {
    when: 'he has slept at the first one, unloads there, and then halts at its gate',
    plan: [mill()],
    happened: ['-3:00 8:20 10', 'start 7:00 10', '8:21 8:30 9.9'],
    become: ['Mill 7:00-8:30'],
  },
  {
    when: 'his truck has stood in the yard where he ends his day',
    plan: [mill(), stop('Yard', 30, { JobLocationBased: YARD, ...due('11:00') })],
    happened: ['-3:00 6:50 30 -24:00', 'start 6:00 30', '7:30 7:50 10'],
    become: ['Mill 7:30-7:50', 'Yard'],
  },
  {
    when: 'he waits in the yard for his truck, and the next evening is in none',
    plan: [mill(), stop('Yard', 30, { JobLocationBased: YARD, ...due('11:00') })],
    happened: ['5:30 5:50 29.95', '5:51 6:50 30', 'start 6:00 30', '7:30 7:50 10', '33:00 34:00 30 24:00'],
    become: ['Mill 7:30-7:50', 'Yard'],
  },
  {
    when: 'he has brought the last one a day early, and is next door today',
    plan: [stop('Port', 30, due('7:00')), farm(20.02, '8:00'), stop('Mill', 20, due('8:30'))],
    happened: ['-14:10 -14:30 20 -24:00', 'start 6:00 50', '7:00 7:20 30', '8:00 8:30 20.02'],
    become: ['Port 7:00-7:20', 'Farm 8:00-8:30', 'Mill 10:10-10:30'],
  },
  {
    when: 'his truck has stood for days in the yard where he begins',
    plan: [stop('Yard', 30, { JobLocationBased: YARD, ...due('6:00') }), mill()],
    happened: ['-60:00 6:50 30 -72:00', 'start 6:00 30', '7:30 7:50 10'],
    become: ['Yard 6:00-6:50', 'Mill 7:30-7:50'],
  },
  {
    when: 'the phone has not seen his day begin, and he stands 160 m from the second one',
    plan: [farm(30, '7:00'), mill()],
    happened: ['8:00 - 10.1'],
    become: ['Farm', 'Mill 8:00'],
  },
  {
    when: 'he has waited at a light near the mill, and brings the load a day late',
    plan: [stop('Mill', 10, due('9:00'))],
    happened: ['12:00 12:02 10.02', '33:00 33:30 10 24:00'],
    become: ['Mill 9:00-9:30'],
  },
  {
    when: 'he has had lunch 100 m from the mill, and brings the load a day late',
    plan: [stop('Mill', 10, due('9:00'))],
    happened: ['14:00 14:30 10.06', '33:00 33:30 10 24:00'],
    become: ['Mill 9:00-9:30'],
  },
  {
    when: 'the gate is closed, and he brings the load the next morning',
    plan: [stop('Mill', 10, due('16:00'))],
    happened: ['18:00 18:03 10.012', '31:00 32:00 10 24:00'],
    become: ['Mill 7:00-8:00'],
  },
  {
    when: 'he does the last one first, and is at that door again the next day',
    plan: [farm(30), stop('Dairy', 40, due('10:00')), stop('Mill', 10, { JobID: 700, ...due('11:00') })],
    happened: ['8:07 8:51 10', '9:10 9:30 30', '9:50 10:10 40', '29:15 29:37 10 24:00'],
    become: ['Farm 9:10-9:30', 'Dairy 9:50-10:10', 'Mill 8:07-8:51'],
  },
  {
    when: 'he has driven past midnight, and slept at the first one',
    plan: [mill()],
    happened: ['-1:00 0:20 50', '0:40 9:10 10', 'start 7:00 10'],
    become: ['Mill 7:00-9:10'],
  },
  {
    when: 'he forgets On Duty until he stands 160 m from the second one',
    plan: [mill(), farm(30)],
    happened: ['7:50 8:00 10', '8:20 9:30 30.1', 'start 9:00 30.1'],
    become: ['Mill 7:50-8:00', 'Farm 8:20-9:30'],
  },
  {
    when: 'he comes back to the yard',
    plan: [mill(), stop('Yard', 30, { JobLocationBased: YARD, ...due('11:00') })],
    happened: ['start 6:00 30', '7:30 7:50 10', '8:30 8:40 30'],
    become: ['Mill 7:30-7:50', 'Yard 8:30-8:40'],
  },
  {
    when: 'he takes another phone in the yard where his day has begun, and comes back there for a few minutes',
    plan: [mill(), stop('Yard', 30, { JobLocationBased: YARD, ...due('11:00') })],
    happened: ['start 6:00 30', '6:10 7:00 30', '7:30 7:50 10', '8:30 8:35 30'],
    become: ['Mill 7:30-7:50', 'Yard 8:30-8:35'],
  },
  {
    when: 'he stands in the yard, and his day has not begun',
    plan: [mill(), stop('Yard', 30, { JobLocationBased: YARD, ...due('11:00') })],
    happened: ['6:04 - 30'],
    become: ['Mill', 'Yard'],
  },
  {
    when: 'he brought the last one a day early, and fuels 80 m from that door today',
    plan: [
      ...[mill(), farm(30), stop('Dairy', 40, due('10:00')), stop('Port', 50, due('11:00'))],
      stop('Silo', 20, { JobID: 702, ...due('17:00') }),
    ],
    happened: [
      ...['-9:10 -9:30 20 -24:00', 'start 6:00 90', '7:50 8:00 10', '8:40 8:50 30', '9:40 9:50 40'],
      ...['10:40 10:50 50', '11:30 11:42 20.05'],
    ],
    become: ['Mill 7:50-8:00', 'Farm 8:40-8:50', 'Dairy 9:40-9:50', 'Port 10:40-10:50', 'Silo 15:10-15:30'],
  },
  {
    when: 'he does the second one first, and waits at a light before it on his way back',
    plan: [mill(), farm(10.09, '8:10')],
    happened: ['7:50 7:58 10.07', '8:00 8:30 10', '8:31 8:33 10.07'],
    become: ['Mill 8:00-8:30', 'Farm 7:50-7:58'],
  },
  {
    when: 'he waits at the gate when he is done, and has his lunch near the door',
    plan: [mill()],
    happened: ['8:00 8:05 10', '8:06 8:10 10.09', '11:30 11:50 10.02'],
    become: ['Mill 8:00-8:10'],
  },
  {
    when: 'he has his lunch between two doors, a little nearer to the second one',
    plan: [mill(), farm(10.078)],
    happened: ['8:00 8:04 10.008', '8:06 8:50 10.04', '9:00 9:20 10.078'],
    become: ['Mill 8:00-8:04', 'Farm 9:00-9:20'],
  },
  {
    when: 'he has slept at the second one',
    plan: [farm(30, '7:00'), mill()],
    happened: ['-3:00 6:50 10', 'start 6:00 10', '7:30 7:50 30'],
    become: ['Farm 7:30-7:50', 'Mill 6:00-6:50'],
  },
  {
    when: 'he serves a stop of the evening in the morning, before the others, and halts there again on the next day',
    plan: [farm(30), stop('Mill', 10, due('20:00'))],
    happened: ['6:35 7:00 10.003', '7:10 7:30 30', '30:29 30:52 10 24:00'],
    become: ['Farm 7:10-7:30', 'Mill 6:35-7:00'],
  },
  {
    when: 'he loads where he lives, is home again in the evening, and loads there on the next day',
    plan: ['6:20', '8:20', '10:20'].flatMap((time, nth) => [
      stop('Plant', 10, { JobID: 700, ...due(time) }),
      stop('Site', 30, { JobID: 701, ...due(['6:50', '8:50', '10:50'][nth]) }),
    ]),
    happened: [
      ...['-3:00 6:32 10', 'start 6:00 10', '7:00 7:40 30', '8:07 8:13 10', '8:40 9:10 30'],
      ...[
        '9:35 9:42 10',
        '10:10 10:40 30',
        '11:05 11:40 10',
        'heard 11:40 11:40 end 10',
        '29:00 29:20 10 24:00',
      ],
    ],
    become: [
      ...['Plant 6:00-6:32', 'Site 7:00-7:40', 'Plant 8:07-8:13', 'Site 8:40-9:10'],
      ...['Plant 9:35-9:42', 'Site 10:10-10:40'],
    ],
  },
  {
    when: 'the office has entered two orders, and he taps "Arrive" on the second one',
    plan: [mill(), mill()],
    happened: ['8:00 8:45 10', 'arrive 8:25 2 10 8:45'],
    become: ['Mill 8:00-8:25', 'Mill 8:25-8:45'],
  },
])('the stops have each their own when $when', ({ plan, happened, become }) => {
  let visits = KNOWN
  const route = dayOf(plan)
  const timesOn = (now: string) =>
    timesFrom([...before, ...route], visits, clock(now), RULES).slice(before.length)
  for (const text of happened) {
    const [what, when, where, mile, until] = text.split(' ')
    const at = clock(when)
    const here = { lat: latAt(Number(mile)), lon: -90 }
    if (what === 'start') visits = [...visits, { ...haltAt(Number(where), when, '7:00'), place: 'start' }]
    else if (what === 'heard') {
      const [, came, left, place, door] = text.split(' ')
      visits = [
        ...visits,
        { ...haltAt(Number(door), came, left), by: 'carrier', place: Number(place) || 'end' },
      ]
    } else if (what === 'arrive') {
      const [word] = sayArrival([], route[Number(where)], at, here)
      visits = [...visits, { ...word, left: until ? clock(until) : 0 }]
    } else if (what === 'depart') visits = sayDeparture(visits, route[Number(where)], at)
    else if (what === 'undo') visits = takeBack(visits, timesOn(when)[Number(where)], at)
    else {
      const halt = haltAt(Number(where), what, when, mile ? clock(mile) : DAY)
      visits = [
        ...visits,
        { ...halt, place: nearestStop(plan, halt, RULES.MAXIMUM_ARRIVAL_DISTANCE)?.JobID ?? 1 },
      ]
    }
  }
  const told = timesOf(timesOn('12:00').map((item) => ({ ...item, ItemStart: 0 })))
  expect(told.slice(1, -1)).toEqual(become)
})

test('taps on two orders for one address stay with their own when the office gives both another id', () => {
  const plan = dayOf([mill(), mill()])
  const halt = { ...haltAt(10, '8:00', '8:45'), place: 700 }
  const left = sayDeparture([halt], plan[1], clock('8:25'))
  const came = sayArrival(left, plan[2], clock('8:27'), { lat: latAt(10), lon: -90 })
  const visits = sayDeparture(came, plan[2], clock('8:45'))
  const anew = plan.map((item) => ({
    ...item,
    RouteDetailID: item.RouteDetailID + 100_000,
    formerIDs: [item.RouteDetailID],
  }))
  const visitsOn = (route: typeof plan) =>
    timesFrom(route, visits, clock('12:00'), RULES).map(({ ItemArrive, ItemDepart }) => [
      ItemArrive,
      ItemDepart,
    ])
  expect(visitsOn(plan)[2]).toEqual([clock('8:27'), clock('8:45')])
  expect(visitsOn(anew)).toEqual(visitsOn(plan))
})

test.each([
  { when: 'he is due there on that day, too', next: 10, isThere: false },
  { when: 'he is due elsewhere on that day', next: 30, isThere: true },
  { when: 'he only has his lunch 160 m away', next: 30, mile: 10.1, isThere: false },
  { when: 'that is another day later', next: 30, days: 2, isThere: false },
])(
  'of a load that comes in the morning after, when $when: $isThere',
  ({ next, mile = 10, days = 1, isThere }) => {
    const [day, came] = [clock(`${24 * days}:00`), `${24 * days + 6}:00`]
    const late = mill()
    const halt = { ...haltAt(mile, came, `${24 * days + 6}:40`, day), place: 700 }
    const other = stop('Other', next, { routeDay: day, ScheduleDate: day })
    const [, told] = timesFrom([...dayOf([late]), other], [halt], clock('55:00'), RULES)
    expect(told.ItemArrive).toBe(isThere ? clock(came) : 0)
  },
)

test("who first brings yesterday's load next door comes to today's customer only then", () => {
  const late = stop('Farm', 10.05, { routeDay: YESTERDAY, ScheduleDate: clock('-15:00') })
  const halts = [haltAt(10.05, '7:36', '7:51'), haltAt(10, '7:51', '8:01')]
  const visits = halts.map((halt) => ({ ...halt, place: late.JobID }))
  expect(timesFrom([late, ...dayOf([mill()])], visits, clock('9:00'), RULES)[2].ItemArrive).toBe(
    clock('7:51'),
  )
})

test.each([
  { due: '9:30', isThere: true },
  { due: '16:00', isThere: false },
  { due: '16:00', isSigningOut: true, isThere: true },
])(
  'of a stop due at $due that the office enters after his halt there at 8:00, signing out $isSigningOut: $isThere',
  ({ due, isSigningOut, isThere }) => {
    const plan = dayOf([stop('Mill', 10, { ScheduleDate: clock(due) })])
    const [, told] = timesFrom(plan, [haltAt(10, '8:00', '8:20')], clock('9:00'), { ...RULES, isSigningOut })
    expect(told.ItemArrive > 0).toBe(isThere)
  },
)

test('of a stop that the office enters after his visit, the visit counts, and not his lunch there', () => {
  const mill = stop('Mill', 10, { ScheduleDate: clock('9:30') })
  const lunch = { ...haltAt(10, '11:30', '11:40'), place: mill.JobID }
  const [, told] = timesFrom(dayOf([mill]), [haltAt(10, '8:00', '8:10'), lunch], clock('12:00'), RULES)
  expect(told.ItemArrive).toBe(clock('8:00'))
})

test.each([
  { where: 'at the door of', mile: 10, isThere: true },
  { where: '160 m from', mile: 10.1, isThere: false },
  { where: 'at the door of', mile: 10, place: 'elsewhere', isThere: false } as const,
])(
  'who stands $where a customer of tomorrow, of whom his phone knew as $place, has been there: $isThere',
  ({ mile, place = 700, isThere }) => {
    const due = { JobID: 700, routeDay: clock('24:00'), ScheduleDate: clock('32:00') }
    const halt = { ...haltAt(mile, '12:00', '12:30'), place }
    const [told] = timesFrom([stop('Mill', 10, due)], [halt], clock('13:00'), RULES)
    expect(told.ItemArrive > 0).toBe(isThere)
  },
)

test('on a street with a door every 60 metres, each has its visit, also while he is there', () => {
  const names = ['One', 'Two', 'Three', 'Four']
  const street = names.map((name, index) => stop(name, 10 + index * 0.04, { ScheduleDate: clock('8:00') }))
  const halts = ['8:00 at 10', '8:05 at 10.04', '8:10 at 10.08']
  const told = timesOf(
    drive(dayOf(street), ['7:00 at 0', '7:10 at 1, 20 m/s', '7:11 at 2, 20 m/s', ...halts].map(seen)),
  )
  expect(told.slice(1, -1)).toEqual(['One 7:10 8:00-8:05', 'Two 8:05 8:05-8:10', 'Three 8:10 8:10', 'Four'])
})

test("who comes there after midnight from yesterday's work has been there since he is on duty again", () => {
  const visits: Visits = [
    haltAt(10, '0:22', '7:08', YESTERDAY),
    { ...haltAt(10, '6:56', '7:08'), place: 'start' },
  ]
  expect(timesFrom(dayOf([mill()]), visits, clock('9:00'), RULES)[1].ItemArrive).toBe(clock('6:56'))
})

test("who left yesterday's customer after midnight, and works on, is still to come to today's there", () => {
  const visits: Visits = [{ ...haltAt(10, '-1:25', '0:28', YESTERDAY), place: 700 }]
  const plan = [...before, ...dayOf([mill()])]
  expect(timesFrom(plan, visits, clock('7:30'), RULES)[before.length + 1].ItemArrive).toBe(0)
})

test.each([
  { next: 10, left: '31:00' },
  { next: 10, moves: true, left: '31:00' },
  { next: 10.055, left: '31:00' },
  { next: 30, left: '31:40' },
])(
  'who sleeps at mile 10, moves to another dock there: $moves, and is due at mile $next on the next day, has left the evening at $left',
  ({ next, moves, left }) => {
    const routeDay = clock('24:00')
    const visits: Visits = [
      { ...haltAt(10, '16:00', moves ? '31:04' : '31:40'), place: 700 },
      ...(moves ? [{ ...haltAt(10.02, '31:04', '31:40', routeDay), place: 700 }] : []),
      { ...haltAt(10, '31:00', '31:40', routeDay), place: 'start' },
    ]
    const plan = [...dayOf([mill()]), stop('Other', next, { routeDay, ScheduleDate: clock('31:00') })]
    expect(timesFrom(plan, visits, clock('40:00'), RULES)[1].ItemDepart).toBe(clock(left))
  },
)
