/*
 * Plays a driver's day on a simulated phone with a stepped clock and compares the stored log with
 * a short text. Before each test the clock stands at 08:00:20, and driver 7 has the log "off 0-8".
 * A test then changes the duty or the move, lets time pass awake or asleep, and reads the log back
 * from the table. The row that is under way ends at the next whole minute, so a duty chosen at
 * 8:00:20 reads "8-8:01".
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../sim/time.ts'
import { createTables } from '../config/database/schema.ts'
import { db, openKVDDatabase } from '../config/db.ts'
import { setConfigID } from '../config/settings.ts'
import { setPeopleID } from '../config/signIn.ts'
import { resetRecords } from '../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { cancelAll } from '../core/time/timers.ts'
import { lockElog } from '../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../elog/changeDay.ts'
import { getAuthority } from '../elog/rows/authority.ts'
import { at, DAY, rowsOf, textOf } from '../elog/testing/testLog.ts'
import { sleepNoticed } from '../engine/wishes.ts'
import { addCity } from '../places/cityCache.ts'
import { phone, usePhone } from '../platform/phone.ts'
import { appState } from '../records/app/appState.ts'
import {
  AS_ITSELF,
  AS_WAITING,
  duty,
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  NO_MOVE,
} from '../records/log/duty.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { BY_DRIVER, DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { logLoading } from '../records/log/logLoading.ts'
import { setLastPosition } from '../records/route/lastPosition.ts'
import { become, setCurrentDuty } from './dutyChange.ts'
import { noteAwake } from './minute/awake.ts'
import { startUpdateElog, stopUpdateElog, updateElog, watchUpdateElog } from './minute/minuteUpdate.ts'
import { followYard } from './moves/yardMove.ts'

let time: SteppedTime

// The order counts: the tables need the open database, and the first row goes to the driver who is
// signed in. Vitest runs the returned `cancelAll` after the test, so no timer reaches into the
// next one.
beforeEach(async () => {
  time = steppedTime('2026-06-10T08:00:20')
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
  logLoading.downloadEldDay = -1
  // The hours rules have tests of their own.
  eLogData.currentLogDate = 0
  await write('off 0-8')
  sleepNoticed.on(noteAwake)
  return cancelAll
})

/**
 * Rows are put in as they stand, past the duty code and even into a certified day, so a test can
 * lay out a log that no tap would make.
 */
const write = (text: string, day = DAY) =>
  changeDay(day, () => ({ ...NO_CHANGE, inserts: rowsOf(text, day) }), { evenCertified: true })
const log = async (day = DAY) => textOf(await readDay(day), day)

// The taps come at 8:30:20, 9:00:20 and 11:00:20, and each row begins with the minute of its tap.
// The last look is at 11:10:20, hence 11:11.
test('a day of work is told without holes, up to the present minute', async () => {
  await startUpdateElog()
  await time.passes(30 * MINUTE)
  await setCurrentDuty(ON_DUTY)
  await time.passes(30 * MINUTE)
  await setCurrentDuty(DRIVING)
  await time.passes(2 * HOUR)
  await setCurrentDuty(OFF_DUTY)
  await time.passes(10 * MINUTE)
  expect(await log()).toBe('off 0-8:30, on 8:30-9, drive 9-11, off 11-11:11')
})

// The change isn't awaited at first: `duty` must be new in the same turn, while the table still
// holds the old log.
test('the screen shows a change before it is stored', async () => {
  const change = setCurrentDuty(ON_DUTY)
  expect(duty).toMatchObject({ currentDuty: ON_DUTY, dayClockedIn: true })
  expect(await log()).toBe('off 0-8')
  await change
  expect(await log()).toBe('off 0-8, on 8-8:01')
})

// Personal conveyance is refused on duty. The yard move splits the on-duty row at 8:10, and
// driving at 8:20 clears it without a call to `become`.
test('a yard move runs with the duty and ends with it', async () => {
  await setCurrentDuty(ON_DUTY)
  await startUpdateElog()
  await time.passes(10 * MINUTE)
  expect(await become({ move: IN_PERSONAL_CONVEYANCE })).toBe('unchanged')
  await become({ move: IN_YARD_MOVE })
  await time.passes(10 * MINUTE)
  await setCurrentDuty(DRIVING)
  expect(duty.moveType).toBe(NO_MOVE)
  expect(await log()).toBe('off 0-8, on 8-8:10, on 8:10-8:20, yard 8:10-8:20, drive 8:20-8:21')
})

// Nothing ran for three days, so the off-duty row from midnight to 8 on the last day has to be
// filled in by the change itself.
test('whoever goes to work after a weekend was off duty until then', async () => {
  time.sleeps(3 * 24 * HOUR)
  await setCurrentDuty(ON_DUTY)
  expect(await log(at('72'))).toBe('off 0-8, on 8-8:01')
})

test('a special move begins with the tap, also on a phone that has slept', async () => {
  time.sleeps(HOUR)
  await become({ move: IN_PERSONAL_CONVEYANCE })
  expect(await log()).toBe('off 0-9, off 9-9:01, pc 9-9:01')
})

// The phone is last awake at 8:10:20 and wakes at 8:15:20. Rolling at 8:15:30 means that the truck
// left during the sleep, so the yard move ends at 8:10. Rolling at 8:20:20 is a departure of its
// own, and the move lasts until 8:20.
test.each([
  { he: 'is on the road as his phone wakes', rollsAfter: 10 * SECOND, until: '8:10' },
  { he: 'leaves the yard minutes later', rollsAfter: 5 * MINUTE, until: '8:20' },
])('after five minutes of sleep, the yard move of who $he ends at $until', async ({ rollsAfter, until }) => {
  await setCurrentDuty(ON_DUTY)
  await followYard('in yard')
  await startUpdateElog()
  await time.passes(10 * MINUTE)
  await noteAwake()
  time.sleeps(5 * MINUTE)
  await noteAwake()
  await time.passes(rollsAfter)
  await followYard('left yard')
  expect(await log()).toContain(`yard 8-${until}`)
})

// The positions wake the phone four times, but mustn't count as being awake, or the 20 minutes
// would look like four short pauses. The drive had reached 8:11, and six minutes more make 8:17.
test('a phone that tells where it is every five minutes sleeps all the same: the drive ends when the truck has stood', async () => {
  await setCurrentDuty(DRIVING)
  await startUpdateElog()
  await time.passes(10 * MINUTE)
  await noteAwake()
  for (let positions = 0; positions < 4; positions++) {
    time.sleeps(5 * MINUTE)
    await followYard('left yard')
  }
  await noteAwake()
  expect(await log()).toMatch(/drive 8-8:17, on 8:17-/)
})

// The second choice at 8:10:20 adds no row: one drive runs through to 8:11.
test('driving that the device records stays its own when the driver chooses to drive, too', async () => {
  await setCurrentDuty(DRIVING)
  await startUpdateElog()
  await time.passes(10 * MINUTE)
  await setCurrentDuty(DRIVING, { eventStatus: BY_DRIVER })
  expect(await log()).toBe('off 0-8, drive 8-8:11')
})

// On duty and sleeper share the minute 8:00, so only the sleeper row stays. Driving keeps
// 8:01-8:02 and pushes on duty to 8:02. No minute update runs here, so `updateElog` is called by
// hand to reach 8:03.
test('of two taps within a minute the last one counts, but driving keeps its minute', async () => {
  await Promise.all([setCurrentDuty(ON_DUTY), setCurrentDuty(SLEEPER)])
  expect(await log()).toBe('off 0-8, sleep 8-8:01')
  await time.passes(MINUTE)
  await Promise.all([setCurrentDuty(DRIVING), setCurrentDuty(ON_DUTY)])
  await time.passes(MINUTE)
  await updateElog()
  expect(await log()).toBe('off 0-8, sleep 8-8:01, drive 8:01-8:02, on 8:02-8:03')
})

// The position is set only after the drive has begun, so Tulsa in the first row of the new day
// must come from the change of day.
test('driving goes on over midnight, on both log days, from where the truck is then', async () => {
  await setCurrentDuty(DRIVING)
  await startUpdateElog()
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ city: 'Tulsa', state: 'OK', lat: 36.154, lon: -95.993, country: 'US' })
  setLastPosition({ lat: 36.154, lon: -95.993 })
  await time.reaches('2026-06-11T01:00:20')
  expect(await log()).toBe('off 0-8, drive 8-24')
  expect(await log(at('24'))).toBe('drive 0-1:01')
  expect((await readDay(at('24')))[0].city).toBe('Tulsa')
})

// The drive was stored up to 8:01, and six minutes more make 8:07. From there on duty fills the
// time to 8:41, as the phone wakes at 8:40:20.
test('a phone that slept while it drove tells six minutes more, then on duty', async () => {
  await setCurrentDuty(DRIVING)
  time.sleeps(40 * MINUTE)
  await updateElog()
  expect(await log()).toBe('off 0-8, drive 8-8:07, on 8:07-8:41')
  expect(duty.currentDuty).toBe(ON_DUTY)
  expect(await db.read('SELECT msg FROM eventlog')).toEqual([
    { msg: 'App went to sleep for 40 minutes and resumed at 06/10/2026, updating to on duty' },
  ])
})

test('a carrier can have the app start anew after every long sleep', async () => {
  const reload = vi.spyOn(phone.lifeCycle, 'reload')
  setConfigID('RESTART_APP_ON_EXTENDED_SLEEP', 1)
  // The record starts at 0, which means that no timer has run yet. The hour of sleep needs a real
  // time to count from.
  appState.lastAwakeAt = Date.now()
  time.sleeps(HOUR)
  await noteAwake()
  expect(reload).toHaveBeenCalledOnce()
})

// The phone wakes at 9:01:50. Updates every 60 seconds from then would have come last at 9:04:50
// and told 9:05; 9:06 proves one just after 9:05:00.
test('after a sleep the log keeps step with the whole minutes again', async () => {
  await startUpdateElog()
  await time.passes(MINUTE)
  time.sleeps(HOUR + 30 * SECOND)
  await time.reaches('2026-06-10T09:05:01')
  expect(await log()).toBe('off 0-9:06')
})

// The last update before the stop told 8:05, and that still stands five minutes later. A minute
// on, the log has caught up to 8:11 without a new start.
test('whoever stops the minute update has five minutes, then it goes on by itself', async () => {
  watchUpdateElog()
  await time.reaches('2026-06-10T08:04:10')
  stopUpdateElog()
  await time.reaches('2026-06-10T08:09:10')
  expect(await log()).toBe('off 0-8:05')
  await time.reaches('2026-06-10T08:10:10')
  expect(await log()).toBe('off 0-8:11')
})

// At 8:00:20 the on-duty row until 12 goes, and off duty runs on to 8:01. The violation stays
// although it lies ahead, as do tomorrow's row and driver 8's.
test('what lies in the future goes from the driver’s own today, and from nowhere else', async () => {
  await write('on 8-12, violation 9-10')
  await write('off 0-6', at('24'))
  setPeopleID(8)
  await write('off 0-12')
  setPeopleID(7)
  duty.todayIsReady = true
  await updateElog()
  expect([await log(), await log(at('24'))]).toEqual(['off 0-8:01, violation 9-10', 'off 0-6'])
  setPeopleID(8)
  expect(await log()).toBe('off 0-12')
})

// The second waiting choice at 8:10:20 lengthens the first row. At 8:20:20 the duty is off duty as
// before, but counts differently, so a new row begins; only the authority tells the two apart.
test('waiting time is a duty of its own, and chosen twice it stays one', async () => {
  for (const countsAs of [AS_WAITING, AS_WAITING, AS_ITSELF] as const) {
    await setCurrentDuty(OFF_DUTY, { countsAs })
    await time.passes(10 * MINUTE)
  }
  expect(await log()).toBe('off 0-8, off 8-8:20, off 8:20-8:21')
  expect((await readDay(DAY)).map(({ authority }) => getAuthority(authority).waitTime)).toEqual(['', 'W', ''])
})

// The violation reaches past 8:00 and the inspection has no length. Both lie where the new rows
// begin, and must come out as they went in.
test('a special move cuts no other kind of row short', async () => {
  await write('violation 7-8:01, inspection 8-8')
  await become({ move: IN_PERSONAL_CONVEYANCE })
  expect(await log()).toBe('off 0-8, violation 7-8:01, off 8-8:01, inspection 8-8, pc 8-8:01')
})

// The tap comes before the sleep is noticed. The 40 minutes belong to the off-duty row, and the
// update mustn't turn the new drive into on duty.
test('whoever drives off as soon as the phone is awake is driving', async () => {
  appState.lastAwakeAt = Date.now()
  time.sleeps(40 * MINUTE)
  await setCurrentDuty(DRIVING)
  await updateElog()
  expect(await log()).toBe('off 0-8:40, drive 8:40-8:41')
})

test('a duty that the phone can not store is stored with its own minute as soon as it can', async () => {
  await startUpdateElog()
  // Without its table, every write to the log fails. Both taps, at 8:00:20 and 8:05:20, must
  // outlast that and keep their own minutes.
  await db.write('ALTER TABLE elog RENAME TO gone')
  expect(await setCurrentDuty(ON_DUTY)).toBe('failed')
  await time.passes(5 * MINUTE)
  await setCurrentDuty(OFF_DUTY)
  await time.passes(5 * MINUTE)
  await db.write('ALTER TABLE gone RENAME TO elog')
  await time.passes(MINUTE)
  expect(await log()).toBe('off 0-8, on 8-8:05, off 8:05-8:12')
})

test('a certified today takes no change', async () => {
  await lockElog(DAY)
  expect([await setCurrentDuty(ON_DUTY), await updateElog()]).toEqual(['locked', 'locked'])
  expect(await log()).toBe('off 0-8, cert 0-0')
})

// The change waits while the flag is set. It is stored after 8:01:20, yet its row is 8-8:01, from
// the time of the tap.
test('a change while the log comes from the server joins it with its own time', async () => {
  logLoading.getElogActive = true
  const change = setCurrentDuty(ON_DUTY)
  await time.passes(MINUTE)
  expect(await log()).toBe('off 0-8')
  logLoading.getElogActive = false
  await change
  expect(await log()).toBe('off 0-8, on 8-8:01')
})

// Here nobody clears the flag, so only the time limit can let the change through.
test('a download that never ends keeps a change waiting for two minutes only', async () => {
  logLoading.getElogActive = true
  void setCurrentDuty(ON_DUTY)
  await time.passes(2 * MINUTE)
  expect(await log()).toBe('off 0-8, on 8-8:01')
})
