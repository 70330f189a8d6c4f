/*
 * The texts that go out beside a position are compared whole, as their readers find items by place
 * and an item too many or too few would shift the rest. The records are reset and the clock is set
 * before each test, and each test then fills in the records step by step. The first test covers
 * person and hours, the second the engine.
 */
import { beforeEach, expect, test } from 'vitest'
import { steppedTime } from '../../../sim/time.ts'
import { setPeopleID, setUserKey } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { setHomeTimeZone } from '../../core/time/clock.ts'
import { deviceSpoke, linkOpened } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { duty } from '../../records/log/duty.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { extrasAtStart, getPostKey, pingExtras } from './postFields.ts'

beforeEach(() => {
  setHomeTimeZone(-6, false)
  steppedTime('2026-05-04T08:00')
  resetRecords()
})

function signIn(): void {
  setPeopleID(7)
  setUserKey('k3wT9xQa')
}

/**
 * Home is six hours behind UTC, five in summer, so 08:00 on the stepped clock is 13:00 UTC. The
 * text carries seconds, hence the division.
 */
const NOW = Date.UTC(2026, 4, 4, 13) / 1000
/**
 * Only the driving hours differ between the two countries, which shows whose rules a text was made
 * from.
 */
const hours = (drive: number) => ({
  driveHoursRemaining: drive,
  shiftHoursRemaining: 8 * HOUR,
  cycleHoursRemaining: 61 * HOUR + 30 * MINUTE,
  lastCycleReset: Date.UTC(2026, 4, 1, 11),
})

test('a position tells whose it is, and what the rules of the country leave him', () => {
  // With the pairing ping on, nobody is -100. Turned off below, the plain id of nobody, -1, takes
  // its place.
  expect(getPostKey()).toBe('1,,-100')
  tabletPair.pingMinutes = 0
  expect(getPostKey()).toBe('1,,-1')
  signIn()
  // He is signed in, but his driving hours are still unknown, so the text ends after his id.
  expect(getPostKey()).toBe('1,k3wT9xQa,7')

  setLastPosition({ lat: 41.5, lon: -93.6 })
  Object.assign(hoursLeft.us, hours(5 * HOUR + 7 * MINUTE))
  Object.assign(hoursLeft.canadian, hours(6 * HOUR))
  hoursLeft.nextBreak = 90 * MINUTE
  expect(getPostKey()).toBe(`1,k3wT9xQa,7,US,${NOW},5:07,8:00,61:30,1:30,05/01/2026 06:00:00`)
  // An exempt driver owes no break, so 1:30 becomes a bare 0 while the other hours stay.
  agExemption.currExempt = true
  expect(getPostKey()).toContain('61:30,0,')
  setLastPosition({ lat: 52 })
  // The break is 0 in Canada whatever nextBreak holds. The cycle reset at 11:00 UTC reads 06:00 at
  // home.
  expect(getPostKey()).toBe(`1,k3wT9xQa,7,CA,${NOW},6:00,8:00,61:30,0,05/01/2026 06:00:00`)
})

test('the engine speaks beside each position as far as it is there', () => {
  duty.currentDuty = ON_DUTY
  // Without an odometer the start sends fixed zeros around the duty, while a ping leaves odometer
  // and reading time empty.
  expect([extrasAtStart(), pingExtras()]).toEqual(['0,0,0,0,3,0', '0,0,,0,3,'])
  Object.assign(routeData, { routeODEnd: 412618, routeTractorID: 12 })
  Object.assign(obdData, {
    lastTruckSpeed: 61,
    rawSpeed: 62,
    lastTruckRpm: 1400,
    lastTruckDistanceTimeStamp: 5999,
  })
  // The odometer was read at 5999 ms, which is rounded down to second 5. No device talks yet, so
  // the ping takes the phone's speed, 0, and no rpm.
  expect([extrasAtStart(), pingExtras()]).toEqual(['61,1400,412618,12,3,5', '0,0,412618,12,3,5'])
  linkOpened('Bluetooth LE')
  deviceSpoke()
  // Now that the device talks, the ping takes the raw speed, 62, and not the last truck speed of
  // 61.
  expect(pingExtras()).toBe('62,1400,412618,12,3,5')
})
