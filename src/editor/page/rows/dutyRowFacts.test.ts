/*
 * Checks what a log row offers the driver and what it tells about itself. The rows are built once
 * through dayView; each case then changes settings or the log's state around them, and the names
 * of the offered actions are joined into one string for comparison with the table. The last test
 * checks how a regulation's note is parted from the driver's own words.
 */
import { beforeEach, expect, test } from 'vitest'
import { setConfigID } from '../../../config/settings.ts'
import { build, buildOf } from '../../../core/build.ts'
import { CANADIAN_RULES, US_RULES } from '../../../core/cycles.ts'
import { resetRecords } from '../../../core/record.ts'
import { HOUR } from '../../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../core/time/clock.ts'
import { dayView } from '../../../elog/day/dayView.ts'
import { newRow } from '../../../elog/rows/newRow.ts'
import { countryFilterNotes } from '../../../elog/rows/notes.ts'
import { eLogData } from '../../../records/log/eLogData.ts'
import {
  BY_DRIVER,
  DRIVING,
  type NewElogRow,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  RECORDED,
} from '../../../records/log/elogRow.ts'
import { hoursLeft } from '../../../records/log/hoursLeft.ts'
import { dutyMarks, lacksNote, mayEditDuty, mayEditOdometer, mayInspect, timeText } from './dutyRowFacts.ts'

const surroundings = { inspections: [], countryOf: () => 'US', countsWaitTime: true }
const span = { starttime: todayMidnight(), endtime: todayMidnight() + HOUR }
/**
 * Builds a day that starts with an off-duty hour from midnight and answers with its first item.
 * Fields in `row` replace these defaults, and each status in `moves` adds a row over the same
 * hour, which is how `visits` gets its special move.
 */
const itemOf = (row: Partial<NewElogRow>, ...moves: number[]) =>
  dayView(
    [
      newRow({ status: OFF_DUTY, ...span, ...row }),
      ...moves.map((status) => newRow({ status, ...span })),
    ].map((row, rowid) => ({ ...row, rowid })),
    surroundings,
  ).items[0]

// The cases change settings, the certified flag and the shown day, so all of it is put back before
// each one. Cases that expect "odometer" without the older rule need NO_DEVICE, which a connection
// of 0 gives.
beforeEach(() => {
  resetRecords()
  Object.assign(build, buildOf({}))
  setConfigID('ENABLE_ENGINE_CONNECTION', 0)
})

const recorded = itemOf({ status: DRIVING, eventstatus: RECORDED })
const entered = itemOf({ status: DRIVING, eventstatus: BY_DRIVER })
const unloads = itemOf({ status: ON_DUTY, eventstatus: RECORDED })
const visits = itemOf({ eventstatus: RECORDED }, PERSONAL_CONVEYANCE)

const certified = () => (eLogData.logIsSigned = true)
/**
 * Makes isDateAOBRD true for the shown day, so even recorded driving can be edited.
 */
const underOldRule = () => setConfigID('ALLOW_DRIVE_UPDATE', 1)
const hidesOrigin = () => setConfigID('HIDE_M', 1)
/**
 * Fifteen days back counts as a past edit. That takes away only the inspection, because
 * mayEditDuty and mayEditOdometer don't ask how old the day is.
 */
const longAgo = () => (eLogData.currentLogDate = dayDelta(todayMidnight(), -15))
const withDevice = () => setConfigID('ENABLE_ENGINE_CONNECTION', 4)

// `offers` lists the names in the order of the keys of `offered`. For `visits` the status is off
// duty, so "inspect" is absent, while its move without a note adds "missingNote".
test.each([
  { what: 'recorded driving', item: recorded, offers: 'odometer' },
  {
    what: 'recorded driving under the older rule',
    item: recorded,
    when: underOldRule,
    offers: 'edit odometer',
  },
  { what: 'driving that the driver entered', item: entered, offers: 'edit odometer' },
  { what: 'the same where nobody sees who entered it', item: entered, when: hidesOrigin, offers: 'odometer' },
  { what: 'work', item: unloads, offers: 'edit inspect odometer' },
  { what: 'work where a device tells the odometer', item: unloads, when: withDevice, offers: 'edit inspect' },
  { what: 'work of long ago', item: unloads, when: longAgo, offers: 'edit odometer' },
  { what: 'personal use without a note', item: visits, offers: 'edit missingNote odometer' },
  { what: 'work of a certified day', item: unloads, when: certified, offers: '' },
  { what: 'personal use of a certified day', item: visits, when: certified, offers: '' },
])('$what: $offers', ({ item, when, offers }) => {
  // Must run before `offered` is built, because the functions read settings and log state at the
  // moment of the call.
  when?.()
  const offered = {
    edit: mayEditDuty(item),
    inspect: mayInspect(item),
    missingNote: lacksNote(item),
    odometer: mayEditOdometer(),
  }
  const names = Object.entries(offered).flatMap(([name, isOffered]) => (isOffered ? [name] : []))
  expect(names.join(' ')).toBe(offers)
})

test('a row tells who entered it, its special move, its start and its length', () => {
  expect(dutyMarks(entered)).toEqual(['M: by hand'])
  expect(dutyMarks(visits)).toEqual(['Personal'])
  expect(timeText(unloads)).toBe('Midnight | 1:00')
})

test.each([US_RULES, CANADIAN_RULES] as const)(
  'each regulation’s note stands by itself, above the driver’s own: rules of %i',
  (country) => {
    hoursLeft.ruleCountry = country
    // The same note stands in `violation` and at the head of `reason`. It must appear once,
    // without its bars, on a line of its own.
    const note = '|Deferral, 2 hours|'
    const item = { reason: `${note} Waited at the dock`, violation: note }
    expect(countryFilterNotes(item)).toBe('Deferral, 2 hours\nWaited at the dock')
  },
)
