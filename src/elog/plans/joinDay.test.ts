import { expect, test } from 'vitest'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { LAST_SERVER_ID } from '../../records/carrier/referenceLists.ts'
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import {
  BY_DRIVER,
  BY_OFFICE,
  CERTIFIED,
  HOURS_DEFERRED,
  OFF_DUTY,
  ON_DUTY,
  SHORT_HAUL_DAY,
} from '../../records/log/elogRow.ts'
import { getAuthority, setAuthority } from '../rows/authority.ts'
import { assumed, isAssumed } from '../rows/claim.ts'
import { HEARD, isWaiting, tellsBeginning, UNHEARD, UNSURE } from '../rows/heard.ts'
import { at, DAY, row, rowsOf, textOf } from '../testing/testLog.ts'
import { joinDay, planJoin } from './joinDay.ts'
import { type Known, withTap } from './joinDuties.ts'

// A star: entered by the driver. A circumflex: by the carrier's office.

/** `before`: the day before, by both copies. `heard`: up to when the carrier had heard the phone's day, "9" or "8:30". */
type Case = { before?: string; phone: string; heard?: string; copy: string; joined: string }

function joined({ before = '', phone, heard = '0', copy }: Case, source: Known['source']): string {
  const until = at(heard)
  const own = rowsOf(phone).map((row) => {
    if (row.endtime <= until && row.starttime < until) return { ...row, uploaded: HEARD }
    return { ...row, uploaded: row.starttime < until ? until : 0 }
  })
  const log = rowsOf(before, dayDelta(DAY, -1))
  const now = Math.max(...own.map(({ endtime }) => endtime))
  return textOf(joinDay(own, rowsOf(copy).map(withoutID), { source, log, now }))
}

const withoutID = ({ rowid, ...row }: ElogRow): NewElogRow => ({ ...row, uploaded: HEARD })

test.each<Case>([
  // The carrier had heard the phone's duty, and tells another one now: somebody has changed it.
  { phone: 'off 0-6, on 6-7', heard: '7', copy: 'off 0-8, drive 8-9', joined: 'off 0-8, drive 8-9' },
  { phone: 'drive 0-6, off 6-9', heard: '6', copy: 'on^ 0-8', joined: 'on^ 0-8, off 8-9' },
  {
    phone: 'on 7-9, fuel 7:10-7:10, fuel 8:30-8:30',
    heard: '8',
    copy: 'on 7-9',
    joined: 'on 7-9, fuel 8:30-8:30',
  },
  // The carrier tells nothing of this day but a rest that began the day before.
  {
    phone: 'off 0-7, on 7-9, fuel 7:10-7:10',
    heard: '9',
    copy: 'off 0-7',
    joined: 'off 0-7, on 7-9, fuel 7:10-7:10',
  },
  // On his last phone he has answered at nine that he had rested since eight, after his drive.
  { phone: '', copy: 'drive@7 7-8, off@9 8-9, on@7 9-10', joined: 'drive 7-8, off 8-9, on 9-10' },
  // The driver works without a network, while his next phone assumes that he rests.
  {
    phone: 'off 0-6, on 6-7, drive 7-8, on 8-9',
    copy: 'off 0-10',
    joined: 'off 0-6, on 6-7, drive 7-8, on 8-9, off 9-10',
  },
  { phone: 'off 0-6, on 6-11', copy: 'off 0-24', joined: 'off 0-6, on 6-11, off 11-24' },
  {
    phone: 'off 0-7, on 7-9, off 9-10',
    heard: '7:30',
    copy: 'off 0-7, on 7-7:30, off?7 7:30-11',
    joined: 'off 0-7, on 7-9, off 9-11',
  },
  {
    phone: 'off 0-7, on 7-9',
    heard: '7:30',
    copy: 'off 0-7, off^ 7-7:30, off?7 7:30-11',
    joined: 'off 0-7, off^ 7-7:30, on 7:30-9, off 9-11',
  },
  // The driver has gone on with his first phone, and signs in there an hour later.
  {
    phone: 'off 0-7, on@7 7-14',
    heard: '9',
    copy: 'off 0-7, on 7-9, off?7 9-12, on 12-13, on* 13-13:30',
    joined: 'off 0-7, on 7-13, on* 13-14',
  },
  // The driver has corrected the duty on the other phone.
  {
    phone: 'off 0-7, on 7-9',
    heard: '7:30',
    copy: 'off 0-7, on* 7-7:30, off?7 7:30-11',
    joined: 'off 0-7, on* 7-7:30, on 7:30-9, off 9-11',
  },
  // The driver taps Off Duty here, while his next phone goes on with the duty before.
  { phone: 'on 7-7:06, off 7:06-12', heard: '7:05', copy: 'on 7-12', joined: 'on 7-7:06, off 7:06-12' },
  {
    phone: 'off 0-7, on@7 7-15',
    heard: '7:30',
    copy: 'off 0-7, on 7-14, off 14-14:50',
    joined: 'off 0-7, on 7-14, off 14-15',
  },
  { phone: 'on 23-24', copy: 'off* 14-23', joined: 'off* 14-23, on 23-24' },
  // The driver answers what he did, on a phone that hadn't recorded it.
  { phone: 'on@ 0-9', copy: 'off? 0-11', joined: 'on 0-9, off 9-11' },
  // The driver has left this tablet behind on duty.
  {
    phone: 'off 0-7, on 7-15',
    heard: '7:30',
    copy: 'off 0-7, on 7-9, off 9-16',
    joined: 'off 0-7, on 7-9, off 9-16',
  },
  { phone: 'sleep@0 0-12', heard: '2', copy: 'sleep 0-2, on 2-10', joined: 'sleep 0-2, on 2-10, off 10-12' },
  // The driver's last word on the other phone went on, whatever this one tells. The star: the row with which he took the other phone.
  {
    phone: 'off 0-7, on@7 7-9:30',
    heard: '8',
    copy: 'on 7-8, on* 8-9',
    joined: 'off 0-7, on 7-8, on* 8-9:30',
  },
  {
    phone: 'off 0-7, on@7 7-13',
    heard: '8',
    copy: 'on 7-8, on* 8-9',
    joined: 'off 0-7, on 7-8, on* 8-9, off 9-13',
  },
  {
    phone: 'off 0-1, sleep@1 1-10',
    heard: '8',
    copy: 'sleep 1-8, drive 8-9',
    joined: 'off 0-1, sleep 1-8, drive 8-9, on 9-10',
  },
  // It went on until the driver ended it on this phone.
  {
    phone: 'off 0-7, on@7 7-13, off@13 13-14',
    heard: '8',
    copy: 'on@7 7-8, on*@8 8-9',
    joined: 'off 0-7, on 7-8, on* 8-13, off 13-14',
  },
  // It went on for an hour at most: nobody knows what the driver did in between.
  {
    phone: 'off 0-7, on@7 7-13',
    heard: '8',
    copy: 'on@7 7-8, on*@8 8-9, off@12 12-13',
    joined: 'off 0-7, on 7-8, on* 8-9, off 9-12, off 12-13',
  },
  {
    phone: 'off@0 0-13, on@13 13-14',
    heard: '8',
    copy: 'off@0 0-8, on@8 8-9',
    joined: 'off 0-8, on 8-9, off 9-13, on 13-14',
  },
  { phone: 'on@7 9-10, off?7 10-10:50', copy: 'on@7 7-9', joined: 'on 7-10:50' },
  { phone: 'off@0 0-15, on@7 15-17', copy: 'on@14 14-14:50', joined: 'off 0-14, on 14-14:50, off 14:50-17' },
  // What the driver adds to an assumed rest stays with it, as an odometer.
  { phone: 'off*?7 9-12', copy: 'on@7 7-9', joined: 'on 7-9, off* 9-12' },
  // A word goes on over midnight, too. Nothing goes on from what the office enters, or the driver afterwards.
  { before: 'sleep@21 21-22', phone: 'on*@-17 0-6', copy: '', joined: 'sleep 0-6' },
  { before: 'on@7 7-24, sleep^ 21-22, off@23 20-21', phone: 'on@-17 0-6', copy: '', joined: 'on 0-6' },
  { before: 'on@22 22-22:30', phone: 'off@-4 0-6', copy: 'on@-2 1-2', joined: 'on 0-2, off 2-6' },
  { before: 'off@23 23-24', phone: 'on@ 0-6', copy: '', joined: 'on 0-6' },
  { before: 'on@23 23-23:50, off?23 23:50-24', phone: 'off?-1 0-0:20', copy: '', joined: 'on 0-0:20' },
  { before: 'sleep@21 21-24, fuel 22-22', phone: 'on@-17 0-6', copy: '', joined: 'sleep 0-6' },
  { before: 'on@22 22-23', phone: 'off@-4 0-6', copy: 'on@-2 1-2', joined: 'on 0-2, off 2-6' },
  // Recorded driving of both copies stays.
  {
    phone: 'off 0-6, drive 6-7',
    copy: 'off 0-8, drive 8-9',
    joined: 'off 0-6, drive 6-7, off 7-8, drive 8-9',
  },
  { phone: 'off 0-6, sleep* 6-9', copy: 'off 0-8, drive 8-9', joined: 'off 0-6, sleep* 6-8, drive 8-9' },
  {
    phone: 'drive*@ 0-9, drive* 9-10',
    copy: 'off 0-8, drive 8-9',
    joined: 'off 0-8, drive 8-9, drive* 9-10',
  },
  // It also stays if the driver has said something else of that time later.
  { phone: 'drive 8-9', copy: 'off@12 7-10', joined: 'off 7-8, drive 8-9, off 9-10' },
  { phone: 'off@12 7-10', copy: 'drive 8-9', joined: 'off 7-8, drive 8-9, off 9-10' },
  { before: 'off@23 23-24', phone: 'drive@-2 0-1, on 1-2', copy: '', joined: 'drive 0-1, on 1-2' },
  // Events of both copies stay.
  {
    phone: 'off 0-13, inspection 9-13',
    copy: 'off 0-8, drive 8-9, fuel 9-9',
    joined: 'off 0-8, drive 8-9, off 9-13, inspection 9-13, fuel 9-9',
  },
  // A signature stays only if the joined duties are those that the driver signed.
  { phone: 'off 0-6, on 6-24', copy: 'off 0-24, cert 0-0', joined: 'off 0-6, on 6-24' },
  { phone: 'off 0-24, cert 0-0', copy: 'off 0-8, on 8-9', joined: 'off 0-8, on 8-9, off 9-24' },
  { phone: 'off 0-6, on 6-24, cert 0-0', copy: 'off 0-6, on 6-7', joined: 'off 0-6, cert 0-0, on 6-24' },
  {
    phone: 'off 0-1, sleep* 1-5:17, sleep@1 5:17-24',
    copy: 'off 0-1, sleep* 1-5:16, off@5 5:16-24, cert 0-0',
    joined: 'off 0-1, cert 0-0, sleep* 1-5:16, off 5:16-24',
  },
  {
    phone: 'drive 0-6, off 6-24',
    copy: 'drive 0-6, off 6-24, cert 0-0',
    joined: 'drive 0-6, cert 0-0, off 6-24',
  },
  { phone: 'off 0-8', copy: 'off* 0-7, cert 0-0', joined: 'off* 0-7, cert 0-0, off 7-8' },
  // Rows that only one copy has stay as they are.
  { phone: '', copy: 'off* 0-1, off* 1-7', joined: 'off* 0-1, off* 1-7' },
  { phone: 'off* 0-1, off* 1-7', copy: '', joined: 'off* 0-1, off* 1-7' },
  { phone: '', copy: 'off* 0-1, off@-7 1-24, cert 0-0', joined: 'off* 0-1, cert 0-0, off 1-24' },
])('back from another phone: $phone, heard until $heard, and $copy make $joined', (told) => {
  expect(joined(told, 'another phone')).toBe(told.joined)
})

test.each<Case>([
  {
    phone: 'off 0-7, on 7-7:30, drive 7:30-8, on 8-9, inspection 8-9, fuel 8:40-8:40',
    heard: '7:20',
    copy: 'off^ 0-7, on 7-7:20',
    joined: 'off^ 0-7, on 7-7:30, drive 7:30-8, on 8-9, inspection 8-9, fuel 8:40-8:40',
  },
  {
    phone: 'off 0-7, drive 7-8, on 8-9',
    heard: '8:30',
    copy: 'off 0-7, on^ 7-8, on 8-8:30',
    joined: 'off 0-7, on^ 7-8, on 8-9',
  },
  // The office knew the drive only until 7:30.
  {
    phone: 'off 0-7, drive 7-8',
    heard: '7:30',
    copy: 'off 0-7, on^ 7-7:30',
    joined: 'off 0-7, on^ 7-7:30, drive 7:30-8',
  },
  {
    phone: 'off 0-24, cert 0-0',
    heard: '24',
    copy: 'on^ 0-5:30, off 5:30-24, cert 0-0',
    joined: 'on^ 0-5:30, off 5:30-24',
  },
  // The office's copy repeats driving that the driver has corrected since. Driving that the office hasn't heard of stays.
  { phone: 'on@12 8-9', copy: 'drive 8-9, off^ 9-10', joined: 'on 8-9, off^ 9-10' },
  { phone: 'drive 8-9', copy: 'off@12 7-10, on^ 10-11', joined: 'off 7-8, drive 8-9, off 9-10, on^ 10-11' },
])('the office has changed the day: $phone, heard until $heard, and $copy make $joined', (told) => {
  expect(joined(told, 'office')).toBe(told.joined)
})

test.each<Case>([
  { phone: '', copy: 'off 0-6, on 6-9, cert 0-0', joined: 'off 0-6, cert 0-0, on 6-9' },
  { phone: 'off 0-6', copy: 'off 0-6, inspection 7-7, on 6-9', joined: 'off 0-6, on 6-9, inspection 7-7' },
  { phone: 'on 7-8', copy: 'off 0-6, drive 6-9', joined: 'off 0-6, drive 6-7, on 7-8, drive 8-9' },
  { phone: 'on 0-24', copy: 'on 0-8, yard 0-8, cert 0-0', joined: 'on 0-24' },
  { phone: 'off?7 7-8', copy: 'drive 6-9', joined: 'drive 6-9' },
  { phone: 'off 0-6:02', copy: 'off 0-6:01', joined: 'off 0-6:02' },
  { phone: 'sleep@-2 0-13, sleep?-2 13-24', copy: 'sleep@-2 0-13', joined: 'sleep 0-24' },
])('nobody else can have changed it: $phone and $copy make $joined', (told) => {
  expect(joined({ ...told, heard: '24' }, 'own copy')).toBe(told.joined)
})

test.each([
  { copy: 'on 0-24, cert 0-0', source: 'another phone', uploaded: HEARD },
  { copy: 'on^ 0-24, cert 0-0', source: 'another phone', uploaded: UNSURE },
  { copy: 'on 0-24, fuel^ 9-9, cert 0-0', source: 'another phone', uploaded: HEARD },
  { copy: 'on^ 0-24, cert 0-0', source: 'earlier state', uploaded: HEARD },
] as const)('of $copy from $source, the signature is newer than what the office did: $uploaded', (told) => {
  const { inserts } = planJoin([], rowsOf(told.copy).map(withoutID), { source: told.source })
  expect(inserts.find(({ status }) => status === CERTIFIED)?.uploaded).toBe(told.uploaded)
})

test.each(['7:10', '7:20'])('of two inspections in one duty, one on each phone, both stay (%s)', (second) => {
  const inspected = (minute: string, inspectionassetid: number) =>
    rowsOf('inspection 7-9').map((row) => ({ ...row, inspectiontime: String(at(minute)), inspectionassetid }))
  const own = [...rowsOf('off 0-7, on 7-9'), ...inspected('7:10', 501)]
  const copy = [...rowsOf('off 0-7, on 7-9'), ...inspected(second, 502)]
  const day = joinDay(own, copy.map(withoutID), { source: 'another phone' })
  expect(day.flatMap(({ inspectionassetid }) => inspectionassetid ?? [])).toEqual([501, 502])
})

test.each([
  { signed: 'since', uploaded: 0, certified: true },
  { signed: 'before, and was sent', uploaded: HEARD, certified: true },
  { signed: 'at a time that this phone does not know', uploaded: UNSURE, certified: false },
  {
    signed: 'at such a time, and the next phone asks',
    uploaded: UNSURE,
    source: 'another phone' as const,
    certified: true,
  },
])(
  "what the office has changed is signed when the driver's signature came $signed",
  ({ uploaded, source = 'office' as const, certified }) => {
    const own = rowsOf('on^ 0-6, off 6-24, cert 0-0').map((row) => ({ ...row, uploaded }))
    const day = joinDay(own, rowsOf('on^ 0-6, off 6-24, cert 0-0').map(withoutID), { source })
    expect(day.some(({ status }) => status === CERTIFIED)).toBe(certified)
  },
)

test.each([
  { tapped: '10:30', joined: 'on 7-8, sleep 8-10:30, on 10:30-12' },
  { tapped: '7', joined: 'on 7-8, sleep 8-12' },
  { tapped: '12:30', joined: 'on 7-8, sleep 8-12' },
])('a tap at $tapped on the duty that the phone shows is his word since then: $joined', (told) => {
  const own = rowsOf('on@7 7-12, inspection 7-12, drive@12 12-13')
  const copy = rowsOf('on@7 7-8, sleep@8 8-9').map(withoutID)
  const day = joinDay(own, copy, { source: 'another phone', tappedAt: at(told.tapped) })
  expect(textOf(day)).toBe(`${told.joined.replace('on 7-8,', 'on 7-8, inspection 7-12,')}, drive 12-13`)
})

test.each([-10, -2])('a duty of 14:00, tapped once more at 22:00, goes on over midnight (%i)', (saidAt) => {
  const own = rowsOf(`on@${saidAt} 0-11`)
  const copy = rowsOf(`on@${saidAt} 0-11, off@11 11-12`).map(withoutID)
  const log = [...rowsOf('on@14 14-22, on@22 22-24', dayDelta(DAY, -1)), ...own, ...copy]
  const known: Known = { source: 'another phone', tappedAt: at('-2'), log, now: at('15') }
  expect(textOf(joinDay(own, copy, known))).toBe('on 0-11, off 11-12')
})

test.each(['on 21-22, off^ 22-24', 'on 21-22, on?21 22-23, on?21 23-24'])(
  'a tap at 22:58 says nothing of what the office has made since, or a phone assumed: %s',
  (day) => {
    expect(withTap(rowsOf(day), at('22:58'))).toEqual(rowsOf(day))
  },
)

test('joined once more before the server has heard of it, the day stays as it is', () => {
  const [work, rest] = rowsOf('on 7-9, off 9-10')
  const own = [{ ...work, uploaded: at('7:30') }, rest]
  const copy = rowsOf('on 7-7:30, off?7 7:30-9:30, sleep 9:30-10').map(withoutID)
  const { inserts, updates } = planJoin(own, copy, { source: 'another phone' })
  const once = [...inserts, ...updates]
  expect(textOf(once)).toBe('on 7-9, off 9-9:30, sleep 9:30-10')
  expect(textOf(joinDay(once, copy, { source: 'another phone' }))).toBe(textOf(once))
})

test('what another phone has gone on from yields where this one had told that wrongly, and has corrected it', () => {
  const own = rowsOf('on@11 5-12').map((row) => ({ ...row, uploaded: at('7') }))
  const copy = rowsOf('on 5-7, off 7-12, off* 12-13').map(withoutID)
  const day = joinDay(own, copy, { source: 'another phone', agreed: rowsOf('on 5-7, off 7-9') })
  expect(textOf(day)).toBe('on 5-12, off* 12-13')
})

test('the rest with which he took this phone counts, whatever the phone had assumed before it', () => {
  const own = rowsOf('on 7-9, off?7 9-10, off* 10-11')
  const day = joinDay(own, rowsOf('on 7-11').map(withoutID), { source: 'another phone' })
  expect(textOf(day)).toBe('on 7-10, off* 10-11')
})

const NOTE = 'Waited at the dock'

test.each([
  { phone: 'on* 6-9, off 9-24', copy: 'on* 6-8, drive 8-9', from: 'copy' },
  { phone: 'off 0-6, on* 6-24', copy: 'off 0-6, on* 6-24', from: 'copy' },
  { phone: 'on 6-9, off 9-24', copy: 'on 6-8, drive 8-9', from: 'phone' },
])('of $phone and $copy, a note that only the $from has stays', ({ phone, copy, from }) => {
  const noted = (text: string, hasNote: boolean) =>
    rowsOf(text).map((row) => (hasNote && row.status === ON_DUTY ? { ...row, reason: NOTE } : row))
  const day = joinDay(noted(phone, from === 'phone'), noted(copy, from === 'copy').map(withoutID), {
    source: 'another phone',
  })
  expect(day.filter(({ status }) => status === ON_DUTY).map(({ reason }) => reason)).toEqual([NOTE])
})

test.each([
  { phone: 'on 7-11', copy: 'on 7-11', kept: 'phone' },
  { phone: 'on 7-11', copy: 'on* 7-11', kept: 'copy' },
  { phone: 'on 7-11', copy: 'on^ 7-11', kept: 'copy' },
  { phone: 'on^ 7-11', copy: 'on^ 7-11', kept: 'copy' },
  { phone: 'on?7 7-11', copy: 'on 7-11', kept: 'copy' },
  { phone: 'on 7-11', copy: 'on 7-11', agreed: '', kept: 'copy' },
  { phone: 'on@9 7-11', copy: 'on@8 7-11', agreed: '', kept: 'phone' },
])('$phone and $copy have a note each since both agreed on "$agreed": the $kept counts', (told) => {
  const { phone, copy, agreed = 'on 7-11', kept } = told
  const noted = (text: string, reason: string) => rowsOf(text).map((row) => ({ ...row, reason }))
  const day = joinDay(noted(phone, 'phone'), noted(copy, 'copy').map(withoutID), {
    source: 'another phone',
    agreed: rowsOf(agreed),
  })
  expect(day).toMatchObject([{ reason: kept }])
})

test.each([
  { phone: 'on 7-9', copy: 'sleep^ 7-9', odometer: 620 },
  { phone: 'off@8 7-9', copy: 'sleep^ 7-9', odometer: 500 },
  { phone: 'on 7-9', copy: 'sleep^ 6-9', odometer: 500 },
])('of $phone the office has made $copy: it begins at $odometer miles', ({ phone, copy, odometer }) => {
  const agreed = rowsOf('off 0-6, on 7-9').map((row) => ({ ...row, odometer: 500, uploaded: HEARD }))
  const own = rowsOf(`off 0-6, fuel 7-7, inspection 7-9, ${phone}`).map((row) => ({
    ...row,
    odometer: 620,
    uploaded: at('9'),
  }))
  const theirs = rowsOf(copy).map((row) => ({ ...withoutID(row), odometer: 500 }))
  const day = joinDay(own, theirs, { source: 'office', agreed })
  expect(day.find(({ eventstatus }) => eventstatus === BY_OFFICE)?.odometer).toBe(odometer)
})

test('a rest that the phone has only assumed is where the carrier has it', () => {
  const own = rowsOf('off? 0-10').map((row) => ({ ...row, city: 'Mount Vernon' }))
  const copy = rowsOf('off 0-9').map((row) => ({ ...withoutID(row), city: 'Joplin' }))
  const day = joinDay(own, copy, { source: 'another phone' })
  expect(day).toMatchObject([{ city: 'Joplin', endtime: at('10') }])
})

test('what he adds to an assumed rest that the carrier has already stays', () => {
  const [agreed] = rowsOf('off?7 9-12').map((row) => ({ ...row, odometer: 500, uploaded: HEARD }))
  const own = [{ ...agreed, odometer: 620, uploaded: at('12') }]
  const day = joinDay(own, [withoutID(agreed)], { source: 'own copy', agreed: [agreed] })
  expect(day).toMatchObject([{ odometer: 620 }])
})

test('what he noted on a phone without a network is said of that duty, and of none that he began elsewhere later', () => {
  const own = rowsOf('on 7-12').map((row) => ({ ...row, reason: NOTE, uploaded: at('7:10') }))
  const copy = rowsOf('on 7-8, off 8-9, on 9-10, drive 10-11, on 11-12').map(withoutID)
  const day = joinDay(own, copy, { source: 'another phone', agreed: rowsOf('on 7-7:10') })
  expect(day.filter(({ reason }) => reason).map(({ starttime }) => starttime)).toEqual([at('7')])
})

test.each(['copy', 'phone'])('what he noted on a later day of the same rest stays (%s)', (side) => {
  const rows = rowsOf('off@-40 0-24').map((row) => ({ ...row, reason: NOTE }))
  const [own, copy] = side === 'phone' ? [rows, []] : [[], rows.map(withoutID)]
  const log = rowsOf('off@5 0-24', dayDelta(DAY, -1))
  expect(joinDay(own, copy, { source: 'another phone', log })).toMatchObject([{ reason: NOTE }])
})

test('what he noted at the second half of a rest that was cut at the midnight of another home terminal stays', () => {
  const copy = rowsOf('off* 0-1, off@-8 1-9').map((row) => ({
    ...withoutID(row),
    reason: row.starttime === at('1') ? NOTE : '',
  }))
  expect(joinDay([], copy, { source: 'another phone' }).map(({ reason }) => reason)).toEqual(['', NOTE])
})

test('a duty of which the other copy tells the beginning otherwise keeps its note', () => {
  const own = rowsOf('on 7-10').map((row) => ({ ...row, reason: NOTE }))
  const day = joinDay(own, rowsOf('drive 7-8').map(withoutID), { source: 'another phone' })
  expect(day.find(({ status }) => status === ON_DUTY)).toMatchObject({ starttime: at('8'), reason: NOTE })
})

test.each([
  { phone: 'drive 8-9', uploaded: HEARD, source: 'earlier state', joined: 'off 7-8, drive 8-9, off 9-10' },
  { phone: 'on@12 8-9', uploaded: UNHEARD, source: 'earlier state', joined: 'off 7-10' },
  { phone: 'on@12 8-9', uploaded: UNHEARD, source: 'accepted change', joined: 'off 7-10' },
] as const)('of $phone, the $source leaves $joined', ({ phone, uploaded, source, joined }) => {
  const own = rowsOf(phone).map((row) => ({ ...row, uploaded }))
  expect(textOf(joinDay(own, rowsOf('off 7-10').map(withoutID), { source }))).toBe(joined)
})

test('a drive is in the truck that the office has proposed, and the driver accepted', () => {
  const own = rowsOf('drive 8-9').map((row) => ({ ...row, assetid: 41, uploaded: HEARD }))
  const copy = own.map((row) => ({ ...withoutID(row), assetid: 42 }))
  expect(joinDay(own, copy, { source: 'accepted change' })).toMatchObject([{ assetid: 42 }])
})

test('a rest that follows only from his last word is marked as assumed, and yields to him later', () => {
  const own = rowsOf('on@7 7-13').map((row) => ({ ...row, uploaded: at('8') }))
  const day = joinDay(own, rowsOf('on@7 7-8, on@8 8-9').map(withoutID), { source: 'another phone' })
  expect(textOf(day.filter(isAssumed))).toBe('off 9-13')
})

test('a restore point takes back no resolution that the carrier has heard', () => {
  const told = { inspectiontime: String(at('7:10')), inspectionassetid: 501 }
  const own = rowsOf('inspection 7-9').map((row) => ({
    ...row,
    ...told,
    resolution: 'New pads',
    uploaded: HEARD,
  }))
  const earlier = rowsOf('inspection 7-8').map((row) => ({ ...withoutID(row), ...told, resolution: '' }))
  expect(joinDay(own, earlier, { source: 'earlier state' })).toEqual(own)
})

test('what the workshop has made of an inspection comes along, and the row stays complete', () => {
  const told = { inspectiontime: String(at('7:10')), inspectionassetid: 501 }
  const [own] = rowsOf('inspection 7-9').map((row) => ({
    ...row,
    ...told,
    peopleid: 7,
    timezone: 5,
    uploaded: HEARD,
  }))
  const copy = rowsOf('inspection 7-9').map((row) => ({ ...withoutID(row), ...told, resolution: 'New pads' }))
  const { updates } = planJoin([own], copy, { source: 'office' })
  expect(updates).toMatchObject([{ rowid: own.rowid, peopleid: 7, timezone: 5, resolution: 'New pads' }])
})

test.each([
  { phone: 'off 0-6, on 6-9', copy: 'off 0-6, on 6-9', waits: false },
  { phone: 'off 0-6, on 6-9', copy: 'off 0-6, on 6-8', waits: true },
  { phone: 'off 0-9', copy: 'off 0-9, fuel 7-7', waits: false },
])('$phone goes up again where the carrier has $copy: $waits', ({ phone, copy, waits }) => {
  const own = rowsOf(phone).map((row) => ({ ...row, uploaded: HEARD }))
  const { inserts, updates } = planJoin(own, rowsOf(copy).map(withoutID), { source: 'another phone' })
  expect([...updates, ...inserts].some(isWaiting)).toBe(waits)
})

test('a rest that the carrier has as another one still waits', () => {
  const copy = rowsOf('off 0-9').map(withoutID)
  expect(planJoin(rowsOf('sleep@12 0-9'), copy, { source: 'another phone' }).updates).toEqual([])
})

test.each<{
  why: string
  source: Known['source']
  phone: string
  agreed?: string
  copy: string
  heard: string
}>([
  {
    why: 'the office has replaced it, and the carrier had heard it before',
    source: 'own copy',
    phone: 'off* 7-9',
    copy: 'sleep^ 7-9',
    heard: 'off* until 9',
  },
  {
    why: 'the office has deleted it',
    source: 'office',
    phone: 'off* 0-1, sleep^ 1-24',
    copy: 'sleep^ 1-24',
    heard: 'off* until 0',
  },
  {
    why: 'the carrier must hear that a fuel stop is gone',
    source: 'another phone',
    phone: 'on 7-11',
    agreed: 'on 7-11, fuel 9-9',
    copy: 'on 7-11, fuel 9-9',
    heard: 'on until 11',
  },
  {
    why: 'the next phone must know who has said it last',
    source: 'another phone',
    phone: 'on@9 7-11',
    copy: 'on@8 7-11',
    heard: 'on until 11',
  },
  {
    why: 'only the last duty has gone on',
    source: 'another phone',
    phone: 'off 0-7, on 7-11',
    copy: 'off 0-7, on 7-9',
    heard: 'on until 9',
  },
  { why: 'both have the same', source: 'another phone', phone: 'on 7-11', copy: 'on 7-11', heard: '' },
])('$phone and $copy: sent again is $heard, since $why', ({ source, phone, agreed, copy, heard }) => {
  const own = rowsOf(phone).map((row) => ({ ...row, uploaded: HEARD }))
  const known = { source, agreed: agreed === undefined ? undefined : rowsOf(agreed) }
  const { inserts, updates } = planJoin(own, rowsOf(copy).map(withoutID), known)
  const waiting = [...inserts, ...updates].filter(isWaiting)
  const told = waiting.map(
    (row) => `${textOf([row]).split(' ')[0]} until ${Math.max(0, (row.uploaded - DAY) / HOUR)}`,
  )
  expect(told.join()).toBe(heard)
})

test.each([
  {
    when: 'a yard move that the driver has taken back',
    agreed: 'on 7-11, yard 9-10',
    phone: 'on 7-11',
    copy: 'off^ 0-7, on 7-11, yard 9-10',
    joined: 'off^ 0-7, on 7-11',
  },
  {
    when: 'a yard move that he has taken back, while the office wrote on the day',
    from: 'office' as const,
    agreed: 'on 7-11, yard 9-10',
    phone: 'on 7-11',
    copy: 'off^ 0-7, on 7-11, yard 9-10',
    joined: 'off^ 0-7, on 7-11',
  },
  {
    when: "the office's duty that he has replaced, while it wrote on the day",
    from: 'office' as const,
    agreed: 'off^ 0-7, on 7-11',
    phone: 'sleep 0-7, on 7-11',
    copy: 'off^ 0-7, on^ 7-11',
    joined: 'sleep 0-7, on^ 7-11',
  },
  {
    when: "the office's duty that he has replaced, back from another phone",
    agreed: 'off^ 0-7, on 7-11',
    phone: 'sleep 0-7, on 7-11',
    copy: 'off^ 0-7, on 7-11, off 11-12',
    joined: 'sleep 0-7, on 7-11, off 11-12',
  },
  {
    when: 'a duty that he has replaced within the same minute',
    agreed: 'off 0-7, sleep 7-7:01',
    phone: 'off 0-7, on 7-9',
    copy: 'off 0-7, sleep 7-9',
    joined: 'off 0-7, on 7-9',
  },
  {
    when: 'work on this phone, which he has made a rest on the other one later',
    agreed: 'off@0 0-12',
    phone: 'off@0 0-8, on@8 8-12',
    copy: 'off@0 0-8, off*@9 8-12',
    joined: 'off 0-8, off* 8-12',
  },
  {
    when: 'a fuel stop that he has deleted',
    agreed: 'on 7-11, fuel 9-9',
    phone: 'on 7-11',
    copy: 'on 7-11, fuel 9-9, fuel 10-10',
    joined: 'on 7-11, fuel 10-10',
  },
  {
    when: 'a fuel stop that both have',
    agreed: 'on 7-11, fuel 9-9',
    phone: 'on 7-11, fuel 9-9',
    copy: 'on 7-11, fuel 9-9',
    joined: 'on 7-11, fuel 9-9',
  },
  {
    when: 'a fuel stop since the state that he wants back',
    from: 'earlier state' as const,
    agreed: '',
    phone: 'on 7-11, fuel 9-9',
    copy: 'on 7-11',
    joined: 'on 7-11, fuel 9-9',
  },
  {
    when: 'a yard move that only this phone has',
    agreed: 'on 7-11',
    phone: 'on 7-11, yard 9-10',
    copy: 'on 7-11',
    joined: 'on 7-11, yard 9-10',
  },
  {
    when: 'the yard move of a phone that he has left there, while he went to work elsewhere',
    agreed: 'on@7 7-8, yard 7-8',
    phone: 'on@7 7-11, yard 7-11',
    copy: 'on@7 7-8, yard 7-8, drive@8 8-9, on@9 9-11',
    joined: 'on 7-8, yard 7-8, drive 8-9, on 9-11',
  },
  {
    when: 'a border that a phone takes for crossed when he fetches it there, while he rested elsewhere',
    agreed: 'on@7 7-8',
    phone: 'on@7 7-11, border 9-11',
    copy: 'on@7 7-8, off@8 8-11',
    joined: 'on 7-8, off 8-11',
  },
  {
    when: 'a border that he has crossed without a network',
    agreed: 'on@7 7-8',
    phone: 'on@7 7-11, border 9-10',
    copy: 'on@7 7-8',
    joined: 'on 7-11, border 9-10',
  },
  {
    when: 'a yard move and a signature that the carrier has lost',
    from: 'own copy' as const,
    agreed: 'on 0-24, yard 9-10, cert 0-0',
    phone: 'on 0-24, yard 9-10, cert 0-0',
    copy: 'on 0-24',
    joined: 'on 0-24, cert 0-0, yard 9-10',
  },
  {
    when: "a duty that the office has replaced, and that isn't on this phone any more",
    from: 'office' as const,
    agreed: 'on 7-9',
    phone: '',
    copy: 'off^ 7-9',
    joined: 'off^ 7-9',
  },
  {
    when: 'a duty that the office has replaced, and on which they had never agreed',
    from: 'office' as const,
    agreed: '',
    phone: 'on 7-9',
    copy: 'off^ 7-9',
    joined: 'off^ 7-9',
  },
  {
    when: 'the hourly record of a drive that the office has made work',
    from: 'office' as const,
    agreed: 'drive 7-9, hourly 8-8',
    phone: 'drive 7-9, hourly 8-8',
    copy: 'on^ 7-9',
    joined: 'on^ 7-9',
  },
  {
    when: 'the hourly record of a drive after which he has rested here',
    agreed: 'drive 7-9, hourly 8-8',
    phone: 'drive 7-9, hourly 8-8, off 9-10',
    copy: 'drive 7-9',
    joined: 'drive 7-9, hourly 8-8, off 9-10',
  },
  {
    when: 'a violation that begins with its drive',
    agreed: 'drive 6-19',
    phone: 'drive 6-19, violation 6-19',
    copy: 'drive 6-19',
    joined: 'drive 6-19, violation 6-19',
  },
  {
    when: 'a signed day that the carrier tells in two rows',
    agreed: 'off 0-24, cert 0-0',
    phone: 'off 0-24, cert 0-0',
    copy: 'off 0-12, off 12-24, cert 0-0',
    joined: 'off 0-12, cert 0-0, off 12-24',
  },
  {
    when: 'a signed earlier state, while a drive has come since',
    from: 'earlier state' as const,
    agreed: 'drive 8-9',
    phone: 'drive 8-9',
    copy: 'off 0-24, cert 0-0',
    joined: 'off 0-8, drive 8-9, off 9-24',
  },
  {
    when: 'a signature since the state that he wants back, under the same duties',
    from: 'earlier state' as const,
    agreed: 'off 0-24',
    phone: 'off 0-24, cert 0-0',
    copy: 'off 0-24',
    joined: 'off 0-24, cert 0-0',
  },
  {
    when: 'a yard move that he has taken back, and accepts from the office',
    from: 'accepted change' as const,
    agreed: 'on 7-11, yard 9-10',
    phone: 'on 7-11',
    copy: 'on 7-11, yard 9-10',
    joined: 'on 7-11, yard 9-10',
  },
  {
    when: 'a yard move that he has taken back on the other phone',
    agreed: 'on 7-11, yard 9-10',
    phone: 'on 7-11, yard 9-10',
    copy: 'on 7-11',
    joined: 'on 7-11',
  },
  {
    when: 'a yard move that both have',
    agreed: 'on 7-11, yard 9-10',
    phone: 'on 7-11, yard 9-10',
    copy: 'on 7-11, yard 9-10',
    joined: 'on 7-11, yard 9-10',
  },
  {
    when: 'a yard move that he has made later than the state that he wants back',
    from: 'earlier state' as const,
    agreed: '',
    phone: 'on 7-11, yard 9-10',
    copy: 'on 7-11',
    joined: 'on 7-11',
  },
  {
    when: 'a yard move in the place of a rest on which both had agreed',
    agreed: 'on 7-9, off 9-10, on 10-11',
    phone: 'on@12 7-11',
    copy: 'on 7-11, yard 9-10',
    joined: 'on 7-11, yard 9-10',
  },
  {
    when: 'a yard move that a phone with a hole in its log has lost',
    agreed: 'on 7-11, yard 9-10',
    phone: 'on 7-8, on 8-11',
    filled: '8',
    copy: 'on 7-11, yard 9-10',
    joined: 'on 7-11, yard 9-10',
  },
  {
    when: 'two rows of a day that he has just signed',
    agreed: 'on 0-24',
    phone: 'on 0-12, on 12-24, cert 0-0',
    copy: 'on 0-24',
    joined: 'on 0-12, cert 0-0, on 12-24',
  },
  {
    when: "two rows of the office's on a day that he has just signed",
    from: 'office' as const,
    agreed: 'on^ 0-24',
    phone: 'on^ 0-12, on^ 12-24, cert 0-0',
    copy: 'on^ 0-24',
    joined: 'on^ 0-12, cert 0-0, on^ 12-24',
  },
  {
    when: 'a day that he has just signed, and the office has confirmed',
    from: 'office' as const,
    agreed: 'on 0-24',
    phone: 'on 0-24, cert 0-0',
    copy: 'on^ 0-24',
    joined: 'on^ 0-24, cert 0-0',
  },
  {
    when: 'a violation on a day that he has just signed',
    agreed: 'off 0-10, drive 10-24, violation 21-24',
    phone: 'off 0-10, drive 10-24, violation 21-24, cert 0-0',
    copy: 'off 0-10, drive 10-24',
    joined: 'off 0-10, cert 0-0, drive 10-24, violation 21-24',
  },
  {
    when: 'a signature on a day that this phone has lost',
    agreed: 'off 0-24, cert 0-0',
    phone: '',
    copy: 'off 0-24, cert 0-0',
    joined: 'off 0-24, cert 0-0',
  },
  {
    when: 'a signature that both have',
    agreed: 'off 0-24, cert 0-0',
    phone: 'off 0-24, cert 0-0',
    copy: 'off 0-24, cert 0-0',
    joined: 'off 0-24, cert 0-0',
  },
  {
    when: 'a signature that he has given on the other phone',
    agreed: 'off 0-24',
    phone: 'off 0-24',
    copy: 'off 0-24, cert 0-0',
    joined: 'off 0-24, cert 0-0',
  },
  {
    when: 'a signature that he has given anew on the other phone, for other duties',
    agreed: 'off 0-24, cert 0-0',
    phone: 'off 0-24',
    copy: 'on@12 0-24, cert 0-0',
    joined: 'on 0-24, cert 0-0',
  },
  {
    when: "a signature that the office's change had ended on this phone only",
    agreed: 'on^ 0-24, cert 0-0',
    phone: 'on^ 0-24',
    copy: 'on^ 0-24, cert 0-0',
    joined: 'on^ 0-24, cert 0-0',
  },
  {
    when: 'a signature that he has taken back on this phone',
    agreed: 'off 0-24, cert 0-0',
    phone: 'off 0-24',
    copy: 'off 0-24, cert 0-0',
    joined: 'off 0-24',
  },
  {
    when: 'a signature that he has taken back on the other one',
    agreed: 'off 0-24, cert 0-0',
    phone: 'off 0-24, cert 0-0',
    copy: 'off 0-24',
    joined: 'off 0-24',
  },
  {
    when: 'a signed day of which this phone can read only a fuel stop',
    agreed: 'on 0-24, cert 0-0',
    phone: 'on 0-24, cert 0-0',
    copy: 'fuel 9-9',
    joined: 'on 0-24, cert 0-0, fuel 9-9',
  },
  {
    when: 'a fuel stop that a phone with a hole in its log has lost',
    agreed: 'on 7-11, fuel 9-9',
    phone: 'on 7-8, off 8-11',
    filled: '8',
    copy: 'on 7-11, fuel 9-9',
    joined: 'on 7-11, fuel 9-9',
  },
])(
  'of $when, the copy makes $joined',
  ({ from = 'another phone' as const, phone, copy, agreed, joined, filled = '24' }) => {
    const before = rowsOf(agreed)
    const own = rowsOf(phone).map((row) => {
      const heard = before.some((told) => tellsBeginning(told, row)) ? HEARD : UNHEARD
      return row.starttime < at(filled) ? { ...row, uploaded: heard } : assumed(row, at('7'))
    })
    const known: Known = { source: from, agreed: before }
    expect(textOf(joinDay(own, rowsOf(copy).map(withoutID), known))).toBe(joined)
  },
)

test('what he has said of a duty on one phone, and of a part of it on another, stays', () => {
  const [agreed] = rowsOf('on 7-11').map((row) => ({ ...row, uploaded: HEARD }))
  const own = [{ ...agreed, authority: setAuthority('', { long16: 'S' }), uploaded: at('11') }]
  const waited = { authority: setAuthority('', { waitTime: 'W' }) }
  const copy = rowsOf('on 7-9, on 9-10, on 10-11').map((row, place) => ({
    ...withoutID(row),
    ...(place === 1 ? waited : {}),
  }))
  const day = joinDay(own, copy, { source: 'another phone', agreed: [agreed] })
  const claims = day.map(({ authority }) => getAuthority(authority))
  expect(claims.map(({ long16, waitTime }) => `${long16}${waitTime}`)).toEqual(['S', 'SW', 'S'])
})

test.each(['off^', 'off*@13'])(
  'an exemption that he has claimed counts also behind %s 9-10, its odometer does not',
  (rest) => {
    const [agreed] = rowsOf('on@7 7-12').map((row) => ({ ...row, odometer: 500, uploaded: HEARD }))
    const exempt = {
      reason: '|395.1(k)| Gate 7',
      authority: setAuthority(agreed.authority, { manAgExempt: 'M' }),
    }
    const own = [{ ...agreed, ...exempt, odometer: 620, uploaded: at('12') }]
    const copy = rowsOf(`on@7 7-9, ${rest} 9-10, on@7 10-12`).map((row) => ({
      ...withoutID(row),
      odometer: 500,
    }))
    const day = joinDay(own, copy, { source: rest === 'off^' ? 'office' : 'another phone', agreed: [agreed] })
    const said = day.map((row) => [row.odometer, getAuthority(row.authority).manAgExempt, row.reason.trim()])
    expect(said).toEqual([
      [620, 'M', '|395.1(k)| Gate 7'],
      [500, '', ''],
      [500, 'M', '|395.1(k)|'],
    ])
  },
)

test('each keeps what it has said of a duty since they agreed', () => {
  const [agreed] = rowsOf('on@7 7-11').map((row) => ({ ...row, odometer: 500, uploaded: HEARD }))
  const waited = { authority: setAuthority('', { waitTime: 'W' }), uploaded: 0 }
  const own = rowsOf('on@7 7-9, on*@12 9-10, on@7 10-11').map((row) => ({
    ...row,
    odometer: 500,
    uploaded: HEARD,
  }))
  Object.assign(own[1], waited)
  const copy = [{ ...withoutID(agreed), reason: NOTE, eventstatus: BY_OFFICE }]
  const day = joinDay(own, copy, { source: 'office', agreed: [agreed] })
  expect(textOf(day)).toBe('on^ 7-9, on* 9-10, on^ 10-11')
  expect(day.map(({ reason }) => reason)).toEqual([NOTE, NOTE, NOTE])
  expect(day.map(({ authority }) => getAuthority(authority).waitTime)).toEqual(['', 'W', ''])
})

test('the waiting time that he has added stays beside the note of the office, and his own note goes to no inspection', () => {
  const [agreed] = rowsOf('on@7 7-11').map((row) => ({ ...row, uploaded: HEARD }))
  const authority = setAuthority(agreed.authority, { waitTime: 'W' })
  const own = [{ ...agreed, authority, reason: 'Gate 7', uploaded: at('11') }]
  const copy = [{ ...withoutID(agreed), eventstatus: BY_OFFICE }, ...rowsOf('inspection 7-11').map(withoutID)]
  const [work, inspection] = joinDay(own, copy, { source: 'office', agreed: [agreed] })
  expect([getAuthority(work.authority).waitTime, work.reason, inspection.reason]).toEqual(['W', 'Gate 7', ''])
})

test('a violation that the phone has found since stays with its explanation, whatever the office writes on the day', () => {
  const agreed = rowsOf('off 0-6, drive 6-19').map((row) => ({ ...row, uploaded: HEARD }))
  const [violation] = rowsOf('violation 17-19').map((row) => ({ ...row, violation: '11 Hour', reason: NOTE }))
  const copy = rowsOf('off^ 0-6, drive 6-19').map(withoutID)
  const day = joinDay([...agreed, violation], copy, { source: 'office', agreed })
  expect(textOf(day)).toBe('off^ 0-6, drive 6-19, violation 17-19')
  expect(day.at(-1)?.reason).toBe(NOTE)
})

test.each(['office', 'another phone'] as const)(
  'a phone that has lost a part of the day and filled it takes nothing from the copy (%s)',
  (source) => {
    const waited = (row: ElogRow) =>
      row.eventstatus === BY_DRIVER ? { ...row, authority: setAuthority('', { waitTime: 'W' }) } : row
    const agreed = rowsOf('off 0-7, on 7-9, on* 9-10, on 10-20, drive 20-21, off 21-24').map(waited)
    const own = rowsOf('off 0-7, on 7-9, on?7 9-24').map((row) => ({
      ...row,
      uploaded: row.starttime < at('9') ? HEARD : UNHEARD,
      reason: row.starttime < at('9') ? '' : NOTE,
    }))
    const day = joinDay(own, agreed.map(withoutID), { source, agreed })
    expect(textOf(day)).toBe('off 0-7, on 7-9, on* 9-10, on 10-20, drive 20-21, off 21-24')
    expect(day.find(({ starttime }) => starttime === at('9'))?.reason).toBe(NOTE)
    expect(day.map(({ authority }) => getAuthority(authority).waitTime).join('')).toBe('W')
  },
)

test('a violation that goes on is the same one, and keeps its explanation', () => {
  const of = (span: string, violation: string, reason = '') =>
    rowsOf(`violation ${span}`).map((row) => ({ ...row, violation, reason }))
  const own = [
    ...rowsOf('drive 6-19'),
    ...of('15-16', 'Drove 11.5 hours', 'Queue'),
    ...of('17-19', 'No break for 8.5 hours', 'Snow'),
    ...of('17-19', 'Drove 12.5 hours', NOTE),
  ]
  const copy = [...rowsOf('drive 6-19'), ...of('17-19', 'Drove 12.1 hours')].map(withoutID)
  const day = joinDay(own, copy, { source: 'another phone' })
  const explained = day.flatMap(({ violation, reason }) => (violation ? [reason] : []))
  expect(explained.sort()).toEqual(['Queue', 'Snow', NOTE])
})

test('a recorded drive gets the note of the state that he wants back', () => {
  const own = rowsOf('drive 8-9').map((row) => ({ ...row, reason: 'Snow', uploaded: HEARD }))
  const copy = rowsOf('drive 8-9').map((row) => ({ ...withoutID(row), reason: NOTE }))
  expect(joinDay(own, copy, { source: 'earlier state' })).toMatchObject([{ reason: NOTE }])
})

test('of one hour deferred on this phone, and two on the other one, only one counts', () => {
  const marked = (...marks: number[]) => [
    ...rowsOf('off 0-24'),
    ...marks.map((status) => ({ ...row('off 0-24'), status })),
  ]
  const copy = marked(HOURS_DEFERRED + 2).map(withoutID)
  const day = joinDay(marked(SHORT_HAUL_DAY, HOURS_DEFERRED + 1), copy, { source: 'another phone' })
  expect(day.map(({ status }) => status)).toEqual([OFF_DUTY, SHORT_HAUL_DAY, HOURS_DEFERRED + 1])
  const both = joinDay(marked(SHORT_HAUL_DAY), copy, { source: 'another phone' })
  expect(both.map(({ status }) => status)).toEqual([OFF_DUTY, SHORT_HAUL_DAY, HOURS_DEFERRED + 2])
})

test('what he has said on another phone of a day that he had signed on this one stays', () => {
  const own = rowsOf('on 7-9, cert 0-0').map((row) => ({ ...row, uploaded: UNHEARD }))
  const copy = rowsOf('on 7-8, on 8-9').map((row) => ({
    ...withoutID(row),
    reason: row.starttime === at('8') ? NOTE : '',
  }))
  const day = joinDay(own, copy, { source: 'another phone', agreed: rowsOf('on 7-9') })
  expect(day.filter(({ reason }) => reason)).toHaveLength(1)
})

test('an inspection that he has deleted stays so after the carrier has named its trailer', () => {
  const of = (inspectionassetid: number) =>
    rowsOf('off 0-7, on 7-9, inspection 7-9').map((row) =>
      row.status > 3 ? { ...row, inspectionassetid } : row,
    )
  const copy = of(502).map(withoutID)
  const own = rowsOf('off 0-7, on 7-9').map((row) => ({ ...row, uploaded: HEARD }))
  const day = joinDay(own, copy, { source: 'office', agreed: of(LAST_SERVER_ID + 1) })
  expect(textOf(day)).toBe('off 0-7, on 7-9')
})

test('a carrier that rounds and cleans what it stores has changed nothing by it', () => {
  const [agreed] = rowsOf('on 7-11').map((row) => ({
    ...row,
    odometer: 500.4,
    reason: "Driver's gate ",
    uploaded: HEARD,
  }))
  const own = [{ ...agreed, odometer: 620, reason: 'Gate 7', uploaded: at('11') }]
  const copy = [{ ...withoutID(agreed), odometer: 500, reason: 'Drivers gate', eventstatus: BY_OFFICE }]
  expect(joinDay(own, copy, { source: 'office', agreed: [agreed] })).toMatchObject([
    { odometer: 620, reason: 'Gate 7' },
  ])
})

test.each([
  { source: 'own copy', phone: 'on 7-9', copy: 'sleep^ 7-9', waits: true, agrees: false },
  { source: 'own copy', phone: 'on 7-9', copy: 'on 7-9', waits: false, agrees: true },
  { source: 'another phone', phone: 'on 7-9', copy: 'on 7-8', waits: true, agrees: true },
] as const)(
  "the carrier's copy is agreed on, unless its answer to this phone's will decide: $source, $copy",
  (told) => {
    const own = rowsOf(told.phone).map((row) => ({ ...row, uploaded: HEARD }))
    const plan = planJoin(own, rowsOf(told.copy).map(withoutID), { source: told.source })
    const changes = [...plan.updates, ...plan.inserts]
    expect([changes.some(isWaiting), plan.agreed !== undefined]).toEqual([told.waits, told.agrees])
  },
)

test('what both have added to a duty since they agreed goes up', () => {
  const [agreed] = rowsOf('on 7-9').map((row) => ({ ...row, uploaded: HEARD }))
  const own = { ...agreed, odometer: 620, uploaded: at('9') }
  const copy = { ...withoutID(agreed), reason: NOTE, eventstatus: BY_OFFICE }
  const { updates, inserts } = planJoin([own], [copy], { source: 'office', agreed: [agreed] })
  expect([...updates, ...inserts].filter(isWaiting)).toMatchObject([{ odometer: 620, reason: NOTE }])
})

test('a day that support wants to be sent once more still waits after the carrier has told the same', () => {
  const own = rowsOf('on 7-9').map((row) => ({ ...row, uploaded: at('9') }))
  expect(planJoin(own, rowsOf('on 7-9').map(withoutID), { source: 'own copy' }).updates).toEqual([])
})
