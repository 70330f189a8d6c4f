import { beforeEach, expect, test, vi } from 'vitest'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { calendarOf, todayMidnight } from '../../core/time/clock.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { routeData } from '../../records/route/routeData.ts'
import { db } from '../db.ts'
import { getConfigID, type Settings } from '../settings.ts'
import { clearSignIn, getPeopleID, getUserID, getUserKey } from '../signIn.ts'
import { loadSettings, settingsLoaded } from './loadSettings.ts'

const CENTRAL = -5
const ARIZONA = -8

beforeEach(async () => {
  await emptyPhone(-1)
  return cancelAll
})

/** The app starts on what an earlier run has left, and tells how that run ended. */
async function start(left: Settings = {}) {
  const rows = Object.entries({ HOME_TIMEZONE: CENTRAL, ...left }).map(([key, value]) => [key, String(value)])
  await db.writeAll('INSERT INTO settings (cfgid, value) VALUES (?, ?)', rows)
  const told = vi.fn()
  const stop = settingsLoaded.on(told)
  await loadSettings()
  stop()
  return told.mock.calls[0][0]
}

const rowsOf = (key: string) => db.read('SELECT value FROM settings WHERE cfgid = ?', [key])

test('a first start gives every setting one row, with its first value where it has one', async () => {
  await start()
  const rows = await db.read<{ cfgid: string }>('SELECT cfgid FROM settings')
  expect(new Set(rows.map(({ cfgid }) => cfgid)).size).toBe(rows.length)
  expect(await rowsOf('GPS_MOTION_MINIMUM_DISTANCE')).toEqual([{ value: 0.25 }])
  expect(await rowsOf('MAX_HOURS_CLOCKEDIN')).toEqual([{ value: 14 }])
  expect(await rowsOf('MODEM_NAME')).toEqual([{ value: null }])
  expect(getConfigID('MODEM_NAME')).toBeUndefined()
})

test.each<[Settings, unknown]>([
  [{ CYCLE: '7' }, 7],
  [{ CYCLE: '' }, 1],
  [{ RESTART_CYCLE: '' }, 0],
  [{ METRIC: 'undefined' }, 1],
  [{ METRIC: 'NaN' }, 1],
  [{ CURRENT_LANGUAGE: 'undefined' }, 'English'],
  [{ ENABLE_ENGINE_CONNECTION: 'true' }, 1],
  [{ ENABLE_ENGINE_CONNECTION: '4' }, 3],
  [{ AUTO_NIGHT_DETECT: 'true' }, 0],
  [{ ALLOW_YARD: 'false' }, 0],
  [{ DETECT_ACCEL_MOTION_VALUE: '0.2' }, 0.2],
  [{ CURRENTLY_IN_INSPECT_MODE: 1 }, 1],
  [{ HOME_TIMEZONE: 77 }, 9999],
])('%j starts as %j', async (left, value) => {
  await start(left)
  expect(getConfigID(Object.keys(left)[0] as keyof Settings)).toBe(value)
})

test.each([
  { left: 'driving', CURRENT_DUTY: 2, away: 5 * MINUTE, becomes: 2 },
  { left: 'driving', CURRENT_DUTY: 2, away: 7 * MINUTE, becomes: 3 },
  { left: 'driving', CURRENT_DUTY: 2, away: 59 * MINUTE, becomes: 3 },
  { left: 'on duty', CURRENT_DUTY: 3, away: HOUR - MINUTE, becomes: 3 },
  { left: 'on duty', CURRENT_DUTY: 3, away: HOUR + MINUTE, becomes: 0 },
  { left: 'in the sleeper', CURRENT_DUTY: 1, away: 9 * HOUR, becomes: 1 },
])('$left, $away ms ago: duty $becomes', async ({ CURRENT_DUTY, away, becomes }) => {
  const LAST_TIME_IN_APP = Date.now() - away
  const run = await start({
    CURRENT_DUTY,
    CHOSEN_DUTY: CURRENT_DUTY,
    LAST_TIME_IN_APP,
    LAST_MOTION_STATE: 1,
    CLOCK_IN_DAY: 1_700_000_000_999,
  })
  expect(duty).toMatchObject({
    chosenDuty: CURRENT_DUTY,
    currentDuty: becomes,
    dayClockedIn: becomes > 1,
  })
  const hasDriven = CURRENT_DUTY === 2
  expect(run).toEqual({ lastTimeInApp: LAST_TIME_IN_APP, hasDriven, endedInInspection: false })
  expect(await rowsOf('CURRENT_DUTY')).toMatchObject([
    { value: becomes === CURRENT_DUTY ? `${becomes}` : becomes },
  ])
})

test('a run under a clock that was behind is no pause: the log was told until then', async () => {
  const [LAST_TIME_IN_APP, NEWEST_LOG_MINUTE] = [Date.now() - 92 * MINUTE, Date.now() - 2 * MINUTE]
  await start({ CURRENT_DUTY: 3, LAST_TIME_IN_APP, NEWEST_LOG_MINUTE })
  expect(duty.currentDuty).toBe(3)
})

test('a duty status that is none comes from the log', async () => {
  await db.write(
    'INSERT INTO elog (peopleid, status, starttime) VALUES (41, 0, 1), (41, 1, 2), (41, 21, 3), (7, 3, 4)',
  )
  await start({ CURRENT_DUTY: 9, PERSON_ID: 41 })
  expect(duty.currentDuty).toBe(1)
})

test.each([
  { move: 'a yard move on duty', SPECIAL_MOVE_TYPE: 1, CURRENT_DUTY: 3, stays: 1 },
  { move: 'a yard move while driving', SPECIAL_MOVE_TYPE: 1, CURRENT_DUTY: 2, stays: 0 },
  { move: 'personal conveyance off duty', SPECIAL_MOVE_TYPE: 2, CURRENT_DUTY: 0, stays: 2 },
  { move: 'personal conveyance on duty', SPECIAL_MOVE_TYPE: 2, CURRENT_DUTY: 3, stays: 0 },
])('$move starts as $stays', async ({ SPECIAL_MOVE_TYPE, CURRENT_DUTY, stays }) => {
  await start({ SPECIAL_MOVE_TYPE, CURRENT_DUTY, LAST_TIME_IN_APP: Date.now() })
  expect(duty.moveType).toBe(stays)
})

test('the driver stays signed in, and his key leaves the table for the secret store', async () => {
  await start({ USERID: 41, USER_KEY: 'Zk3', PERSON_ID: 41, HOME_TIMEZONE: ARIZONA })
  expect([getUserID(), getUserKey(), getPeopleID()]).toEqual(['41', 'Zk3', 41])
  expect(await rowsOf('USER_KEY')).toEqual([])
  expect(await phone.secrets.get('USER_KEY')).toBe('Zk3')
})

test('a key that another driver was given signs nobody in', async () => {
  await start({ USERID: 41, USER_KEY: 'Zk3', USER_KEY_OF: 7, HOME_TIMEZONE: ARIZONA })
  expect([getUserID(), getUserKey()]).toEqual(['', ''])
})

test('a phone that can no longer read its secrets starts without a sign-in', async () => {
  phone.secrets.get = () => Promise.reject(new Error('no key'))
  await start({ USERID: 41 })
  expect([getUserID(), getUserKey()]).toEqual(['41', ''])
})

test('a phone that can keep no secret starts all the same, and loses no key over it', async () => {
  phone.secrets.set = () => Promise.reject(new Error('storage is full'))
  await start({ USERID: 41, USER_KEY: 'Zk3' })
  expect(getUserKey()).toBe('Zk3')
  expect(await rowsOf('USER_KEY')).toEqual([{ value: 'Zk3' }])

  await clearSignIn()
  expect(await rowsOf('USERID')).toEqual([{ value: '' }])
})

test.each([
  { HOME_TIMEZONE: CENTRAL, hour: 2 },
  { HOME_TIMEZONE: ARIZONA, hour: 0 },
])("the log is kept in the home terminal's time, $HOME_TIMEZONE", async ({ HOME_TIMEZONE, hour }) => {
  await start({ HOME_TIMEZONE })
  expect(calendarOf(Date.UTC(2026, 6, 1, 7)).hour).toBe(hour)
  expect(eLogData.currentLogDate).toBe(todayMidnight())
})

test('without a home terminal the driver has to sign in again', async () => {
  await start({ USERID: 41, USER_KEY: 'Zk3', HOME_TIMEZONE: 9999 })
  expect([getUserID(), getUserKey()]).toEqual(['', ''])
  expect(await rowsOf('USERID')).toEqual([{ value: '' }])
  expect(await phone.secrets.get('USER_KEY')).toBe('')
})

test('the odometer of the last run stays known', async () => {
  await start({ LAST_TRUCK_DISTANCE: 120_345, CURR_MILEAGE: 0 })
  expect([obdData.lastTruckDistance, routeData.currMileage]).toEqual([120_345, null])
})

test('a setting whose rows an earlier build piled up begins anew', async () => {
  await db.write("INSERT INTO settings VALUES ('HIDE_NEW_TRACTOR', 1), ('HIDE_NEW_TRACTOR', 1)")
  await start()
  expect(await rowsOf('HIDE_NEW_TRACTOR')).toEqual([{ value: 0 }])
})

test.each<[Partial<EditionFlags>, Settings]>([
  [{ waste: 1 }, { PASSENGER_CARRYING: 0, SHORT_HAUL_150_AG_EXCEPTION: 0 }],
  [{ passenger: 1 }, { PASSENGER_CARRYING: 1, OIL_WAITING_TIME_EXCEPTION: 0 }],
  [{ agriculture: 1 }, { PASSENGER_CARRYING: '1', SHORT_HAUL_150_AG_EXCEPTION: 1, ENABLE_ECU_RECORDING: 1 }],
  [{ canadaSpecific: 1 }, { RULE_COUNTRY: 1, MAX_YARD_MOVE_SPEED: 32 }],
])('the edition %j decides some settings', async (flags, settings) => {
  Object.assign(build, buildOf(flags))
  await start({ PASSENGER_CARRYING: 1, OIL_WAITING_TIME_EXCEPTION: 'true' })
  for (const [key, value] of Object.entries(settings)) {
    expect(Number(getConfigID(key as keyof Settings)), key).toBe(Number(value))
  }
})
