/*
 * Checks, without storing anything, what is worked out from a day's rows: `dayView` sorts them
 * into duties, inspections, violations and marks, `withExemptions` takes its items further, and
 * two planners return the rows they would write. The cases build their rows from short text and
 * look at the returned value.
 */
import { expect, test } from 'vitest'
import type { DayInspection } from '../../records/log/eldSummaryObj.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { setAuthority } from '../rows/authority.ts'
import { at, DAY, row, rowsOf } from '../testing/testLog.ts'
import { planToMidnight } from './cleanEndTimes.ts'
import { dayView, type Surroundings } from './dayView.ts'
import { planSecondDay } from './deferral.ts'
import { withExemptions } from './exemptTime.ts'

const NOWHERE: Surroundings = { inspections: [], countryOf: () => 'None', countsWaitTime: true }

test('a special move belongs to the duty in which it begins', () => {
  // `on 6-9` ends where the yard move begins and doesn't get it; `drive 9-12` starts with it and
  // does. The move itself is no item, so four rows give three.
  const { items } = dayView(rowsOf('off 0-6, on 6-9, yard 9-10, drive 9-12'), NOWHERE)
  expect(items.map(({ moveType, moveTypeStartTime }) => [moveType, moveTypeStartTime])).toEqual([
    [0, 0],
    [0, 0],
    [21, at('9')],
  ])
})

test('an inspection is told by its own entry in the day’s summary, or by none', () => {
  const inspection = (asset: number) =>
    row('inspection 6-7', { inspectiontime: '600', inspectionassetid: asset, defects: '2' })
  // Both inspections have the time 600, so the time alone can't choose the entry; the asset must
  // match too. The defects come from the row and are there either way.
  const told = { InspTime: 600, AssetID: 5, DutyStatus: 6, Comment: 'worn tire', Location: 'Tulsa, OK' }
  const { elogInspItems } = dayView([inspection(5), inspection(8)], {
    ...NOWHERE,
    inspections: [told as DayInspection],
  })
  expect(elogInspItems).toMatchObject([
    { comment: 'worn tire', city: 'Tulsa', state: 'OK', defects: 2 },
    { comment: '', city: '', state: '', defects: 2 },
  ])
})

test.each([
  { status: 4, flags: { logIsSigned: true } },
  { status: 71, flags: { found70: 1 } },
  { status: 302, flags: { found300: 2 } },
  { status: 311, flags: { found310: 1 } },
])('a row of status $status marks the whole day', ({ status, flags }) => {
  const view = dayView([row('off 0-24', { status })], NOWHERE)
  // `found70` rests at -1, the other two at 0. The row covers the whole day and still gives no
  // item, because its status is a mark and not a duty.
  const unmarked = { logIsSigned: false, found70: -1, found300: 0, found310: 0 }
  expect(view).toMatchObject({ ...unmarked, ...flags, items: [] })
})

test.each([201, 208])('a border crossing with the code %i is shown', (status) => {
  expect(dayView([row('off 8-9', { status })], NOWHERE).border).toHaveLength(1)
})

test('violations of both Canadian rule sets are Canadian', () => {
  const rows = [10, 11, 12].map((status) => row('violation 8-9', { status, violation: 'Late' }))
  expect(dayView(rows, NOWHERE).violations.map(({ country }) => country)).toEqual([0, 1, 1])
})

const US_BUILD = { agriculture: false }
const NEAR = { staysInside: true, claimsByHand: false }
const FAR = { staysInside: false, claimsByHand: true }

test.each([
  {
    who: 'a farmer',
    exemptions: { ...US_BUILD, agriculture: true },
    shown: [OFF_DUTY, SLEEPER],
    near: false,
  },
  {
    who: 'a farmer in Canada',
    exemptions: { agriculture: true },
    place: { lat: '43', lon: '-81.2' },
    shown: [2, 1],
    near: false,
  },
  {
    who: 'a driver who stays near',
    exemptions: { ...US_BUILD, shortHaul: NEAR },
    shown: [ON_DUTY, OFF_DUTY],
    near: true,
  },
  {
    who: 'a driver who went too far',
    exemptions: { ...US_BUILD, shortHaul: FAR },
    shown: [2, 1],
    near: false,
  },
])('driving and sleeping of $who', ({ exemptions, shown, near, place }) => {
  // Each case has this reason on its drive, and it takes effect only with `agriculture` set. The
  // farmer in Canada has the same exemptions as the first farmer; just the place differs, and his
  // drive stays driving.
  const farming = { reason: '|Agriculture Exemption 395.1(k)|' }
  const { items } = dayView([row('drive 6-12', { ...farming, ...place }), row('sleep 12-24', place)], NOWHERE)
  const exempt = withExemptions(items, exemptions)
  expect(exempt.map(({ exemptStatus }) => exemptStatus)).toEqual(shown)
  expect(exempt.map(({ short100Exempt }) => short100Exempt)).toEqual([near, near])
  // The recorded status has to survive: the exemption shows in `exemptStatus` alone.
  expect(exempt.map(({ status }) => status)).toEqual([2, 1])
})

test('waiting time at an oil field takes the whole day out of the short-haul exemption', () => {
  const waiting = row('on 12-24', { authority: setAuthority('', { waitTime: 'W' }) })
  const { items } = dayView([row('drive 6-12'), waiting], NOWHERE)
  // `NEAR` would exempt both rows, as in the table above. The wait from 12 also takes the
  // exemption from the drive that ended before it.
  const exempt = withExemptions(items, { ...US_BUILD, shortHaul: NEAR })
  expect(exempt.map(({ short100Exempt }) => short100Exempt)).toEqual([false, false])
})

test('hours off duty that were put off are made up for on the next day, once', () => {
  const yesterday = row('off 0-24', { status: 302 }, at('-24'))
  const { inserts } = planSecondDay([yesterday], DAY)
  expect(inserts).toMatchObject([{ status: 312, starttime: DAY, endtime: at('24') }])
  // A row with 312 on the day tells that the hours are already made up for, so planning again adds
  // nothing.
  expect(planSecondDay([yesterday, row('off 0-24', { status: 312 })], DAY).inserts).toEqual([])
})

test.each([
  { log: 'off 0-20, on 20-23:57', ends: 'on' },
  { log: 'off 0-20, on 20-23:55', ends: 'on' },
  { log: 'off 0-20, on 20-23:54', ends: 'none' },
  { log: 'off 0-20, on 20-24', ends: 'none' },
  { log: 'off 0-23:57, pc 22-23:57', ends: 'off' },
  // An event without length has no end to mend.
  { log: 'off 0-23, on 23-23:57, fuel 23:58-23:58', ends: 'on' },
])('the last duty of "$log" reaches midnight: $ends', ({ log, ends }) => {
  // The limit is five minutes before midnight, inclusive: 23:55 is lengthened, 23:54 stays, and a
  // duty that ends at 24 needs no change.
  const { updates } = planToMidnight(rowsOf(log))
  const status = { on: [3], off: [0], none: [] }[ends]
  expect(updates.map((entry) => entry.status)).toEqual(status)
  for (const entry of updates) expect(entry.endtime).toBe(at('24'))
})
