/*
 * Checks which minutes of a truck's movement the driver's log leaves unexplained, which position
 * such a stretch carries, and what span it takes when it goes into a log. Logs and movement are
 * written as short clock texts and turned into rows and records. The results are turned back into
 * such texts, so that they can be compared with the expected ones.
 */
import { expect, test } from 'vitest'
import type { Span } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { at, DAY, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { minutesOf, recordAt, recordsOf, TRUCK } from '../../engine/upkeep/testing/records.ts'
import type { UnassignedDrive } from '../../records/log/unassignedDriving.ts'
import { placeOfStretch } from './missedDriving.ts'
import { unidentifiedStretches } from './stretches.ts'

/**
 * Status 2 makes `textOf` write a span as a drive. That word is cut again, so an expected value is
 * bare times, and no span gives an empty text.
 */
const spansText = (spans: Span[]) =>
  textOf(spans.map((span) => newRow({ ...span, status: 2 }))).replaceAll('drive ', '')
const LATE = 'on 0-10:05, drive 10:05-11'
const FARMING = { reason: '|Agriculture Exemption 395.1(k)|' }

// A record counts for its whole minute: the usual ones from 10:00 to 10:20 make a trip until
// 10:21. A stretch must be longer than three minutes, but right beside the driver's own drive more
// than one is enough. So 10-10:02 is found there, and 10:20-10:21 isn't. A stop splits the trip
// from five minutes on: after a trip that ends at 10:02, a record at 10:06 still belongs to it,
// and one at 10:07 doesn't.
test.each([
  { when: 'he is off duty', log: 'off 0-24', found: '10-10:21' },
  { when: 'it lasted three minutes', log: 'on 0-24', moving: '10-10:02', found: '' },
  { when: 'his own drive begins a minute late', log: 'on 0-10:01, drive 10:01-11', found: '' },
  { when: 'it begins two minutes late', log: 'on 0-10:02, drive 10:02-11', found: '10-10:02' },
  { when: 'his own drive has gone on', log: 'drive 10-10:19, on 10:19-11', found: '10:19-10:21' },
  { when: 'its last minute is halved', log: 'drive 10-10:20, on 10:20-11', found: '' },
  { when: 'he moves in the yard', log: 'on 0-24, yard 10:05-10:10', found: '10-10:05, 10:10-10:21' },
  { when: 'it is personal conveyance', log: 'off 0-24, pc 9-11', found: '' },
  { when: 'the truck stops for 4 minutes', moving: '10-10:01, 10:06', found: '10-10:07' },
  { when: 'it stops for 5', moving: '10-10:01, 10:07-10:08', minimum: 0, found: '10-10:02, 10:07-10:09' },
  { when: 'the first record is alone', moving: '10, 10:07-10:08', minimum: 0, found: '10:07-10:09' },
  {
    when: 'he logs a stop of 4 minutes himself',
    log: 'on 0-10, drive 10-10:06, on 10:06-10:10, drive 10:10-11',
    moving: '10-10:05, 10:10-10:20',
    found: '',
  },
  { when: 'he drove another truck', log: LATE, tractor: 124, found: '10-10:21' },
  { when: 'he changed trucks later', log: LATE, tractor: 124, row: { assetid: TRUCK }, found: '10-10:05' },
  { when: 'he named his truck after the drive', log: LATE, row: { assetid: 124 }, found: '10-10:05' },
  { when: 'his log names no truck', log: LATE, tractor: 0, found: '10-10:05' },
  { when: 'the records name none', log: LATE, truck: 0, found: '10-10:05' },
  { when: 'only his rows name another', log: LATE, tractor: 0, row: { assetid: 124 }, found: '10-10:21' },
  { when: 'he farms', log: 'off 0-24', row: FARMING, isFarmer: true, tractor: 124, found: '' },
  { when: 'he is no farmer', log: 'off 0-24', row: FARMING, found: '10-10:21' },
])('unidentified driving, when $when', (given) => {
  const {
    moving = '10-10:20',
    log = '',
    truck = TRUCK,
    tractor = TRUCK,
    isFarmer = false,
    minimum = 3,
  } = given
  const rows = rowsOf(log).map((row) => ({ ...row, ...given.row }))
  const driversDay = { day: DAY, rows, tractor, isFarmer, minimum }
  const found = unidentifiedStretches(recordsOf(moving, { assetid: truck }), driversDay)
  expect(spansText(found.map(({ startTime, endTime }) => ({ starttime: startTime, endtime: endTime })))).toBe(
    given.found,
  )
})

test.each([
  {
    device: 'knows its position from the third minute on',
    log: 'off 0-24',
    blind: [0, 1],
    place: '37.02',
  },
  {
    device: 'knows none on the stretch',
    log: 'off 0-10, drive 10-10:05, on 10:05-10:15, drive 10:15-11',
    blind: [5, 6, 7, 8, 9, 10, 11, 12, 13, 14],
    place: '37.04',
  },
])('a stretch tells where the truck set off, when its device $device', ({ log, blind, place }) => {
  // The latitude tells the minute: 37.02 is the third. A latitude of 0 counts as no position. In
  // the second case the blind minutes are just those of the stretch, 10:05-10:15, so the last
  // position before it, that of 10:04, is expected.
  const records = minutesOf('10-10:20').map((time, minute) =>
    recordAt(time, blind.includes(minute) ? { lat: 0, lon: 0 } : { lat: 37 + minute / 100, lon: -94 }),
  )
  const driversDay = { day: DAY, rows: rowsOf(log), tractor: TRUCK, isFarmer: false, minimum: 3 }
  const found = unidentifiedStretches(records, driversDay)
  expect(found.map(({ lat }) => lat)).toEqual([place])
})

// Where off duty goes on, the added drive gets one minute more, until 10:22. It ends at 10:21 if
// driving or personal conveyance begins then, or if the log ends. There is no place for it if a
// drive already has its first minutes, or if the log ends earlier.
test.each([
  { log: 'off 0-24', added: '10-10:22' },
  { log: 'on 0-10:21, drive 10:21-11', added: '10-10:21' },
  { log: 'off 0-24, pc 10:21-11', added: '10-10:21' },
  { log: 'off 0-10:21', added: '10-10:21' },
  { log: 'on 0-9, drive 9-10:10, on 10:10-24', added: '' },
  { log: 'off 0-9', added: '' },
])('the stretch 10-10:21 goes into "$log" as "$added"', ({ log, added }) => {
  const place = placeOfStretch(rowsOf(log), { startTime: at('10'), endTime: at('10:21') } as UnassignedDrive)
  expect(spansText(place ? [place] : [])).toBe(added)
})
