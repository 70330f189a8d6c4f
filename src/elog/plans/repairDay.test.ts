import { expect, test } from 'vitest'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, instantOf } from '../../core/time/clock.ts'
import { FUEL, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { setAuthority } from '../rows/authority.ts'
import { saidAt } from '../rows/claim.ts'
import { HEARD } from '../rows/heard.ts'
import { hasNote, SHORT_HAUL_16 } from '../rows/notes.ts'
import { at, DAY, row, rowsOf, textOf } from '../testing/testLog.ts'
import { type Around, repairDay } from './repairDay.ts'

const place = { lat: '27.5', lon: '-99.5', city: 'Laredo', state: 'TX', citydist: 'Laredo, TX -- 2 Miles N' }
const past: Around = {
  place,
  day: DAY,
  isOver: true,
  until: at('24'),
  duty: OFF_DUTY,
  assetid: 5,
  presentSince: Infinity,
  untold: [],
}
const today: Around = { ...past, isOver: false, until: at('14'), duty: ON_DUTY }

test.each([
  { fault: 'holes', day: 'on 6-8, drive 9-10', after: 'off 0-6, on 6-9, drive 9-10, on 10-24' },
  { fault: 'its last minutes missing', day: 'drive 0-23:56', after: 'drive 0-23:56, on 23:56-24' },
  { fault: 'an end after midnight', day: 'off 0-25, pc 0-25', after: 'off 0-24, pc 0-24' },
  { fault: 'a row of the next one', day: 'off 0-24, drive 25-26', after: 'off 0-24, drive 25-26' },
  { fault: 'no duty', day: '', after: 'off 0-24' },
  { fault: 'driving inside on duty', day: 'on 0-24, drive 9-10', after: 'on 0-9, drive 9-10, on 10-24' },
  { fault: 'a minute of overlap', day: 'sleep 0-8, on 7:59-24', after: 'sleep 0-7:59, on 7:59-24' },
  {
    fault: "the driver's driving over the device's",
    day: 'drive* 0-24, drive 9-10',
    after: 'drive* 0-9, drive 9-10, drive* 10-24',
  },
  {
    fault: "the driver's driving over the office's",
    day: 'drive* 0-24, drive^ 9-10',
    after: 'drive* 0-9, drive^ 9-10, drive* 10-24',
  },
  { fault: 'a hole in its driving', day: 'drive 0-9, drive 10-24', after: 'drive 0-9, on 9-10, drive 10-24' },
  {
    fault: 'a yard move in two rows',
    day: 'on 0-2, yard 0-2, on 2-24, yard 2-24',
    after: 'on 0-24, yard 0-24',
  },
  {
    fault: 'a yard that he has left while he was on duty, and a hole',
    day: 'on@0 0-2, yard 0-2, on@0 2-23',
    after: 'on 0-2, yard 0-2, on 2-24',
  },
  { fault: 'an equal row twice', day: 'off 0-24, off 0-24', after: 'off 0-24' },
  {
    fault: 'two fuel stops in a second',
    day: 'on 0-24, fuel 9-9, fuel 9-9, fuel 10-10',
    after: 'on 0-24, fuel 9-9, fuel 10-10',
  },
  { fault: 'a yard move off duty', day: 'on 0-11, off 11-24, yard 10:30-11:30', after: 'on 0-11, off 11-24' },
  {
    fault: 'driving inside a yard move',
    day: 'on 0-24, yard 0-24, drive 9-10',
    after: 'on 0-9, yard 0-9, drive 9-10, on 10-24, yard 10-24',
  },
  {
    fault: 'a yard move within plain on duty',
    day: 'on 0-24, on 8-9, yard 8-9',
    after: 'on 0-8, on 8-9, yard 8-9, on 9-24',
  },
  { fault: 'a duty without length', day: 'off 0-24, drive 9-9', after: 'off 0-24' },
  { fault: 'one duty in two rows', day: 'off 0-2, off 2-24', after: 'off 0-24' },
  {
    fault: 'two special moves that begin together',
    day: 'on 0-24, yard 0-2, yard 0-24',
    after: 'on 0-24, yard 0-24',
  },
])('a past day with $fault', ({ day, after }) => {
  expect(textOf(repairDay(rowsOf(day), past))).toBe(after)
})

test.each([
  { since: '0', holds: 'went on while his phone slept', after: 'on 0-24' },
  // The carrier may still have the duty with which he ended his work.
  { since: '9', holds: 'ended, and the phone has lost what followed', after: 'on 0-9, on 9-24' },
])('work until 9 $holds, if he is on his present duty since $since', ({ since, after }) => {
  const work = row('on 0-9', { uploaded: HEARD })
  expect(textOf(repairDay([work], { ...past, presentSince: at(since) }))).toBe(after)
})

test.each([
  { day: 'off 0-2, off* 2-24', why: 'the driver entered one' },
  { day: 'off 0-2, off 2-24, pc 2-24', why: 'one is personal conveyance' },
])('neighbours stay apart where $why', ({ day }) => {
  expect(textOf(repairDay(rowsOf(day), past))).toBe(day)
})

test.each(['off 0-24, pc 20-21', 'on 0-24, yard 0-1, yard 10-10:30'])(
  'no special move grows in "%s"',
  (day) => {
    expect(textOf(repairDay(rowsOf(day), past))).toBe(day)
  },
)

test('neighbours stay apart where their notes or exemptions differ, and join where only marks do', () => {
  const notes = ['Loading', 'Manual Edit, loading ', 'Unloading', 'Unloading']
  const rows = rowsOf('on 0-6, on 6-12, on 12-18, on 18-24').map((duty, index) => ({
    ...duty,
    reason: notes[index],
  }))
  rows[3].authority = setAuthority('', { waitTime: 'W' })
  expect(textOf(repairDay(rows, past))).toBe('on 0-12, on 12-18, on 18-24')
})

test('what goes on in a yard without a note joins the duty that has one', () => {
  const [noted, ...others] = rowsOf('on 0-6, yard 0-24, on 6-24')
  expect(textOf(repairDay([{ ...noted, reason: 'Loading' }, ...others], past))).toBe('on 0-24, yard 0-24')
})

test('today is told only up to its last row, and from its eleventh minute on', () => {
  expect(textOf(repairDay(rowsOf('off 0-8'), today))).toBe('off 0-8')
  expect(textOf(repairDay(rowsOf('drive 0-23:59'), { ...today, until: at('24') }))).toBe('drive 0-23:59')
  expect(textOf(repairDay([], today))).toBe('on 0-14')
  expect(repairDay([], { ...today, until: DAY })).toEqual([])
})

test('a rest of the day before goes on until the first duty of today, and nobody has said anything new', () => {
  const before = row('sleep@20 20-24', {}, dayDelta(DAY, -1))
  const [rest] = repairDay(rowsOf('sleep@-4 1-5'), { ...today, before })
  expect(textOf([rest])).toBe('sleep 0-5')
  expect(saidAt(rest)).toBe(at('-4'))
})

test.each([
  { month: 3, day: 8, hours: 23 },
  { month: 11, day: 1, hours: 25 },
])('a whole past day off duty is marked, also one of $hours hours', ({ hours, ...date }) => {
  const day = instantOf({ year: 2026, ...date })
  expect(repairDay(rowsOf('fuel 9-9', day), { ...past, day, until: dayDelta(day, 1) })).toMatchObject([
    { endtime: day + hours * HOUR, forceoff: 1, assetid: 5 },
    { status: FUEL, forceoff: 1 },
  ])
})

test('a day loses that mark once anything is known of it', () => {
  const repaired = repairDay([row('off 0-24', { forceoff: 1 }), row('drive 9-10')], past)
  expect(repaired.map(({ forceoff }) => forceoff)).toEqual([0, 0, 0])
})

test('a first row without a place takes the one beside it, or where the day began', () => {
  const second = { ...place, city: 'Cotulla' }
  expect(repairDay([row('off 0-6'), row('on 6-24', second)], past)[0]).toMatchObject(second)
  expect(repairDay([row('off 0-24')], past)[0]).toMatchObject(place)
})

test('the 16-hour exception of one row counts for the whole day', () => {
  const claimed = { reason: `|${SHORT_HAUL_16}| `, authority: setAuthority('', { long16: 'S' }) }
  const repaired = repairDay([row('off 0-6', claimed), row('on 6-24', { reason: 'Loading' })], past)
  expect(repaired.map(({ reason }) => hasNote(reason, SHORT_HAUL_16))).toEqual([true, true])
})
