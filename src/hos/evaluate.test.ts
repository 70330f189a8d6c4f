import { expect, test } from 'vitest'
import { buildOf } from '../core/build.ts'
import { dayDelta, instantOf } from '../core/clock.ts'
import { HOUR } from '../core/units.ts'
import { byStart, planTo } from '../elog/dayRows.ts'
import { toldTrack } from './sampleLog.ts'
import { judged, judgedRows, left, MONDAY, rowsOf, type Story, TUESDAY, violations } from './story.ts'

type Case = Story & { driver: string; finds?: string[]; left?: string }

/** 12 hours of work a day, from midnight on. */
const days = (count: number) => 'on 2, drive 5, off 1, drive 5, off 11, '.repeat(count)
const SIXTY = { cycle: { us: 1, canadian: 3 } }
const TEXAS = { cycle: { us: 7, canadian: 3 } }

const US: Case[] = [
  {
    driver: 'has worked for 4 hours since a full rest',
    log: 'off 30, drive 3, on 1',
    left: '8:00 10:00 66:00',
  },
  { driver: 'drives exactly 11 hours', log: 'off 30, drive 7, off 0:30, drive 4', left: '0:00 2:30 59:00' },
  {
    driver: 'drives half an hour more than 11',
    log: 'off 30, drive 7, off 0:30, drive 4:30',
    finds: ['11 Hour Driving Violation at 5:30 PM - US'],
  },
  {
    driver: 'drives on over midnight, beyond the limit',
    log: 'off 36, drive 7, off 0:30, drive 6:30',
    finds: ['11 Hour Driving Violation at 00:00 AM - US'],
  },
  {
    driver: 'rests for 10 hours after too much driving',
    log: 'off 24, drive 6, off 1, drive 6, off 10',
    finds: ['11 Hour Driving Violation at 12:00 PM - US'],
    left: '11:00 14:00 58:00',
  },
  {
    driver: 'drives after the 14th hour',
    log: 'off 30, on 3, drive 4, off 3, drive 4:30',
    finds: ['14 Hour Shift Violation at 8:00 PM - US'],
    left: '0:00 0:00 58:30',
  },
  {
    driver: 'pauses for 29 minutes in more than 8 hours of driving',
    log: 'off 30, drive 4, off 0:29, drive 4:15',
    finds: ['30 Minute Break Violation at 2:29 PM - US'],
  },
  { driver: 'unloads for 30 minutes, which is a break', log: 'off 30, drive 4, on 0:30, drive 4:15' },
  {
    driver: 'unloads for 30 minutes before the rules of 2020',
    log: 'off 30, drive 4, on 0:30, drive 4:15',
    rules: { newRulesFrom: Number.MAX_SAFE_INTEGER },
    finds: ['30 Minute Break Violation at 2:00 PM - US'],
  },
  {
    driver: 'has worked 60 hours in 7 days',
    log: `off 24, ${days(5)}drive 1`,
    rules: SIXTY,
    finds: ['60 Hour Week Violation at 00:00 AM, 61.00 hrs - US'],
  },
  {
    driver: 'restarts the cycle with 34 hours',
    log: `off 24, ${days(5)}off 23, drive 1`,
    rules: SIXTY,
    left: '10:00 13:00 59:00',
  },
  {
    driver: 'rests one minute too little for a restart',
    log: `off 24, ${days(5)}off 22:59, drive 1`,
    rules: SIXTY,
    finds: ['60 Hour Week Violation at 10:59 PM, 61.00 hrs - US'],
  },
  {
    driver: 'goes on after the 70th hour in 8 days, on duty, then driving',
    log: `off 24, ${days(5)}on 10:30, drive 1, drive 0:30, off 10`,
    finds: ['70 Hour Week Violation at 10:30 AM, 72.00 hrs - US'],
  },
  {
    driver: 'works by the rules of Texas',
    log: 'off 30, drive 6, on 0:30, drive 6:30, on 2, drive 0:30',
    rules: TEXAS,
    finds: ['15 Hour Shift Violation at 9:00 PM - US', '12 Hour Driving Violation at 6:30 PM - US'],
  },
  {
    driver: 'carries passengers, whose shift stands still while he rests',
    log: 'off 30, drive 4, off 5, drive 5, on 5',
    rules: { passengerCarrying: true },
    left: '1:00 1:00 56:00',
  },
]

/** The second rest makes the split whole: until then, its day shows what would be wrong without it. */
const SPLITS: Case[] = [
  {
    driver: 'has taken 3 of 10 hours, and drives after the 14th',
    log: 'off 30, on 2, drive 5, off 3, drive 5:30',
    finds: ['14 Hour Shift Violation at 8:00 PM - US'],
  },
  {
    driver: 'has added 7 hours in the sleeper berth',
    log: 'off 30, on 2, drive 5, off 3, drive 5:30, sleep 7',
    left: '5:30 8:30 57:30',
  },
  {
    driver: 'did so yesterday',
    log: 'off 30, on 2, drive 5, off 3, drive 5:30, sleep 7',
    ago: 1,
  },
  {
    driver: 'splits 8 and 2',
    log: 'off 30, drive 6, sleep 8, drive 5, off 2, drive 5',
    left: '1:00 4:00 54:00',
  },
  {
    driver: 'splits 7 and 3, and drives until the 14 hours without the rest are over',
    log: 'off 20, drive 3, on 1, sleep 7, drive 5, off 3, on 6, drive 1:30',
    left: '1:30 1:30 53:30',
  },
  {
    driver: 'splits 7 and 3, and drives longer',
    log: 'off 20, drive 3, on 1, sleep 7, drive 5, off 3, on 9, drive 1:30',
    finds: ['14 Hour Shift Violation at 00:00 AM - US'],
  },
  {
    driver: 'drove too much before and after the first rest',
    log: 'off 24, drive 6, off 3, drive 6, sleep 7',
    finds: ['14 Hour Shift Violation at 2:00 PM - US', '11 Hour Driving Violation at 2:00 PM - US'],
  },
  {
    driver: 'drives too much after a good split',
    log: 'off 24, drive 4, sleep 7, drive 6, off 3, drive 6',
    finds: ['11 Hour Driving Violation at 01:00 AM - US'],
  },
  {
    driver: 'had done nothing wrong before',
    log: 'off 24, drive 4, sleep 7, drive 6, off 3, drive 6',
    ago: 1,
  },
  {
    driver: 'pauses for 2 hours between the parts',
    log: 'off 30, drive 3, off 3, drive 3, off 2, on 3, drive 3, sleep 7',
    ago: 1,
  },
  {
    driver: 'splits 7 and 2, which is too little',
    log: 'off 24, drive 5, off 2, on 6, drive 2, sleep 7',
    finds: ['14 Hour Shift Violation at 2:00 PM - US'],
  },
  {
    driver: 'split 7 and 3 before the rules of 2020',
    log: 'off 24, drive 5, off 3, on 5, drive 2, sleep 7',
    rules: { newRulesFrom: Number.MAX_SAFE_INTEGER },
    finds: ['14 Hour Shift Violation at 2:00 PM - US'],
  },
]

const CYCLE_2 = { cycle: { us: 2, canadian: 6 }, restart: { us: 2, canadian: 4 } }
const NORTH = toldTrack(MONDAY, dayDelta(MONDAY, 8), 'CA').map((point) => ({ ...point, lat: 61 }))

const CANADIAN: Case[] = [
  {
    driver: 'drives for more than 13 hours',
    log: 'off 30, drive 13:30',
    finds: ['13 Hour Driving Violation at 7:00 PM - CA', '13 Hour Driving Day Violation at 7:00 PM - CA'],
    left: '0:00 2:30 56:30',
  },
  {
    driver: 'drives after 14 hours on duty',
    log: 'off 30, on 5, drive 9, on 0:30, drive 0:30',
    finds: ['14 Hour On Duty Violation at 8:30 PM - CA', '14 Hour On Duty Day Violation at 8:30 PM - CA'],
    left: '0:00 1:00 55:00',
  },
  {
    driver: 'drives after the 16th hour',
    log: 'off 30, on 4, off 5, drive 7:30',
    finds: ['16 Hour Shift Violation at 10:00 PM - CA'],
  },
  {
    driver: 'drove after the 16th hour, and slept then',
    log: 'off 30, on 4, off 5, drive 7:30, sleep 8',
    ago: 1,
    finds: ['16 Hour Shift Violation at 10:00 PM - CA'],
  },
  {
    driver: 'splits 5 and 5 in the sleeper berth',
    log: 'off 24, drive 4, on 1, sleep 5, drive 6, sleep 5, drive 6',
    left: '1:00 4:00 53:00',
  },
  {
    driver: 'rested for 9 hours of a day',
    log: 'off 24, off 1, drive 5, off 8, drive 5, on 5, off 10',
    ago: 1,
    finds: ['Less than 10 Hours Off Duty Day Violation at 00:00 AM - CA'],
  },
  {
    driver: 'rests for 9 hours of a day that is not over',
    log: 'off 24, off 1, drive 5, off 8, drive 5, on 4',
  },
  {
    driver: 'defers 2 hours to the next day',
    log: 'off 24, drive 8, off 8, drive 7, on 1, off 12, drive 2, off 10',
    marks: [{ status: 302, weekDay: 1 }],
    ago: 1,
  },
  {
    driver: 'defers 2 hours, without 8 in one piece',
    log: 'off 24, drive 5, off 4, drive 5, off 4, on 6, off 12',
    marks: [{ status: 302, weekDay: 1 }],
    ago: 1,
    finds: ['Deferred Off-Duty time is not included in the mandatory 8 hours for Day 1 at 6:00 PM - CA'],
  },
  {
    driver: 'makes up for only 1 of 2 deferred hours',
    log: 'off 24, drive 8, off 8, drive 7, on 1, off 11, drive 13, off 10',
    marks: [{ status: 312, weekDay: 2 }],
    ago: 1,
    finds: ['2 hr deferred from yesterday, less than 12 Hours Off Duty Day Violation at 00:00 AM - CA'],
  },
  {
    driver: 'has worked 70 hours in 7 days',
    log: `off 24, ${days(5)}off 6, drive 11`,
    finds: ['70 Hour Week Violation at 4:00 PM, 71.00 hrs - CA'],
  },
  {
    driver: 'restarts that cycle with 36 hours',
    log: `off 24, ${days(5)}off 25, drive 11`,
    left: '2:00 5:00 59:00',
  },
  {
    driver: 'has 80 hours north of latitude 60',
    log: `off 24, ${days(6)}off 6, drive 9`,
    track: NORTH,
    finds: ['80 Hour Week Violation North of 60 at 2:00 PM, 81.00 hrs - CA'],
  },
  {
    driver: 'has worked 120 hours in 14 days, without a day off',
    log: `${days(10)}drive 1`,
    rules: CYCLE_2,
    finds: [
      '120 Hour Week Violation at 00:00 AM, 121.00 hrs - CA',
      '14 Day Violation at 00:00 AM, Missing 24 hour break - CA',
    ],
  },
  {
    driver: 'restarts that cycle with 72 hours',
    log: `${days(10)}off 61, drive 1`,
    rules: CYCLE_2,
    left: '12:00 15:00 119:00',
  },
  {
    driver: 'rests for 71 hours only',
    log: `${days(10)}off 60, drive 1`,
    rules: CYCLE_2,
    finds: ['120 Hour Week Violation at 12:00 PM, 121.00 hrs - CA'],
  },
  {
    driver: 'stays within the short-haul radius',
    log: 'off 30, drive 13:30',
    rules: { shortHaul100: true },
  },
]

test.each(CANADIAN)('Canada: a driver $driver', ({ finds = [], left: hours, ...told }) => {
  const story: Story = { ...told, in: 'CA', rules: { isCanadianRuleSet: true, ...told.rules } }
  expect(violations(story)).toEqual(finds)
  if (hours) expect(left(story)).toBe(hours)
})

test.each([...US, ...SPLITS])('US: a driver $driver', ({ finds = [], left: hours, ...story }) => {
  expect(violations(story)).toEqual(finds)
  if (hours) expect(left(story)).toBe(hours)
})
const SPRING = instantOf({ year: 2024, month: 3, day: 9 })
const AUTUMN = instantOf({ year: 2024, month: 11, day: 2 })
const AT_NOON = TUESDAY + 12 * HOUR
const BORDER = [...toldTrack(MONDAY, AT_NOON, 'US'), ...toldTrack(AT_NOON, dayDelta(MONDAY, 2), 'CA')]
const WASTE = { shortHaul100: true, build: buildOf({ waste: 1 }) }

const BOTH: Case[] = [
  {
    driver: 'drives on the day after one of 23 hours',
    log: 'off 24, off 23, off 6, drive 4, off 1, drive 7:30',
    from: SPRING,
    finds: ['11 Hour Driving Violation at 6:00 PM - US'],
    left: '0:00 1:30 58:30',
  },
  {
    driver: 'drives on the day after one of 25 hours',
    log: 'off 24, off 25, off 6, drive 4, off 1, drive 7:30',
    from: AUTUMN,
    finds: ['11 Hour Driving Violation at 6:00 PM - US'],
  },
  {
    driver: 'has a hole in the log of yesterday',
    log: 'off 20, gap 0:01, off 9:59, drive 13',
  },
  {
    driver: 'crosses the border',
    log: 'off 30, drive 6, off 1, drive 7:30',
    track: BORDER,
    finds: [
      '14 Hour Shift Violation at 8:00 PM - US',
      '11 Hour Driving Violation at 6:00 PM - US',
      '13 Hour Driving Violation at 8:00 PM - CA',
      '13 Hour Driving Day Violation at 8:00 PM - CA',
    ],
  },
  {
    driver: 'works a 16-hour short-haul day',
    log: 'off 30, on 5, drive 5, on 5, drive 1:30',
    rules: { shortHaul16: true },
    finds: ['16 Hour Shift Violation at 10:00 PM - US'],
  },
  {
    driver: 'stays within the short-haul radius, without a break',
    log: 'off 30, drive 9, on 2, drive 1:30',
    rules: WASTE,
    finds: ['12 Hour Shift Violation at 6:00 PM - US'],
  },
  {
    driver: 'claims the agriculture radius for good',
    log: 'off 30, drive 15',
    rules: { agriculture150: true },
    left: '11:00 14:00 70:00',
  },
]

test.each(BOTH)('a driver $driver', ({ finds = [], left: hours, ...story }) => {
  expect(violations(story)).toEqual(finds)
  if (hours) expect(left(story)).toBe(hours)
})

void [buildOf, dayDelta, instantOf, HOUR, planTo, toldTrack, judged, MONDAY, rowsOf, TUESDAY]

test.each([
  { after: 'driving 5 hours', log: 'off 24, drive 3, sleep 7:30, drive 5', waits: [7.5, 3] },
  { after: 'driving 9 hours, too much', log: 'off 24, drive 3, sleep 7:30, drive 9', waits: [0, 0] },
  { after: 'working until it is too late', log: 'off 24, drive 3, sleep 7:30, on 14:30', waits: [0, 0] },
  { after: 'the counterpart', log: 'off 24, drive 3, sleep 7:30, drive 5, off 3', waits: [0, 0] },
])('a long sleep waits for its counterpart, after $after', ({ log, waits }) => {
  const { waitingOnSplit, splitDrivingHoursRemaining } = judged({ log }).today!
  expect([waitingOnSplit / HOUR, splitDrivingHoursRemaining / HOUR]).toEqual(waits)
})

test('a day that is judged again stays as it is', () => {
  for (const { driver, ...story } of [...US, ...SPLITS, ...CANADIAN, ...BOTH]) {
    const rows = judged(story).rows.map((row, index) => ({ ...row, rowid: 5000 + index }))
    const others = rowsOf(story).filter(({ logdate }) => logdate !== rows[0].logdate)
    const again = judgedRows([...others, ...rows].sort(byStart), story).rows
    expect(planTo(rows, again), driver).toEqual({ inserts: [], updates: [], deletes: [] })
  }
})
