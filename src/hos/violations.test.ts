import { beforeEach, expect, test, vi } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import { type SteppedTime, steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { setConfigID, storeSettings } from '../config/settings.ts'
import { setPeopleID } from '../config/signIn.ts'
import { US_RULES } from '../core/cycles.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta } from '../core/time/clock.ts'
import { lockElog } from '../elog/certification.ts'
import { changeDay, logChanged, NO_CHANGE, readDay } from '../elog/changeDay.ts'
import { isViolationRow } from '../elog/rows/dayRows.ts'
import { isWaiting } from '../elog/rows/heard.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { refused } from '../platform/tried.ts'
import { duty } from '../records/log/duty.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { type DaySummary, eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { DRIVING, type ElogRow, HOURS_DEFERRED } from '../records/log/elogRow.ts'
import { hoursLeft } from '../records/log/hoursLeft.ts'
import { gpsList, setGpsPoints } from '../records/route/gpsList.ts'
import { NO_CO_DRIVER } from '../records/route/routeData.ts'
import { cycleResetTimeRemaining } from './rules/driversChoice.ts'
import { toldLog, toldTrack } from './testing/sampleLog.ts'
import { MONDAY, TUESDAY } from './testing/story.ts'
import {
  disableViolationProcessing,
  getViolations,
  recalculateViolations,
  setTrackLoader,
} from './violations.ts'

const WEDNESDAY = dayDelta(MONDAY, 2)

beforeEach(async () => {
  await emptyPhone(-1)
  setConfigID('US_CYCLE_SELECTION', 2)
  setPeopleID(7)
  setTrackLoader(async () => gpsList.points)
  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 3), 'US'))
})

/** The log as the driver kept it until now. */
async function drove(story: string): Promise<void> {
  const told = toldLog(MONDAY, story)
  const keep = (rows: ElogRow[]) => ({
    ...NO_CHANGE,
    deletes: rows.filter(({ status }) => status < 4),
    inserts: told.map(({ rowid: _, ...row }) => row),
  })
  await changeDay(MONDAY, keep, { lastDay: dayDelta(MONDAY, 7), mayCutDriving: 'copy of the server' })
}

const stored = async (day = TUESDAY) => (await readDay(day)).filter(isViolationRow)
const texts = async (day = TUESDAY) => (await stored(day)).map(({ violation }) => violation)

const write = (change: (row: ElogRow) => ElogRow, day = TUESDAY) =>
  changeDay(day, (rows) => ({ ...NO_CHANGE, updates: rows.filter(isViolationRow).map(change) }))

async function recalculated(time: SteppedTime, endDate: number): Promise<void> {
  const done = recalculateViolations(endDate)
  await time.passes(3 * SECOND)
  await done
}

test('a violation that goes on keeps the note that the driver wrote on it', async () => {
  const SUNDAY = dayDelta(MONDAY, 6)
  const week = `off 24, ${'on 2, drive 5, off 1, drive 5, off 11, '.repeat(5)}`
  const time = steppedTime('2024-06-16T01:00')
  setConfigID('US_CYCLE_SELECTION', 1)
  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 7), 'US'))
  await drove(`${week}drive 1`)
  await getViolations(SUNDAY)
  await write((row) => ({ ...row, reason: 'No place to stop' }), SUNDAY)

  await drove(`${week}drive 1:30`)
  time.is('2024-06-16T01:30')
  await getViolations(SUNDAY)
  const [{ reason, endtime, violation }] = await stored(SUNDAY)
  expect([reason, endtime, violation]).toEqual([
    'No place to stop',
    SUNDAY + 1.5 * HOUR,
    '60 Hour Week Violation at 00:00 AM, 61.50 hrs - US',
  ])
})

test('a past day in the cycle that changes counts at once', async () => {
  steppedTime('2024-06-12T09:00')
  await drove('off 24, off 14, drive 10, drive 9')
  await getViolations(WEDNESDAY)
  expect(await texts(WEDNESDAY)).toHaveLength(3)
  await drove('off 24, off 24, drive 9')
  await getViolations(WEDNESDAY)
  expect(await texts(WEDNESDAY)).toEqual(['30 Minute Break Violation at 08:00 AM - US'])
})

test('who drove late between two sleeps, and then rested at home, reads so also when that rest ends two days later', async () => {
  steppedTime('2024-06-13T09:00')
  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 3), 'CA'))
  const [tuesday, wednesday] = ['on 4, drive 2, sleep 6, drive 5, on 1, off 6', 'on 5, off 7, on 5, off 7']
  await drove(`off 24, ${tuesday}, ${wednesday}`)
  await getViolations(TUESDAY)
  expect(await texts()).toEqual([])
  await drove(`off 24, ${tuesday}, ${wednesday}, off 3, on 6`)
  await getViolations(TUESDAY)
  expect(await texts()).toEqual(['16 Hour Shift Violation at 4:00 PM - CA'])
})

test('a day that stays the same is neither written nor sent again', async () => {
  const time = steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 6, off 1, drive 6, off 20')
  await getViolations(TUESDAY)
  const changes: number[] = []
  const stop = logChanged.on(({ day }) => changes.push(day))
  await getViolations(TUESDAY)
  await recalculated(time, MONDAY)
  stop()
  expect(changes).toEqual([])
  expect(await texts()).toEqual(['11 Hour Driving Violation at 12:00 PM - US'])
})

test('what no rule finds any more goes, whichever country judged it, and the day is sent again', async () => {
  steppedTime('2024-06-12T09:00')
  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 3), 'CA'))
  await drove('off 24, drive 14, off 19')
  await getViolations(TUESDAY)
  expect(await texts()).toContain('13 Hour Driving Violation at 1:00 PM - CA')

  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 3), 'US'))
  await db.write('UPDATE elog SET uploaded = 1')
  await getViolations(TUESDAY)
  expect(await texts()).toEqual([
    '30 Minute Break Violation at 08:00 AM - US',
    '11 Hour Driving Violation at 11:00 AM - US',
  ])
  expect((await readDay(TUESDAY)).some(isWaiting)).toBe(true)
})

test('a hole in the log of yesterday leaves the violations and their notes alone', async () => {
  steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 6, off 1, drive 6, off 20')
  await getViolations(TUESDAY)
  await write((row) => ({ ...row, reason: 'Snow' }))
  await drove('off 23, gap 1, drive 1, off 32')
  await getViolations(TUESDAY)
  expect(await stored()).toMatchObject([{ reason: 'Snow' }])
})

test.each([
  { what: 'log', fails: () => vi.spyOn(db, 'tryRead').mockResolvedValue(refused('failed')) },
  { what: 'track', fails: () => setTrackLoader(async () => undefined) },
])('while the $what can not be read, no violation comes or goes', async ({ fails }) => {
  steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 6, off 1, drive 6, off 20')
  await getViolations(TUESDAY)
  await drove('off 24, drive 9, off 24')
  fails()
  await getViolations(TUESDAY)
  vi.restoreAllMocks()
  expect(await texts()).toEqual(['11 Hour Driving Violation at 12:00 PM - US'])
})

test('who claims the agriculture radius for good loses his violations of today, also at the carrier', async () => {
  steppedTime('2024-06-11T14:00')
  await drove('off 24, drive 6, off 1, drive 6, off 1')
  await getViolations(TUESDAY)
  await db.write('UPDATE elog SET uploaded = 1')
  setConfigID('SHORT_HAUL_150_AG_EXCEPTION', 'true')
  await getViolations(TUESDAY)
  expect(await texts()).toEqual([])
  expect((await readDay(TUESDAY)).some(isWaiting)).toBe(true)
})

test('two weeks are judged again, each day by its own marks, while another one is shown', async () => {
  const time = steppedTime('2024-06-12T09:00')
  setConfigID('RULE_COUNTRY', 1)
  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 3), 'CA'))
  await drove('off 24, drive 8, off 8, drive 8, off 9')
  const deferral = newRow({ status: HOURS_DEFERRED + 2, starttime: TUESDAY, endtime: WEDNESDAY })
  await changeDay(TUESDAY, () => ({ ...NO_CHANGE, inserts: [deferral] }))
  eLogData.currentLogDate = MONDAY
  const shown = JSON.stringify(eLogData)
  await recalculated(time, MONDAY)
  expect(await texts()).toEqual(['2 hr deferred to tomorrow, 15 Hour Driving Day Violation at 11:00 PM - CA'])
  expect(JSON.stringify(eLogData)).toBe(shown)
})

test.each([
  { manifest: 'names a co-driver', CoDriverName: 'Renee Tso', finds: 0 },
  { manifest: 'names none', CoDriverName: NO_CO_DRIVER, finds: 2 },
])('two rests of four hours in the berth are enough in Canada when the manifest $manifest', async (told) => {
  steppedTime('2024-06-12T09:00')
  setGpsPoints(toldTrack(MONDAY, dayDelta(MONDAY, 3), 'CA'))
  const { CoDriverName } = told
  eldSummaryObj.days = [TUESDAY].map((RouteDay) => ({ RouteDay, CoDriverName }) as DaySummary)
  await drove(`off 24, ${'drive 5, on 3, sleep 4, '.repeat(2)}off 9`)
  await getViolations(TUESDAY)
  expect(await texts()).toHaveLength(told.finds)
})

test('a certified day keeps its rows', async () => {
  steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 12, off 21')
  await lockElog(TUESDAY)
  await getViolations(TUESDAY)
  expect(await texts()).toEqual([])
})

test('a certified today tells the hours of now, and not those behind the rest that fills it', async () => {
  const time = steppedTime('2024-06-12T13:00')
  await drove('off 48, drive 12, off 12')
  await lockElog(WEDNESDAY)
  await getViolations(WEDNESDAY)
  expect(hoursLeft.us).toMatchObject({ driveHoursRemaining: 0, shiftHoursRemaining: HOUR })

  time.sleeps(9 * HOUR)
  await getViolations(WEDNESDAY)
  expect([hoursLeft.us.driveHoursRemaining, await texts(WEDNESDAY)]).toEqual([11 * HOUR, []])
})

test('an exception that is switched off for a day gives the days before it no violation', async () => {
  const time = steppedTime('2024-06-11T23:00')
  await storeSettings({ SHORT_HAUL_EXCEPTION: 1 })
  await drove('off 24, drive 9, off 14')
  await getViolations(TUESDAY)

  time.sleeps(10 * HOUR)
  await drove('off 24, drive 9, off 15, drive 9')
  await storeSettings({ SHORT_HAUL_EXCEPTION: 0 })
  await recalculated(time, MONDAY)
  expect([await texts(), await texts(WEDNESDAY)]).toEqual([
    [],
    ['30 Minute Break Violation at 08:00 AM - US'],
  ])
})

const exempt = (is: boolean) => storeSettings({ CYCLE: is ? 0 : 2 })

test('a day that an exempt driver drove gets no violation, nor does it when he is under the rules again', async () => {
  const time = steppedTime('2024-06-11T23:00')
  await exempt(true)
  await drove('off 24, drive 13, off 10')
  await getViolations(TUESDAY)
  expect([await texts(), hoursLeft.us.driveHoursRemaining]).toEqual([[], 11 * HOUR])

  time.is('2024-06-12T09:00')
  await exempt(false)
  await recalculated(time, MONDAY)
  expect(await texts()).toEqual([])
})

test('who becomes exempt in the evening has still broken the rules in the morning', async () => {
  const time = steppedTime('2024-06-11T13:00')
  await drove('off 24, drive 13')
  await getViolations(TUESDAY)
  const found = await texts()
  await exempt(true)
  await getViolations(TUESDAY)
  expect([await texts(), found.length, hoursLeft.us.driveHoursRemaining]).toEqual([found, 2, 11 * HOUR])

  time.is('2024-06-12T09:00')
  await drove('off 24, drive 14, off 19')
  await recalculated(time, MONDAY)
  expect(await texts()).toEqual(found)
})

test('who is under the rules again in the evening breaks them only with what he drives from then on', async () => {
  const time = steppedTime('2024-06-11T13:00')
  await exempt(true)
  await drove('off 24, drive 13')
  await getViolations(TUESDAY)
  await exempt(false)
  await getViolations(TUESDAY)
  expect([await texts(), hoursLeft.us.driveHoursRemaining]).toEqual([[], 0])

  time.is('2024-06-11T14:00')
  await drove('off 24, drive 14')
  await getViolations(TUESDAY)
  expect(await texts()).toEqual([
    '30 Minute Break Violation at 1:00 PM - US',
    '11 Hour Driving Violation at 1:00 PM - US',
  ])
})

test.each([
  { from: 'CA', country: 1, log: 'off 24, drive 6, off 0:30, drive 6:30, off 20' },
  { from: 'US', country: 0, log: 'off 33, on 6, drive 5, on 4, off 9' },
] as const)(
  'a day that was driven by the rules of $from stays so when the border is behind him',
  async (told) => {
    const time = steppedTime('2024-06-11T23:50')
    setGpsPoints(toldTrack(MONDAY, WEDNESDAY, told.from))
    await storeSettings({ RULE_COUNTRY: told.country })
    await drove(told.log)
    await getViolations(TUESDAY)

    time.is('2024-06-12T09:00')
    await storeSettings({ RULE_COUNTRY: 1 - told.country })
    await recalculated(time, MONDAY)
    expect(await texts()).toEqual([])
  },
)

test("no violation is stored before the driver's own rules have come", async () => {
  const time = steppedTime('2024-06-12T09:00')
  await storeSettings({ AWAITS_OWN_SETTINGS: 1 })
  await drove('off 24, drive 9, off 24')
  await recalculated(time, MONDAY)
  await storeSettings({ AWAITS_OWN_SETTINGS: 0, SHORT_HAUL_EXCEPTION: 1 })
  await recalculated(time, MONDAY)
  expect(await texts()).toEqual([])
})

test('only today changes the hours left', async () => {
  steppedTime('2024-06-12T09:00')
  duty.currentDuty = DRIVING
  await drove('off 24, drive 10, off 16, drive 7')
  await getViolations(WEDNESDAY)
  await getViolations(TUESDAY)
  expect(hoursLeft.us.driveHoursRemaining).toBe(4 * HOUR)
  expect(hoursLeft.nextBreak).toBe(HOUR)
})

test.each([
  { rest: 36, hours: 26 },
  { rest: 10, hours: 0 },
])('10 hours after the last work, $hours of a rest of $rest are missing', async ({ rest, hours }) => {
  steppedTime('2024-06-11T12:00')
  await drove('off 24, drive 1, on 1, off 10')
  expect(await cycleResetTimeRemaining(rest)).toBe(hours)
})

test('a run that hangs holds up the next one for 15 seconds', async () => {
  const time = steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 12, off 21')
  setTrackLoader(async (day) => (day === MONDAY ? new Promise(() => undefined) : gpsList.points))
  void getViolations(MONDAY)
  void getViolations(TUESDAY)
  await time.passes(16 * SECOND)
  expect(await texts()).toHaveLength(2)
})

test.each([
  { when: 'yesterday has a hole', happens: () => drove('off 24, drive 10, gap 1, off 15, drive 7') },
  { when: 'the log lags behind', happens: () => drove('off 24, drive 10, off 16, drive 6') },
  {
    when: 'the log is unreadable',
    happens: () => vi.spyOn(db, 'tryRead').mockResolvedValue(refused('failed')),
  },
])('no hours of before are shown when $when', async ({ happens }) => {
  steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 10, off 16, drive 7')
  await getViolations(WEDNESDAY)
  await happens()
  await getViolations(WEDNESDAY)
  vi.restoreAllMocks()
  expect([hoursLeft.us.driveHoursRemaining, hoursLeft.ruleCountry]).toEqual([undefined, US_RULES])
})

test('days are judged in turn, and a page may hold them up for a minute', async () => {
  const time = steppedTime('2024-06-12T09:00')
  await drove('off 24, drive 12, off 12, drive 9')
  await Promise.all([getViolations(WEDNESDAY), getViolations(TUESDAY), getViolations(TUESDAY)])
  expect([(await texts()).length, (await texts(WEDNESDAY)).length]).toEqual([2, 1])

  await drove('off 57')
  disableViolationProcessing(true)
  await getViolations(TUESDAY)
  expect(await texts()).toHaveLength(2)
  await getViolations(WEDNESDAY, { force: true })
  expect(await texts(WEDNESDAY)).toEqual([])
  time.sleeps(MINUTE)
  await getViolations(TUESDAY)
  expect(await texts()).toEqual([])
})

test('a clock that is set back doesn’t hold the rules up for longer', async () => {
  const time = steppedTime('2024-06-12T11:00')
  await drove('off 24, drive 12, off 21')
  disableViolationProcessing(true)
  time.is('2024-06-12T09:00')
  await getViolations(TUESDAY)
  expect(await texts()).toHaveLength(2)
})
