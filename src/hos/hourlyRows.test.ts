/*
 * Checks which hourly rows `withHourlyRows` adds, keeps and takes out, and where each new row gets
 * its position from. The sources are tried in order: engine records, the track, then the driving
 * row itself. The drives mostly span 11:00, so a single added row shows which source won.
 */
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { getAuthority, setAuthority } from '../elog/rows/authority.ts'
import type { DayRow } from '../elog/rows/dayRows.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { DRIVING, INTERMEDIATE_LOG } from '../records/log/elogRow.ts'
import { withHourlyRows } from './hourlyRows.ts'
import { toldTrack } from './testing/sampleLog.ts'
import { TUESDAY } from './testing/story.ts'

const at = (hour: number, minute = 0) => TUESDAY + hour * HOUR + minute * MINUTE
/**
 * Position and odometer differ from those of the records, so a fallback to this row can be told
 * apart. The odometer of 5 must not be copied.
 */
const drive = (starttime: number, endtime: number): DayRow =>
  newRow({ status: DRIVING, starttime, endtime, lat: '40', lon: '-90', odometer: 5, assetid: 41 })
const hourly = (hour: number): DayRow =>
  newRow({ status: INTERMEDIATE_LOG, starttime: at(hour), endtime: at(hour) })

const added = (rows: DayRow[]) => rows.filter(({ status }) => status === INTERMEDIATE_LOG)
const hours = (rows: DayRow[]) => added(rows).map(({ starttime }) => (starttime - TUESDAY) / HOUR)

// Neither the start nor the end of driving counts: 10:00 to 12:00 gives only 11. In the last case
// the row at 11 is there already and isn't doubled, while the one at 14 goes.
test.each([
  { driving: [drive(at(9, 20), at(12, 40))], hours: [10, 11, 12] },
  { driving: [drive(at(10), at(12))], hours: [11] },
  { driving: [drive(at(10, 30), at(11))], hours: [] },
  { driving: [drive(at(10, 30), at(11, 1)), hourly(11), hourly(14)], hours: [11] },
])('driving has a row at each whole hour within: $hours', ({ driving, hours: expected }) => {
  expect(hours(withHourlyRows(driving, [], []))).toEqual(expected)
})

// In the first case 11:04 wins: the record at 11:00 is of another truck, and the one at 11:02 has
// an impossible latitude.
test.each([
  {
    from: 'the nearest engine record of his truck',
    records: [
      record(at(10, 55), 40.1),
      record(at(11, 4), 40.2),
      record(at(11, 2), -95),
      record(at(11), 41, 42),
    ],
    is: { lat: '40.2', lon: '-97.5', odometer: 621, engineHours: '12.5' },
  },
  {
    from: 'the earlier of two as near',
    records: [record(at(10, 55), 40.1), record(at(11, 5), 40.2)],
    is: { lat: '40.1', lon: '-97.5', odometer: 621, engineHours: '12.5' },
  },
  {
    from: 'the track, when the engine is silent',
    records: [record(at(10, 50), 40.1)],
    track: toldTrack(at(11, 8), at(11, 9), 'US'),
    is: { lat: '41.5', lon: '-93.6', odometer: 0, engineHours: '0' },
  },
  { from: 'the driving itself', records: [], is: { lat: '40', lon: '-90', odometer: 0, engineHours: '0' } },
])('it tells where the truck was by $from', ({ records, track = [], is }) => {
  const [row] = added(withHourlyRows([drive(at(10), at(12))], track, records))
  const { lat, lon, odometer, authority } = row
  expect({ lat, lon, odometer, engineHours: getAuthority(authority).engineHours }).toEqual(is)
})

// The row at 11:00 takes its place from a record, the one at 12:00 from the driving row. Both must
// lose the name.
test('the name of the place where the driving began is not told of another one', () => {
  const authority = setAuthority('', { direction: 'Joplin, MO -- 1 Miles S' })
  const rows = withHourlyRows([{ ...drive(at(10), at(13)), authority }], [], [record(at(11), 40.1)])
  expect(added(rows).map((row) => getAuthority(row.authority).direction)).toEqual(['', ''])
})

// Leaving out the records differs from passing an empty list: no row is added, yet the stray one
// at 15:00 still goes.
test('while the engine records can not be read, a row waits', () => {
  expect(hours(withHourlyRows([drive(at(10), at(12)), hourly(15)], []))).toEqual([])
})

function record(transtime: number, lat: number, assetid = 41) {
  return { assetid, transtime, iosixstr: `800,90,1000.9,12.5,${lat},-97.5` }
}
