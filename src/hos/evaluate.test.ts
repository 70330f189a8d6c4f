/*
 * Checks how a log day is judged, using stories told as text: durations follow one another from a
 * midnight, Monday's unless `from` names another. `judged` evaluates a story as it is told, while
 * `judgedRows` takes rows that a test has altered first. The tables cover violations, the country
 * whose rules hold and the breaks owed; the tests after them cover holes, cycles and exemptions.
 * With `off 30` the driver starts at 6:00 on Tuesday, from which the expected clock times follow.
 */
import { expect, test } from 'vitest'
import { buildOf } from '../core/build.ts'
import { CANADIAN_RULES, US_RULES } from '../core/cycles.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { dayDelta, instantOf } from '../core/time/clock.ts'
import { byStart } from '../elog/rows/dayRows.ts'
import type { GpsPoint } from '../records/route/gpsList.ts'
import { AG_SOURCE, type RouteItem } from '../records/route/jobList.ts'
import { evaluate } from './evaluate.ts'
import { bordersOf } from './rules/countries.ts'
import { toldTrack, USUAL_RULES } from './testing/sampleLog.ts'
import { type Case, expectCase, judged, judgedRows, MONDAY, rowsOf, TUESDAY } from './testing/story.ts'

/**
 * The clocks go forward on March 10, so the second day of this story has 23 hours. After it come 6
 * hours off, 4 of driving and 1 off; the 11th hour of driving then ends at 18:00. A day taken as
 * 24 hours would shift that.
 */
const SPRING = instantOf({ year: 2024, month: 3, day: 9 })
const AUTUMN = instantOf({ year: 2024, month: 11, day: 2 })
const AT_NOON = TUESDAY + 12 * HOUR
/**
 * Lies 24 + 18 = 42 hours after Monday's midnight, hence index 42 for the stray point that
 * replaces one of an hourly track.
 */
const AT_SIX = TUESDAY + 18 * HOUR
const BORDER = [...toldTrack(MONDAY, AT_NOON, 'US'), ...toldTrack(AT_NOON, dayDelta(MONDAY, 2), 'CA')]
/**
 * A driver who starts at midnight has driven 12 hours when he enters the US at noon. Both US
 * limits, 8 hours without a break and 11 of driving, are passed by then, so both violations start
 * at 12:00 and not at 8:00 or 11:00.
 */
const BORDER_HOME = [...toldTrack(MONDAY, AT_NOON, 'CA'), ...toldTrack(AT_NOON, dayDelta(MONDAY, 2), 'US')]
/**
 * Zero coordinates count as no place. Without a track the country then comes from the rule set of
 * the driver.
 */
const NOWHERE = { lat: '0', lon: '0' }
const CANADA = { isCanadianRuleSet: true }
const DETROIT = { lat: 42.33, lon: -83.05 }
/**
 * So close to `DETROIT` that the track alone doesn't settle the country: with the same points,
 * rows placed here give Canada and rows placed in Detroit give the US.
 */
const WINDSOR = { lat: 42.306, lon: -83.07 }
/** From five minutes before one o'clock on. */
const IN_WINDSOR = [
  ...toldTrack(MONDAY, AT_NOON + 55 * MINUTE, 'US', 5),
  ...toldTrack(AT_NOON + 55 * MINUTE, AT_NOON + 80 * MINUTE, 'CA', 5).map((point) => ({
    ...point,
    ...WINDSOR,
  })),
]
const told = ({ lat, lon }: typeof WINDSOR) => ({ lat: String(lat), lon: String(lon) })
/**
 * The cast lets the item go without the other fields of a route. `routeDay` matters: the same item
 * dated Monday no longer spares the driver Tuesday's break.
 */
const SOURCE = { JobLocationBased: AG_SOURCE, BRK: '1', routeDay: TUESDAY } as RouteItem
const WASTE = { shortHaul100: true, build: buildOf({ waste: 1 }) }

/**
 * The times in `left` are what remains of 11 hours of driving, a 14-hour shift and a 70-hour
 * cycle. Driving 8:30 from 6:00 leaves 2:30, 5:30 and 61:30. A hole of two minutes is bridged:
 * 4:00, 0:02 and 5:58 make a full rest of 10 hours, so only the last 4 hours of driving count and
 * 7:00 remain. A hole of four hours is not, so the shift runs on from midnight and is over when
 * driving resumes at 16:00.
 */
const CASES: Case[] = [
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
    log: 'off 20, gap 0:10, off 9:50, drive 13',
  },
  {
    driver: "lacks four hours in today's log, which are no rest",
    log: 'off 24, drive 6, off 5, gap 4, off 1, drive 6',
    finds: ['14 Hour Shift Violation at 4:00 PM - US', '11 Hour Driving Violation at 9:00 PM - US'],
    left: '0:00 0:00 58:00',
  },
  {
    driver: "lacks two minutes in today's log",
    log: 'off 24, drive 3, off 4, gap 0:02, off 5:58, drive 4',
    left: '7:00 10:00 63:00',
  },
  {
    driver: 'drives on the first day of his log',
    log: 'off 6, drive 8:30',
    finds: ['30 Minute Break Violation at 2:00 PM - US'],
    left: '2:30 5:30 61:30',
  },
  {
    driver: 'crosses the border',
    log: 'off 30, drive 6, off 1, drive 7:30',
    track: BORDER,
    finds: ['13 Hour Driving Violation at 8:00 PM - CA', '13 Hour Driving Day Violation at 8:00 PM - CA'],
  },
  {
    driver: 'crosses the border, and drives on by the rules behind it',
    log: 'off 30, drive 6, off 1, drive 6:30',
    track: BORDER,
    rules: { isCanadianRuleSet: true },
  },
  {
    driver: 'crosses the border with more hours than the rules behind it allow',
    log: 'off 24, drive 13',
    track: BORDER_HOME,
    finds: ['30 Minute Break Violation at 12:00 PM - US', '11 Hour Driving Violation at 12:00 PM - US'],
  },
  {
    driver: 'has no track, and drives by the rules of Canada',
    log: 'off 30, drive 12:30',
    track: [],
    place: NOWHERE,
    rules: { isCanadianRuleSet: true },
  },
  {
    driver: 'names the country behind the border, where no position tells it',
    log: 'off 30, drive 6, off 1, drive 6:30',
    track: toldTrack(MONDAY, AT_NOON, 'US'),
    rules: { isCanadianRuleSet: true, ruleCountrySince: AT_NOON },
  },
  {
    driver: 'goes along the border, where one position lies on the other side',
    log: 'off 30, drive 12:30',
    track: toldTrack(MONDAY, TUESDAY + 19 * HOUR, 'CA').with(42, {
      ...toldTrack(AT_SIX, AT_SIX + 1, 'US')[0],
      ...DETROIT,
    }),
    rules: { isCanadianRuleSet: true },
  },
  {
    driver: 'works a 16-hour short-haul day',
    log: 'off 30, on 5, drive 5, on 5, drive 1:30',
    rules: { shortHaul16: true },
    finds: ['16 Hour Shift Violation at 10:00 PM - US'],
  },
  {
    driver: 'stays within the short-haul radius, without a break',
    log: 'off 30, drive 9, on 4, drive 1:30',
    rules: WASTE,
    finds: ['14 Hour Shift Violation at 8:00 PM - US'],
  },
  {
    driver: 'claims the agriculture radius for good',
    log: 'off 30, drive 15',
    rules: { agriculture150: true },
    left: '11:00 14:00 70:00',
  },
  {
    driver: 'claims a 16-hour day, where each day is claimed',
    log: 'off 30, on 5, drive 5, on 5, drive 0:30',
    rules: { ...WASTE, shortHaul100: false, shortHaul16: true },
    claims: { long16: 'S' },
  },
  {
    driver: 'left the short-haul radius',
    log: 'off 30, drive 9, on 2, drive 1:30',
    rules: WASTE,
    marks: [{ status: 40, weekDay: 1 }],
    finds: ['30 Minute Break Violation at 2:00 PM - US'],
  },
  {
    driver: 'rested on duty',
    log: 'off 30, drive 8:30',
    rules: { build: buildOf({ construction: 1 }) },
    claims: { fhExempt: 'B' },
  },
]

// Where the driver crosses into Canada, 6 hours before the border and 7 after it make 13 at 20:00,
// so hours driven under the other country's rules still count. Status 40 among the `marks` is the
// one for a left radius: it brings the break back, due at 6:00 + 8 hours = 14:00.
test.each(CASES)('a driver $driver', expectCase)

// Each story changes one circumstance of the same morning. Canadian rules ask for no 30-minute
// break, and neither do the exemptions here, so `owes` is true only under plain US rules.
test.each([
  {
    truck: 'has crossed a border without a stop',
    story: { track: BORDER },
    holds: CANADIAN_RULES,
    owes: false,
  },
  { truck: 'is back in the US', story: { track: BORDER_HOME, rules: CANADA }, holds: US_RULES, owes: true },
  {
    truck: 'was in Canada yesterday, and has been seen once today, far behind the border',
    story: {
      track: [...toldTrack(MONDAY, TUESDAY, 'CA'), ...toldTrack(AT_NOON, AT_NOON + 1, 'US')],
      rules: CANADA,
      place: NOWHERE,
    },
    holds: US_RULES,
    owes: true,
  },
  { truck: 'has no track', story: { track: [] }, holds: US_RULES, owes: true },
  {
    truck: 'has no track, in Canada',
    story: { track: [], rules: CANADA, place: NOWHERE },
    holds: CANADIAN_RULES,
    owes: false,
  },
  {
    truck: 'has no track, and its log lies in Manitoba',
    story: { track: [], place: { lat: '50', lon: '-97' } },
    holds: CANADIAN_RULES,
    owes: false,
  },
  {
    truck: 'has stood in Canada for two days, unseen',
    story: {
      log: 'off 24, drive 6, off 50',
      track: toldTrack(MONDAY, TUESDAY + 6 * HOUR, 'CA'),
      place: NOWHERE,
    },
    holds: CANADIAN_RULES,
    owes: false,
  },
  {
    truck: 'stands right behind the border, where its driver rests',
    story: { log: 'off 30, drive 7, off 0:20', track: IN_WINDSOR, place: told(WINDSOR) },
    holds: CANADIAN_RULES,
    owes: false,
  },
  {
    truck: 'stands before the border, and its driver lives behind it',
    story: { log: 'off 30, drive 7, off 0:20', track: IN_WINDSOR, place: told(DETROIT) },
    holds: US_RULES,
    owes: true,
  },
  {
    truck: 'carries passengers',
    story: { rules: { passengerCarrying: true } },
    holds: US_RULES,
    owes: false,
  },
  { truck: 'goes by an exemption', story: { rules: { scra: true } }, holds: US_RULES, owes: false },
  {
    truck: 'hauls what needs no break',
    story: { rules: { build: buildOf({ agriculture: 1 }), route: [SOURCE] } },
    holds: US_RULES,
    owes: false,
  },
  {
    truck: 'hauled it yesterday',
    story: { rules: { build: buildOf({ agriculture: 1 }), route: [{ ...SOURCE, routeDay: MONDAY }] } },
    holds: US_RULES,
    owes: true,
  },
  { truck: 'stays within the short-haul radius', story: { rules: WASTE }, holds: US_RULES, owes: false },
  { truck: 'is a farm truck', story: { rules: { agriculture150: true } }, holds: US_RULES, owes: false },
])('whose rules hold, and whether they ask for a break, when the truck $truck', ({ story, holds, owes }) => {
  // The story is spread last, so that its own `log` replaces the usual one.
  const { today, owesBreak } = judged({ log: 'off 30, drive 7', ...story })
  // Seven hours driven leave one of the eight that are allowed before a break. Where none is owed,
  // the time until it must be undefined, not zero.
  expect([today!.ruleCountry, owesBreak, today!.untilBreak]).toEqual([holds, owes, owes ? HOUR : undefined])
})

// A place in the rows outweighs the rule set of the driver: rows in Iowa are judged by US rules
// although he has chosen Canada's.
test.each([
  { rows: 'lie in Manitoba', place: { lat: '50', lon: '-97' }, rules: {}, finds: ['13 Hour Driving'] },
  { rows: 'name no place', place: { lat: '0', lon: '0' }, rules: CANADA, finds: ['13 Hour Driving'] },
  { rows: 'lie in Iowa', place: {}, rules: CANADA, finds: ['30 Minute Break', '11 Hour Driving'] },
])('a day that is older than the track, and whose rows $rows', ({ place, rules, finds }) => {
  const story = { log: 'off 30, drive 13:30, off 10:30, off 6', ago: 1, rules }
  // Begins on Wednesday, a day after the one that is judged, and lies in the US. It must not
  // decide Tuesday's country.
  const track = toldTrack(dayDelta(TUESDAY, 1), dayDelta(TUESDAY, 1) + 6 * HOUR, 'US')
  const rowsThere = rowsOf(story).map((row) => ({ ...row, ...place }))
  const found = judgedRows(rowsThere, { ...story, track }).violations.map(({ desc }) => desc)
  // Canada limits driving per shift and per day, and 13 hours break both at once. Dropping the
  // texts with " Day " leaves one finding for each limit.
  expect(found.filter((text) => !text.includes(' Day '))).toEqual(
    finds.map((rule) => expect.stringMatching(`^${rule} Violation`)),
  )
})

// The third way never leaves the US. Its only change of rules is the country that the driver named
// at 12:01, and that must survive the thinning as well.
test.each([
  { way: BORDER, rules: { ruleCountrySince: 0 } },
  { way: BORDER_HOME, rules: { ...CANADA, ruleCountrySince: 0 } },
  {
    way: toldTrack(MONDAY, dayDelta(MONDAY, 2), 'US'),
    rules: { ...CANADA, ruleCountrySince: AT_NOON + MINUTE },
  },
])('the borders of a way tell as much as all of it', ({ way, rules }) => {
  const today = way.filter(({ ts }) => TUESDAY <= ts && ts < TUESDAY + 15 * HOUR)
  const told = (track: GpsPoint[]) => judged({ log: 'off 24, drive 15', rules, track }).today
  const borders = bordersOf(today, rules) as GpsPoint[]
  expect(told(borders)).toEqual(told(today))
  // Without this check the comparison above would also pass if nothing had been left out.
  expect(borders).toHaveLength(4)
})

// Driving starts at 15:50 on Tuesday, so the break is missed at 23:50. Half an hour would reach
// 0:20, but the finding must stay within its day.
test('a missed break is a violation for half an hour, and until midnight at most', () => {
  const [{ startViolation, endViolation }] = judged({ log: 'off 39:50, drive 8:30', ago: 1 }).violations
  expect([startViolation, endViolation]).toEqual([TUESDAY + 23 * HOUR + 50 * MINUTE, dayDelta(TUESDAY, 1)])
})

// The rest runs from 22:00 on Monday to 1:00. Rows are cut at midnight, so taking the start of
// today's row would be two hours late.
test('a break over midnight began when it began', () => {
  expect(judged({ log: 'off 20, drive 2, off 3' }).today!.us!.startBreak).toBe(MONDAY + 22 * HOUR)
})

// A hole of one minute is enough for its day to be named, and so is a day without any duty. 0
// means that nothing is missing.
test.each([
  { log: 'drive 1, off 23, off 24, drive 1', missing: 0 },
  { log: 'drive 1, off 23, gap 24, drive 1', missing: TUESDAY },
  { log: 'drive 1, gap 0:01, off 22:59, on 24, drive 1', missing: MONDAY },
])('the first day of the cycle that lacks a duty: $log', ({ log, missing }) => {
  expect(judged({ log }).today!.missingDutyDate).toBe(missing)
})

test.each([
  { minutes: 1, isJudged: true },
  { minutes: -1, isJudged: true },
  { minutes: 10, isJudged: true },
  { minutes: -10, isJudged: false },
])("who lacks hours because of yesterday's log is told so: a duty $minutes minutes too long", (told) => {
  const story = { log: 'off 5:30, on 0:30, drive 1:20, off 16:40, drive 12' }
  const rows = rowsOf(story)
  // Row 1 is the half hour on duty that ends at 6:00, when driving starts. A longer one overlaps
  // the next row, which does no harm; ten minutes less leave a hole from 5:50 to 6:00, too long to
  // be bridged.
  rows[1].endtime += told.minutes * MINUTE
  const { violations, today } = judgedRows(rows, story)
  expect(violations).toHaveLength(told.isJudged ? 2 : 0)
  // Undefined says that the hours are unknown; 0 would say that they are used up.
  expect(today!.us!.driveHoursRemaining).toBe(told.isJudged ? 0 : undefined)
  if (!told.isJudged) expect(today!.missingDutyDate).toBe(MONDAY)
})

test('a hole before the first work of the cycle is named, too', () => {
  expect(judged({ log: 'off 20, gap 0:10, off 9:50, drive 1' }).today!.missingDutyDate).toBe(MONDAY)
})

test('a row that a clock has left behind now costs no hours', () => {
  const rows = rowsOf({ log: 'off 24, drive 4, off 11' })
  // The last row ends at 15:00, one minute after `now`. The rest since 4:00 is then 10:59 long,
  // enough for all 11 hours of driving to be back.
  const [now, midnight] = [TUESDAY + 15 * HOUR - MINUTE, dayDelta(TUESDAY, 1)]
  // An empty row of tomorrow. It goes last, as `evaluate` expects rows sorted by start.
  const ahead = { ...rows[0], logdate: midnight, starttime: midnight, endtime: midnight }
  const { today } = evaluate(TUESDAY, [...rows, ahead], toldTrack(MONDAY, now, 'US'), USUAL_RULES, now)!
  expect(today!.us!.driveHoursRemaining).toBe(11 * HOUR)
})

test('the days of a cycle come oldest first, without today', () => {
  const { cycleHoursRemainingPastDays, cycleTotalUsed, cycleLeftToday } = judged({
    log: 'off 24, drive 1, off 23, drive 2, off 22, drive 3',
  }).today!.us!
  // Seven past days and today make the eight of the cycle. Days before the log began count as 0.
  expect(cycleHoursRemainingPastDays?.map(({ totalOnDuty }) => totalOnDuty)).toEqual([0, 0, 0, 0, 0, 1, 2])
  expect(cycleHoursRemainingPastDays?.at(-1)?.logDate).toBe(dayDelta(MONDAY, 2))
  // Adding today's 3 hours to the 1 and 2 before them would give 6 and 64.
  expect([cycleTotalUsed, cycleLeftToday]).toEqual([3, 67])
})

test('near an agriculture source no break or end of a shift is missed, but what was missed before stands', () => {
  const story = { log: 'off 30, on 3, drive 9:30, on 1, drive 2' }
  // `rules.now` is replaced as a whole, so its usual fields are copied in first.
  const near = { ...story, rules: { now: { ...USUAL_RULES.now, agExempt: true } } }
  const texts = ({ violations }: ReturnType<typeof judged>) => violations.map(({ desc }) => desc)
  // The break falls due at 17:00 and the shift ends at 20:00, both forgiven here. The limit on
  // driving stays: 9:30 by 18:30, and 1:30 more from 19:30 on.
  expect(texts(judged(near))).toEqual(['11 Hour Driving Violation at 9:00 PM - US'])

  // Feeds the judged rows back in as stored ones, with ids of their own. Their violations were
  // found without the exemption and must outlast it.
  const rows = judged(story).rows.map((row, index) => ({ ...row, rowid: 100 + index }))
  const yesterday = rowsOf(story).filter(({ logdate }) => logdate === MONDAY)
  // The result holds only the rows of the judged day, so Monday's are put back, in the order that
  // the evaluation needs.
  expect(texts(judgedRows([...yesterday, ...rows].sort(byStart), near))).toEqual(texts(judged(story)))
})

test('a farm driver keeps his exemption while his phone is at the lake: his truck stands by the field', () => {
  const [from, until] = [TUESDAY + 10 * HOUR, TUESDAY + 15 * HOUR]
  const track = toldTrack(MONDAY, TUESDAY + 16 * HOUR, 'US')
  const [{ lat: JobLat, lon: JobLon }] = track
  // Four degrees of latitude are over 400 km. The points at exactly 10:00 and 15:00 stay at the
  // field, so the truck is there when work resumes.
  const atLake = track.map((point) =>
    from < point.ts && point.ts < until ? { ...point, lat: JobLat + 4 } : point,
  )
  const rules = { build: buildOf({ agriculture: 1 }), route: [{ ...SOURCE, WorkName: '1', JobLat, JobLon }] }
  const hauls = (log: string) => judged({ log, rules, track: atLake }).exempt.length
  // Off duty from 9:00 to 15:00, the trip is not the truck's and the exempt stretch stays whole.
  // On duty all day, the same points count as driven by the truck and cut it in two.
  expect([hauls('off 30, on 3, off 6, on 1'), hauls('off 30, on 10')]).toEqual([1, 2])
})
