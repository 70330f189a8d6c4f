/*
 * Checks which lines the WARNINGS and NOTICES lists yield for a given state of the records. Each
 * case sets that state in `is` and gives the expected lines as tone and text, and linesNow
 * evaluates the list. The cases share the records and the build, so both are reset before each
 * test, and a case needs to set only what matters to it.
 */
import { beforeEach, expect, test } from 'vitest'
import { setConfigID } from '../../../config/settings.ts'
import { build, buildOf } from '../../../core/build.ts'
import { resetRecords } from '../../../core/record.ts'
import { linesNow } from '../../../core/screen/lines/line.ts'
import { HOUR, MINUTE } from '../../../core/text/units.ts'
import { instantOf, todayMidnight } from '../../../core/time/clock.ts'
import { breakDue } from '../../../hos/violations.ts'
import { uploads } from '../../../records/carrier/uploads.ts'
import { AS_WAITING, duty } from '../../../records/log/duty.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import { hoursLeft } from '../../../records/log/hoursLeft.ts'
import { missingData } from '../../../records/log/missingData.ts'
import { personalConveyance } from '../../../records/log/personalConveyance.ts'
import { setDrives, type UnassignedDrive } from '../../../records/log/unassignedDriving.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { NOTICES } from './notices.ts'
import { WARNINGS } from './warnings.ts'

beforeEach(() => {
  resetRecords()
  // Some cases overwrite fields of the build. It is reset in place, because the modules under test
  // hold this same object.
  Object.assign(build, buildOf({}))
})

/**
 * Returns a setup function, so the shown day is read when the case runs, after the reset, and not
 * while the table is built. The drive starts at the beginning of that day and lasts the given
 * minutes.
 */
const unidentified = (minutes: number) => () => {
  const DRIVEDAY = eLogData.currentLogDate
  const drive = { DRIVEDAY, isInLog: true, startTime: DRIVEDAY, endTime: DRIVEDAY + minutes * MINUTE }
  // The cast covers the fields of a drive that these cases leave out.
  setDrives([drive as UnassignedDrive])
}
const queued = (rows: number) => () => {
  uploads.sendQItems = rows
}
const QUEUE = 'waiting in the queue for transmission, ensure you have an internet connection'

test.each([
  { when: 'nothing is wrong', is: () => undefined, lines: [] },
  {
    when: 'the truck drove 14 minutes without a driver',
    is: unidentified(14),
    lines: ['news: 14 minutes of unidentified driving today, tap to view'],
  },
  {
    when: 'it drove for 15',
    is: unidentified(15),
    lines: ['warning: 15 minutes of unidentified driving today, tap to view'],
  },
  {
    when: 'it did so on the past day that is shown',
    is() {
      // Set before the drive is made, because the drive takes its day from here. The line then
      // names 06/09 and not today.
      eLogData.currentLogDate = instantOf({ year: 2026, month: 6, day: 9 })
      unidentified(14)()
    },
    lines: ['news: 14 minutes of unidentified driving on 06/09, tap to view'],
  },
  {
    when: 'the day is kept under the older recorder rule',
    is() {
      // Fifteen minutes would give a warning, so it is the setting that empties the list.
      unidentified(15)()
      setConfigID('ALLOW_DRIVE_UPDATE', 1)
    },
    lines: [],
  },
  { when: 'a file waits', is: queued(1), lines: [`news: 1 Item ${QUEUE}`] },
  { when: 'files wait', is: queued(3), lines: [`news: 3 Items ${QUEUE}`] },
  {
    when: 'an exempt driver lacks data that an officer would ask for',
    is() {
      setConfigID('CYCLE', 0)
      // This must yield no line of its own: for an exempt driver, only the line that names him so
      // is expected.
      missingData.inspectionIssues = [{ title: 'Missing VIN', msg: '' }]
    },
    lines: ['news: Exempt Driver'],
  },
])('warnings, when $when', ({ is, lines }) => {
  is()
  // The whole list is compared, so a case also fails if a line shows up that it doesn't name.
  expect(linesNow(WARNINGS, undefined).map(({ tone, text }) => `${tone}: ${text}`)).toEqual(lines)
})

/**
 * `breakDue.left` gives the time and the tone, and `nextBreak` tells that a break lies ahead at
 * all. Without remaining driving hours the line would stay away, so five are set.
 */
const breakIn = (left: number) => () => {
  breakDue.left = left
  hoursLeft.nextBreak = left
  hoursLeft.us.driveHoursRemaining = 5 * HOUR
}
/**
 * Runs two setups in this order, so the second can add to the state of the first or overwrite it.
 */
const also = (first: () => unknown, then: () => unknown) => () => {
  first()
  then()
}

test.each([
  {
    when: 'a break is due in two hours',
    is: breakIn(2 * HOUR),
    lines: ['news: * Driving time remaining before required break 2:00'],
  },
  {
    when: 'it is due within the hour',
    is: breakIn(HOUR),
    lines: ['warning: * Driving time remaining before required break 1:00'],
  },
  {
    when: 'the co-driver drives',
    is: also(breakIn(HOUR), () => Object.assign(routeData, { coDriverNotDriving: true })),
    lines: ['news: * Non-Driver/CoDriver Mode, Driving not automatically detected'],
  },
  {
    when: 'the driver is on his break for 10 minutes',
    is: also(breakIn(HOUR), () => {
      // Being on the break silences the line on driving time, although its values are still set.
      hoursLeft.takingBreak = true
      breakDue.isOwed = true
      // Ten of the 30 minutes are over, so 0:20 remain.
      hoursLeft.us.startBreak = Date.now() - 10 * MINUTE
    }),
    lines: ['news: * 0:20 remaining in current 30 minute break'],
  },
  {
    when: 'a Canadian went too far on his own account',
    is() {
      setConfigID('HOME_COUNTRY', 1)
      setConfigID('MAX_CANADIAN_PC_KM', 75)
      // Above the limit of 75, and rounded to 80 in the text.
      personalConveyance.totalPCOdometerForDay = 80.4
    },
    lines: ['warning: * Personal Use for today exceeds the maximum 75 km allowed (80 km)'],
  },
  {
    when: 'a day of the cycle lacks a duty',
    is() {
      hoursLeft.missingDutyDate = instantOf({ year: 2026, month: 6, day: 8 })
    },
    lines: ['warning: * Missing duty entry in this cycle on 06/08/2026'],
  },
  {
    when: 'an oil-field driver waits',
    is() {
      Object.assign(build, buildOf({ ogm: 1 }))
      duty.countsAs = AS_WAITING
    },
    lines: ['news: Vehicle currently Waiting under oil and gas field operations 395.1(d)(2)'],
  },
  {
    when: 'a short-haul driver stays near his terminal',
    is() {
      Object.assign(build, buildOf({ shortHaulDriver: 1 }))
      setConfigID('SHORT_HAUL_100_EXCEPTION', 1)
      // Makes the line read Inside and its tone good. found70 isn't set, so the radius is the 150
      // miles of the 2020 rules, without the words Non-CDL.
      eLogData.isExempt = true
    },
    lines: ['good: Inside 150 Air Mile Exemption (0 miles from Reporting Location)'],
  },
])('notices, when $when', ({ is, lines }) => {
  is()
  // The notices need the time and whether today is shown; the warnings take no such argument. Both
  // are worked out after the setup, so that they fit the records.
  const moment = { now: Date.now(), isToday: eLogData.currentLogDate === todayMidnight() }
  expect(linesNow(NOTICES, moment).map(({ tone, text }) => `${tone}: ${text}`)).toEqual(lines)
})
