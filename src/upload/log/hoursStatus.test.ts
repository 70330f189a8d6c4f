import { beforeEach, expect, test } from 'vitest'
import { setConfigID } from '../../config/settings.ts'
import { instantOf, setHomeTimeZone } from '../../core/clock.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR, MINUTE } from '../../core/units.ts'
import { eLogData, type Violation } from '../../records/log/eLogData.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { hoursStatus } from './hoursStatus.ts'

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

beforeEach(() => {
  resetRecords()
  hoursLeft.nextBreak = 0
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
  setConfigID('NEW_2020_RULES', since)
  hoursLeft.nextBreak = nextBreak
  expect(hoursStatus().split('|')[0]).toMatch(new RegExp(`, ${text}$`))
})

test('who needs no Canadian cycle has none left to tell', () => {
  setConfigID('CANADA_CYCLE_SELECTION', 8)
  expect(hoursStatus().split('|')[1]).toMatch(/, Cycle hours not required$/)
})
