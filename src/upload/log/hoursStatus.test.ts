/*
 * Checks the text of hours that goes to the office. Most tests fill the shared records, call
 * `hoursStatus` and compare single parts of the text, split at its bars. The last one runs a phone
 * against a simulated carrier and reads the text out of the requests that arrive there. The
 * records are shared by all tests, so they are reset and given the same American hours before
 * each.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { unpack } from '../../../sim/carrier/envelope.ts'
import { steppedTime } from '../../../sim/time.ts'
import { setConfigID } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { instantOf, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { queueAgain } from '../../elog/wholeDays.ts'
import { showHours } from '../../hos/violations.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { eLogData, type Violation } from '../../records/log/eLogData.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import uploadFolder from '../start.ts'
import { hoursStatus } from './hoursStatus.ts'
import { uploadELD } from './logUpload.ts'

setHomeTimeZone(-6, false)
const NOON = instantOf({ year: 2024, month: 6, day: 12, hour: 12 })

const violation = (desc: string, country: 0 | 1): Violation => ({
  desc,
  startViolation: NOON,
  endViolation: NOON + HOUR,
  reason: '',
  country,
  countryLocationStart: country ? 'CA' : 'US',
  countryLocationEnd: country ? 'CA' : 'US',
})

// Only the American hours are filled in. The Canadian ones stay unknown, which is why the tests
// expect 0:00 and an empty reset for them.
beforeEach(() => {
  resetRecords()
  Object.assign(hoursLeft.us, {
    driveHoursRemaining: 5.5 * HOUR,
    shiftHoursRemaining: 8 * HOUR,
    cycleHoursRemaining: 61 * HOUR,
    lastCycleReset: NOON,
  })
})

test('the office reads hours, resets, violations and the agriculture distance, each closed by a bar', () => {
  eLogData.currentDayViolations = [
    violation('11 hours', 0),
    violation('13 hours', 1),
    violation('14 hours', 0),
  ]
  // Seven texts give eight parts, as the last bar has nothing behind it. The fourth is empty
  // because no Canadian reset is known, and the seventh has the number for an unknown distance and
  // six empty fields.
  expect(hoursStatus().split('|')).toEqual([
    'Drive hours remaining:  5:30, Shift hours remaining: 8:00, Cycle hours remaining: 61:00',
    'Drive hours remaining:  0:00, Shift hours remaining: 0:00, Cycle hours remaining: 0:00',
    'Last Cycle Reset: 06/12/2024 12:00:00',
    '',
    '11 hours,14 hours',
    '13 hours',
    '99999999,,,,,,',
    '',
  ])
})

test.each([
  ['the rules of 2020', 0, 90 * MINUTE, 'Driving time remaining before required break 1:30'],
  ['the older rules', Number.MAX_SAFE_INTEGER, NOON, 'Required break before driving after 12:00 PM'],
])('the next break is told as %s count it', (_, since, nextBreak, text) => {
  // The setting decides how `nextBreak` is read: as a duration under the new rules, so that 90
  // minutes become 1:30, or as a moment under the older ones, so that noon becomes 12:00 PM.
  setConfigID('NEW_2020_RULES', since)
  hoursLeft.nextBreak = nextBreak
  expect(hoursStatus().split('|')[0]).toMatch(new RegExp(`, ${text}$`))
})

test('a farm driver who is exempt owes no break, and the office reads why', () => {
  build.agriculture = 1
  // The name has both separators of the text. Each becomes a space beside those already there, so
  // two spaces follow "Ott" and three follow "Sons".
  const source = { lat: 37.1, lon: -94.5, at: NOON, name: 'Ott, Sons | Grain', jobId: 314 }
  Object.assign(agExemption, { manualExemption: true, agDist: 40, source })
  // A break is set so that its absence from the text comes from the exemption, and not from a
  // missing value.
  hoursLeft.nextBreak = HOUR
  const parts = hoursStatus().split('|')
  expect(parts[0]).toMatch(/hours remaining: 61:00, Agriculture Exemption - 40 Air Miles$/)
  expect(parts[6]).toBe(`40,37.1,-94.5,${NOON},Ott  Sons   Grain,314,`)
})

test('who needs no Canadian cycle has none left to tell', () => {
  setConfigID('CANADA_CYCLE_SELECTION', 8)
  expect(hoursStatus().split('|')[1]).toMatch(/, Cycle hours not required$/)
})

test('an office that was told no hours learns them as soon as they are known', async () => {
  const time = steppedTime('2024-06-12T18:00')
  const carrier = openCarrier()
  const phone = await driverPhone(carrier)
  const told: unknown[] = []
  // Notes the status of each request before the carrier answers it. Requests without one leave an
  // undefined entry, which `findLast(Boolean)` passes over.
  phone.http.server = (url, body) => {
    told.push(unpack(body).fields.ELDSTATUS)
    return carrier.answer(url, body)
  }
  signIn(carrier.driver('Dale'))
  uploadFolder.listen()
  const rest = newRow({ status: OFF_DUTY, starttime: todayMidnight(), endtime: Date.now() })
  await changeDay(todayMidnight(), () => ({ ...NO_CHANGE, inserts: [rest] }))
  void uploadELD('test')
  await time.passes(MINUTE)
  showHours()
  await queueAgain(todayMidnight(), todayMidnight())
  await uploadELD('test')
  expect(told.findLast(Boolean)).toMatch(/^Drive hours remaining: {2}0:00/)

  // No upload is asked for after this line: the change of the hours must bring one by itself
  // within a second.
  hoursLeft.us.driveHoursRemaining = 11 * HOUR
  await time.passes(SECOND)
  expect(told.findLast(Boolean)).toMatch(/^Drive hours remaining: {2}11:00/)
})
