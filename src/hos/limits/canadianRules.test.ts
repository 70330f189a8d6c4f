/*
 * Tells drivers' logs as short stories and checks what the Canadian limits make of them: the
 * violations, the hours left, or both. A story runs from Monday midnight unless it names another
 * start, and `inCanada` puts it under the Canadian rule set before the imported helpers judge it.
 * The table holds the plain cases, and the tests behind it read single results or judge a day
 * again from its own output. Expected texts carry the rule's name, the clock time and the country,
 * so a change of wording or rounding in the limits shows up here.
 */
import { expect, test } from 'vitest'
import { buildOf } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, instantOf } from '../../core/time/clock.ts'
import { byStart } from '../../elog/rows/dayRows.ts'
import { toldTrack, USUAL_RULES } from '../testing/sampleLog.ts'
import { type Case, expectCase, judged, judgedRows, MONDAY, rowsOf, violations } from '../testing/story.ts'

/** 12 hours of work a day, from midnight on. */
const days = (count: number) => 'on 2, drive 5, off 1, drive 5, off 11, '.repeat(count)

/**
 * Cases with these settings expect a limit of 120 hours and a restart after 72 hours off, where
 * the usual ones expect 70 and 36. The cycle covers 14 days: four days with 1 hour of work, ten
 * with 12 and a last drive of 1 hour make 125 hours, but the first day has dropped out by then, so
 * 124.00 is expected.
 */
const CYCLE_2 = { cycle: { us: 2, canadian: 6 }, restart: { us: 2, canadian: 4 } }
/** Up to the minute before now: the truck is still driving. */
const NORTH = toldTrack(MONDAY, dayDelta(MONDAY, 7) + 15 * HOUR, 'CA').map((point) => ({ ...point, lat: 61 }))

/**
 * `owedRest` looks the day up in `teamDays` by its exact midnight, so these must be starts of
 * days. Three are enough, as the longest story with a co-driver ends 55 hours after Monday
 * midnight, on the third day. Beside a co-driver two sleeps of 4 hours fulfil the day; the same
 * log told alone lacks 2 of its 10 hours.
 */
const TEAM = { teamDays: [0, 1, 2].map((day) => dayDelta(MONDAY, day)) }

/**
 * `left` gives the hours of driving, of the shift and of the cycle that remain when the log ends.
 * After `off 30, drive 13:30` the shift has 16 - 13:30 = 2:30 left and the cycle 70 - 13:30 =
 * 56:30. The first figure is the tightest of several limits: after `off 24, on 1, off 0:15` there
 * are 22:45 hours until midnight, the 15 minutes are too short to count as rest, and the 10 hours
 * still owed leave 12:45. With `ago: 1` the day before the log's last one is judged, so its
 * missing rest can be a violation.
 */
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
    driver: 'drives into the 15th hour on duty',
    log: 'off 30, on 12, drive 3',
    finds: ['14 Hour On Duty Violation at 8:00 PM - CA', '14 Hour On Duty Day Violation at 6:00 PM - CA'],
  },
  {
    driver: 'did so before midnight, and drives on',
    log: 'off 33, on 12, drive 3:30',
    finds: ['14 Hour On Duty Violation at 00:00 AM - CA'],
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
    driver: 'drives 16 hours around 5 and 3 in the sleeper berth',
    log: 'off 30, drive 4, sleep 5, drive 6, sleep 3, drive 6',
    finds: [
      '16 Hour Shift Violation at 03:00 AM - CA',
      '13 Hour Driving Violation at 03:00 AM - CA',
      '14 Hour On Duty Violation at 04:00 AM - CA',
    ],
  },
  {
    driver: 'has slept for 6 hours between two drives, and may still sleep for 4',
    log: 'off 24, drive 6, sleep 6',
    left: '7:00 10:00 64:00',
  },
  {
    driver: 'drives on with what is left then',
    log: 'off 24, drive 6, sleep 6, drive 7',
    left: '0:00 3:00 57:00',
  },
  {
    driver: 'did so, and slept at home instead',
    log: 'off 24, on 4, drive 2, sleep 6, drive 5, on 1, off 6, off 8',
    ago: 1,
    finds: ['16 Hour Shift Violation at 4:00 PM - CA'],
  },
  {
    driver: 'sleeps 4 and 4 beside a co-driver, and drives later than 16 hours after the first',
    log: 'off 24, drive 4, sleep 4, drive 4, sleep 4, on 4, off 3, drive 3',
    rules: TEAM,
  },
  {
    driver: 'drives 16 hours around 4 and 4 beside a co-driver',
    log: 'off 31, drive 4, sleep 4, drive 6, sleep 4, drive 6',
    rules: TEAM,
  },
  {
    driver: 'does so alone',
    log: 'off 31, drive 4, sleep 4, drive 6, sleep 4, drive 6',
    finds: [
      '16 Hour Shift Violation at 03:00 AM - CA',
      '13 Hour Driving Violation at 04:00 AM - CA',
      '14 Hour On Duty Violation at 05:00 AM - CA',
    ],
  },
  {
    driver: 'takes turns with a co-driver all day',
    log: `off 24, ${'drive 5, on 3, sleep 4, '.repeat(2)}off 1`,
    rules: TEAM,
    ago: 1,
  },
  {
    driver: 'works as much alone',
    log: `off 24, ${'drive 5, on 3, sleep 4, '.repeat(2)}off 1`,
    ago: 1,
    finds: ['Less than 10 Hours Off Duty Day Violation at 00:00 AM - CA'],
  },
  { driver: 'does so around 2 and 8', log: 'off 30, drive 4, sleep 2, drive 6, sleep 8, drive 6' },
  {
    driver: 'splits 5 and 3 north of latitude 60',
    log: 'off 30, drive 4, sleep 5, drive 6, sleep 3, drive 6',
    track: NORTH,
  },
  {
    driver: 'splits 5 and 3 by the rules of Alberta',
    log: 'off 30, drive 4, sleep 5, drive 6, sleep 3, drive 6',
    rules: { cycle: { us: 2, canadian: 8 } },
  },
  {
    driver: 'carries passengers after the 16th hour',
    log: 'off 30, on 4, off 5, drive 7:30',
    rules: { passengerCarrying: true },
    finds: ['16 Hour Shift Violation at 10:00 PM - CA'],
  },
  {
    driver: 'drove too much before and after the first of two rests',
    log: 'off 24, drive 8, sleep 5, drive 6, sleep 5, off 5',
    ago: 1,
    finds: ['13 Hour Driving Violation at 6:00 PM - CA', '13 Hour Driving Day Violation at 6:00 PM - CA'],
  },
  {
    driver: 'rested for 9 hours of a day',
    log: 'off 24, off 1, drive 5, off 8, drive 5, on 5, off 10',
    ago: 1,
    finds: ['Less than 10 Hours Off Duty Day Violation at 00:00 AM - CA'],
  },
  {
    driver: 'rested for 10 hours of a day, the last minutes in a rest over midnight',
    log: 'off 20:45, drive 7:30, on 3:15, off 9:45, on 1, drive 5:30, off 1',
    ago: 1,
  },
  {
    driver: 'did so, and has only just begun that rest',
    log: 'off 20:45, drive 7:30, on 3:15, off 9:45, on 1, drive 5:30, off 0:20',
    ago: 1,
  },
  {
    driver: 'begins his night after 12 hours off duty',
    log: 'off 24, drive 5, on 1, off 12, on 0:30, drive 4',
    left: '9:00 11:30 59:30',
  },
  {
    driver: 'has yet to take the 10 hours off duty that the day wants',
    log: 'off 24, on 1, off 0:15',
    left: '12:45 14:45 69:00',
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
    driver: 'defers 2 hours, and may still rest for 8',
    log: 'off 24, drive 5, off 4, drive 5',
    marks: [{ status: 302, weekDay: 1 }],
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
    log: `${'on 1, off 23, '.repeat(4)}${days(10)}drive 1`,
    rules: CYCLE_2,
    finds: [
      '120 Hour Week Violation at 00:00 AM, 124.00 hrs - CA',
      '14 Day Violation at 00:00 AM, Missing 24 hour break - CA',
    ],
  },
  {
    driver: 'is rested, but has had no day off for two weeks',
    log: `${'on 2, off 22, '.repeat(14)}off 1`,
    left: '0:00 16:00 58:00',
  },
  {
    driver: 'has a day off that is too old at midnight',
    log: `off 24, ${'on 2, off 22, '.repeat(13)}on 2, off 18`,
    left: '4:00 16:00 56:00',
  },
  { driver: 'began his log three days ago', log: `${days(3)}drive 1`, left: '12:00 15:00 33:00' },
  {
    driver: 'had his day off two weeks ago, before the clocks went back',
    log: `off 24, ${'on 1, off 23, '.repeat(13)}on 1, drive 1`,
    from: instantOf({ year: 2024, month: 10, day: 28 }),
  },
  {
    driver: 'drives a farm truck',
    log: 'off 30, drive 14',
    rules: { build: buildOf({ agriculture: 1 }), isFarmTruck: true },
    left: '13:00 16:00 70:00',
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
  {
    driver: 'works 14:30 hours by the rules of Alberta',
    log: 'off 30, on 9, drive 5:30',
    rules: { cycle: { us: 2, canadian: 8 } },
    left: '0:30 0:30 985:30',
  },
]

/**
 * The case's own rules come last, so they are added to the Canadian rule set and may override it.
 * The merge goes one level deep: a case that sets `now` or `cycle` replaces that whole object. The
 * country is set after the case is spread, so a case can't choose another.
 */
const inCanada = (told: Case): Case => ({
  ...told,
  in: 'CA',
  rules: { isCanadianRuleSet: true, ...told.rules },
})

// The title completes a sentence, so `driver` has to start with a verb. Several cases say "did so"
// or "that cycle" and lean on the one before them, so moving or inserting a case can make such a
// title wrong.
test.each(CANADIAN.map(inCanada))('a driver $driver', expectCase)

// One hour has been driven, so 70 - 1 = 69 hours are left south of latitude 60 and 80 - 1 = 79
// north of it.
test.each([
  { latitude: 59.9, hours: 69 },
  { latitude: 60.1, hours: 79 },
])('at latitude $latitude the first cycle has $hours hours left', ({ latitude, hours }) => {
  // `now` is replaced as a whole, so the usual values are spread in and only the latitude differs.
  const rules = { now: { ...USUAL_RULES.now, latitude } }
  const { canadian } = judged(inCanada({ driver: '', log: 'off 30, drive 1', rules })).today!
  expect(canadian!.cycleHoursRemaining).toBe(hours * HOUR)
})

// The first log has had one rest in the berth and still needs a second one for the split. The
// second log has taken both, 5 and 5 hours, so nothing is left to wait for.
test.each([
  { log: 'off 24, drive 6, sleep 6, drive 1', waits: 6 },
  { log: 'off 24, drive 4, sleep 5, drive 6, sleep 5, drive 1', waits: 0 },
])('hours that count on a second rest in the berth say so: $log', ({ log, waits }) => {
  expect(judged(inCanada({ driver: '', log })).today!.waitingOnSplit / HOUR).toBe(waits)
})

/**
 * Exactly 24 hours, so each repeat starts at midnight. The 22 hours off fall short of a day off,
 * and the driving is needed because a day without any can't break this rule.
 */
const NO_DAY_OFF = 'drive 2, off 22, '
/**
 * The driving of `NO_DAY_OFF` starts at midnight, and so does the violation.
 */
const MISSED = '14 Day Violation at 00:00 AM, Missing 24 hour break - CA'

// The judged day is the fifteenth, whose two weeks reach back to the log's first day. The first
// judgement works the violation out from the whole log. The second gets a log that begins too late
// for that, so the violation has to come from what the first one left in the day's rows.
test('two weeks without a day off stay a violation when the day has passed', () => {
  const story = inCanada({ driver: '', log: `${NO_DAY_OFF.repeat(15)}off 2` })
  const { violations, rows } = judged({ ...story, ago: 1 })
  expect(violations.map(({ desc }) => desc)).toEqual([MISSED])

  // The phone has lost the first days meanwhile.
  const kept = rowsOf(story).filter(
    ({ logdate }) => logdate >= dayDelta(MONDAY, 8) && logdate !== rows[0].logdate,
  )
  // The judged rows get ids of their own. They are appended behind the rows of the following day,
  // so the joined list has to be sorted by start again.
  const judgedDay = rows.map((row, index) => ({ ...row, rowid: 5000 + index }))
  const again = judgedRows([...kept, ...judgedDay].sort(byStart), { ...story, ago: 1 })
  expect(again.violations.map(({ desc }) => desc)).toEqual([MISSED])
})

// The gap doesn't spoil the day off: the 22 hours off before it and the first 12 make 34 hours in
// one piece.
test.each([
  'off 24',
  // As the office may send it.
  'off 12, gap 0:01, off 11:59',
])('a day off that was forgotten in the log takes the violation of the next days away: %s', (dayOff) => {
  // As long as the log of the test above, with the eighth day turned into a day off. That day lies
  // within the two weeks before the judged one.
  const log = `${NO_DAY_OFF.repeat(7)}${dayOff}, ${NO_DAY_OFF.repeat(7)}off 2`
  expect(violations(inCanada({ driver: '', log, ago: 1 }))).toEqual([])
})
