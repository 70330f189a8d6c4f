/*
 * Checks how borders crossed on a route become rows in the log and rules in force. The first tests
 * hand small made-up routes and rows straight to `crossingsOf` and `isTold`. The later ones start
 * a simulated day, turn stops of the job list into borders, run `processBorderCrossings` and then
 * read the settings and the log. They don't await that run, so simulated time has to pass before a
 * result can be seen. Where a test looks again, it lets a whole minute go by, as a second look
 * within 30 seconds of the first does nothing.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { setCurrentCountryRules } from '../../hos/rules/switchCountry.ts'
import { BORDER_CROSSED, type Duty, type ElogRow, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { BORDER_CROSSING, jobList, joblist, type RouteItem } from '../../records/route/jobList.ts'
import { crossingsOf, isTold, processBorderCrossings } from './borderCrossings.ts'
import { clock, dayOf, stop } from './testing/road.ts'

/**
 * Without a time in `leaves` the stop has `ItemDepart` 0, a border that he stands at but hasn't
 * left. Every border offers cycle 2 for the way into the US and 3 for the way out, so the cycle in
 * a result shows which direction was taken.
 */
const border = (name: string, arrives: string, leaves = '') => {
  const [ItemArrive, left] = [clock(arrives), leaves ? clock(leaves) : 0]
  const times: Partial<RouteItem> = { ItemStart: ItemArrive, ItemArrive, ItemDepart: left, ItemEnd: left }
  return stop(name, 0, { JobLocationBased: BORDER_CROSSING, USCycle: 2, NonUSCycle: 3, ...times })
}

// No stop says into which country it leads: each border flips the country that held before. From
// the US, Windsor gives Canada with `NonUSCycle` 3 and Sarnia gives the US again with `USCycle` 2.
// The dairy between them must not flip anything.
test.each([
  { from: US_RULES, into: [CANADIAN_RULES, US_RULES], cycles: [3, 2] },
  { from: CANADIAN_RULES, into: [US_RULES, CANADIAN_RULES], cycles: [2, 3] },
] as const)('a day that begins in country $from crosses into $into', ({ from, into, cycles }) => {
  const route = dayOf([
    border('Windsor', '8:00', '8:10'),
    stop('Dairy', 9),
    border('Sarnia', '15:00', '15:05'),
  ])
  const crossings = crossingsOf(route, from)
  expect(crossings.map(({ country }) => country)).toEqual(into)
  expect(crossings.map(({ cycle }) => cycle)).toEqual(cycles)
})

// A border that yields no crossing still flips the country. Windsor leads into Canada but is
// dropped, so Sarnia leads back into the US with cycle 2. If the dropped one didn't flip, Sarnia
// would wrongly give Canada and cycle 3.
test.each([
  { which: 'he has not left yet', first: border('Windsor', '8:00') },
  { which: 'brings no cycle', first: { ...border('Windsor', '8:00', '8:10'), NonUSCycle: undefined } },
])('a border that $which counts for the next one only', ({ first }) => {
  const route = dayOf([first, border('Sarnia', '9:00:40', '9:10:20')])
  // Seconds are cut off, not rounded up: 9:00:40 becomes 9:00 and 9:10:20 becomes 9:10.
  const times = { starttime: clock('9:00'), endtime: clock('9:10') }
  expect(crossingsOf(route, US_RULES)).toEqual([{ country: US_RULES, cycle: 2, ...times }])
})

// Ends that only touch count as overlap: the row that ends at 8:03 matches a crossing that begins
// at 8:03. The rows at 7:30 and 9:30 lie wholly before and after it, and the last row fits in time
// but carries another cycle.
test.each([
  { row: ['8:02', '8:05'], status: 3, isKnown: true },
  { row: ['8:00', '8:03'], status: 3, isKnown: true },
  { row: ['7:30', '7:40'], status: 3, isKnown: false },
  { row: ['9:30', '9:40'], status: 3, isKnown: false },
  { row: ['8:02', '8:05'], status: 2, isKnown: false },
])(
  'a crossing from 8:03 to 8:08 is told by a row of cycle $status at $row: $isKnown',
  ({ row, status, isKnown }) => {
    const [starttime, endtime] = row.map(clock)
    const stored = newRow({ status: BORDER_CROSSED + status, starttime, endtime }) as ElogRow
    const crossing = {
      country: CANADIAN_RULES,
      cycle: 3,
      starttime: clock('8:03'),
      endtime: clock('8:08'),
    } as const
    expect(isTold([stored], crossing)).toBe(isKnown)
  },
)

test('two borders that a certified log can’t tell leave the driver under the rules of where he is', async () => {
  const { driver, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(3 * HOUR)
  const borders = joblist().filter(({ RouteDetailID }) => RouteDetailID > 0)
  // The borders are left at 8:00 and 9:00. From the US the first leads into Canada and the second
  // back, so the latest crossing asks for US rules with cycle 2.
  borders.slice(0, 2).forEach((item, place) => {
    const at = todayMidnight() + (8 + place) * HOUR
    const times = { ItemStart: at, ItemArrive: at, ItemDepart: at, ItemEnd: at }
    Object.assign(item, { JobLocationBased: BORDER_CROSSING, USCycle: 2, NonUSCycle: 3, ...times })
  })
  await lockElog(todayMidnight())
  // The locked day takes no row, so each run finds both crossings untold again. Only the latest
  // one may decide the rules; applying them one by one would switch to Canada and back on each
  // run.
  for (let runs = 0; runs < 3; runs++) {
    void processBorderCrossings()
    await time.passes(MINUTE)
  }
  // The setting alone would look right even after a switch to Canada and back, so the event log
  // must show that no switch took place.
  const changes = await db.read("SELECT 1 FROM eventlog WHERE msg LIKE 'Setting Country Rules%'")
  expect([configNumber('RULE_COUNTRY'), changes]).toEqual([US_RULES, []])
})

const MISSOURI = [37.08, -94.51]
const MANITOBA = [49.9, -97.1]

/**
 * `from` holds the places of the day's duty rows in order, and the last one serves for all further
 * rows. `came` is the arrival counted from midnight, so a negative one lies on the day before.
 * `cycles` replaces what the border offers, `rules` is the country expected at the end, and `told`
 * the cycles expected in the log.
 */
type Crossing = {
  on: Duty
  from: number[][]
  came?: number
  cycles?: Partial<RouteItem>
  /** The log had it before the app began. */
  isKnown?: boolean
  rules: RuleCountry
  told: number[]
}

// The country at the start comes from the first duty row with a latitude other than 0, so `[0, 0]`
// is passed over and Manitoba counts. From Missouri the border leads into Canada, from Manitoba
// into the US. Who is off duty just before the border came without his truck: no row is written
// and the US rules stay.
test.each<Crossing>([
  { on: ON_DUTY, from: [MISSOURI], rules: CANADIAN_RULES, told: [3] },
  { on: OFF_DUTY, from: [MISSOURI], rules: US_RULES, told: [] },
  { on: ON_DUTY, from: [MANITOBA], rules: US_RULES, told: [2] },
  { on: ON_DUTY, from: [[0, 0], MANITOBA], rules: US_RULES, told: [2] },
  // He queued there over midnight.
  { on: ON_DUTY, from: [MISSOURI], came: -5 * MINUTE, rules: CANADIAN_RULES, told: [3] },
  // The office has given Canada the cycle that he has.
  { on: ON_DUTY, from: [MISSOURI], cycles: { NonUSCycle: 2 }, rules: CANADIAN_RULES, told: [2] },
  { on: ON_DUTY, from: [MANITOBA], cycles: { USCycle: 1 }, rules: US_RULES, told: [1] },
  // His last phone has told it.
  { on: ON_DUTY, from: [MISSOURI], isKnown: true, rules: CANADIAN_RULES, told: [3] },
  // The log has the place of his midnight only a minute later.
  { on: ON_DUTY, from: [[0, 0]], rules: CANADIAN_RULES, told: [3] },
  { on: ON_DUTY, from: [[0, 0]], isKnown: true, rules: CANADIAN_RULES, told: [3] },
])(
  'who begins his day at $from and crosses a border on duty $on has the rules of country $rules, and cycles $told in his log',
  async ({ on, from, came, cycles, isKnown, rules, told }) => {
    const { driver, time } = await simulatedDay()
    await driver.goes(on)
    await time.passes(10 * MINUTE)
    const today = todayMidnight()
    const placed = (row: ElogRow, index: number) => {
      const [lat, lon] = (from[index] ?? from.at(-1)!).map(String)
      return { ...row, lat, lon }
    }
    await changeDay(today, (rows) => ({ ...NO_CHANGE, updates: rows.filter(isDutyRow).map(placed) }))
    // He chose his duty ten minutes ago and leaves the border five minutes ago. So the minute
    // before his arrival, by which a crossing off duty is recognised, falls within the duty under
    // test.
    const at = Date.now() - 5 * MINUTE
    const [item] = joblist().filter(({ RouteDetailID }) => RouteDetailID > 0)
    const ItemArrive = came === undefined ? at : today + came
    const times = { ItemStart: ItemArrive, ItemArrive, ItemDepart: at, ItemEnd: at }
    Object.assign(item, { JobLocationBased: BORDER_CROSSING, USCycle: 2, NonUSCycle: 3, ...cycles, ...times })
    const [lat, lon] = MANITOBA.map(String)
    // This row lies in Manitoba too. It must count as the crossing already told, and not as the
    // place where his day began, or the border would seem to lead into the US.
    const known = newRow({ status: BORDER_CROSSED + 3, starttime: at, endtime: at, lat, lon })
    if (isKnown) await changeDay(today, () => ({ ...NO_CHANGE, inserts: [known] }))
    // In the second run the departure is a minute later than in the row already written. The two
    // still overlap, so no second row may appear.
    for (let runs = 0; runs < 2; runs++) {
      void processBorderCrossings()
      await time.passes(MINUTE)
      // A replay of the day finds that he left a little later.
      item.ItemDepart += MINUTE
    }
    expect(configNumber('RULE_COUNTRY')).toBe(rules)
    // A crossing's row has the status `BORDER_CROSSED` plus its cycle, so the subtraction gives
    // the cycle back and leaves other rows out.
    const crossings = (await readDay(today)).filter(({ status }) =>
      [1, 2, 3].includes(status - BORDER_CROSSED),
    )
    if (!isKnown) expect(configNumber('CYCLE')).toBe(told[0] ?? 2)
    expect(crossings.map(({ status }) => status - BORDER_CROSSED)).toEqual(told)
    // An arrival at 23:55 yesterday is cut to midnight, because the row is stored in today's log.
    expect(crossings.every(({ starttime }) => starttime >= today)).toBe(true)
  },
)

test('the log is read for a border only where his route has one, and every half a minute at most', async () => {
  const { time } = await simulatedDay()
  await time.passes(10 * MINUTE)
  const reads = vi.spyOn(db, 'read')
  const readsAgain = async () => {
    // Each look counts only its own reads. The spy still lets them through to the database.
    reads.mockClear()
    void processBorderCrossings()
    await time.settled()
    return reads.mock.calls.length > 0
  }
  // A look that finds no border returns before it notes its time, so the next one isn't held back
  // by the half minute.
  expect(await readsAgain()).toBe(false)
  const at = Date.now()
  const [item] = joblist().filter(({ RouteDetailID }) => RouteDetailID > 0)
  const times = { ItemStart: at, ItemArrive: at, ItemDepart: at, ItemEnd: at }
  Object.assign(item, { JobLocationBased: BORDER_CROSSING, USCycle: 2, NonUSCycle: 3, ...times })
  expect([await readsAgain(), await readsAgain()]).toEqual([true, false])
})

test.each([
  { when: '', sees: [CANADIAN_RULES, US_RULES] },
  { when: ', and after a restart of the app', sees: [US_RULES] },
])(
  'who goes back over another road chooses the rules himself, also while his certified log can’t tell the border$when',
  async ({ sees }) => {
    const { driver, time } = await simulatedDay()
    await driver.goes(ON_DUTY)
    await time.passes(3 * HOUR)
    const at = todayMidnight() + 8 * HOUR
    const times = { ItemStart: at, ItemArrive: at, ItemDepart: at, ItemEnd: at }
    const [item] = joblist().filter(({ RouteDetailID }) => RouteDetailID > 0)
    Object.assign(item, { JobLocationBased: BORDER_CROSSING, USCycle: 2, NonUSCycle: 3, ...times })
    // No row can mark the crossing as done. What keeps the rules he chose is that the border was
    // left at 8:00, before the time of his choice.
    await lockElog(todayMidnight())
    const looksAgain = async () => {
      void processBorderCrossings()
      await time.passes(MINUTE)
      return configNumber('RULE_COUNTRY')
    }
    // After a restart the app hasn't looked at the border before he chooses, so the first look
    // comes only after his choice.
    const seen = sees.length > 1 ? [await looksAgain()] : []
    await setCurrentCountryRules(US_RULES, 2)
    expect([...seen, await looksAgain()]).toEqual(sees)
  },
)

test('who has slept at the border, and comes back over the next one, has his own rules again', async () => {
  const { driver, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(10 * MINUTE)
  const today = todayMidnight()
  const [lat, lon] = MISSOURI.map(String)
  const atBorder = (row: ElogRow) => ({ ...row, lat, lon })
  await changeDay(today, (rows) => ({ ...NO_CHANGE, updates: rows.filter(isDutyRow).map(atBorder) }))
  const [item] = joblist().filter(({ RouteDetailID }) => RouteDetailID > 0)
  const crossed = (routeDay: number, ItemArrive: number, left: number): RouteItem => ({
    ...item,
    ...{ routeDay, JobLocationBased: BORDER_CROSSING, USCycle: 2, NonUSCycle: 3 },
    ...{ ItemStart: ItemArrive, ItemArrive, ItemDepart: left, ItemEnd: left },
  })
  // At work, his log of yesterday says.
  const [slept, back] = [today - 9 * HOUR, Date.now() - 5 * MINUTE]
  const { joblistAll } = jobList
  // Yesterday's second border was neither reached nor left, so it must not flip the country.
  // Counted, the three would lead to Canada, the US and Canada again, and he would end under the
  // wrong rules. As it is, the first gives cycle 3 and today's gives cycle 2. The original stop is
  // taken out, since the copies stand for it.
  jobList.joblistAll = [
    crossed(dayDelta(today, -1), slept, today + 6 * HOUR),
    // He was to come back yesterday, and does so today.
    crossed(dayDelta(today, -1), 0, 0),
    ...joblistAll.filter((one) => one !== item),
    crossed(today, back, back),
  ]
  void processBorderCrossings()
  await time.passes(MINUTE)
  expect(configNumber('RULE_COUNTRY')).toBe(US_RULES)
  const told = (await readDay(today)).map(({ status }) => status - BORDER_CROSSED)
  // The border where he slept was reached yesterday at 15:00 and left today at 6:00, so today's
  // log has to tell it as well, ahead of the one he has just crossed.
  expect(told.filter((cycle) => [2, 3].includes(cycle))).toEqual([3, 2])
})
