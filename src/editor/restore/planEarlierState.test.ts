/*
 * Pins down how planEarlierState merges an earlier state of a day into the present rows. Logs are
 * written as short texts, in which "off 0-9" is a duty from hour 0 to hour 9, and the merged rows
 * are turned back into such a text for comparison. Where a text can't show the difference, as with
 * notes, marks and resolutions, the tests look at the rows themselves.
 */
import { expect, test } from 'vitest'
import { at, DAY, row, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import {
  BORDER_CROSSED,
  HOURS_DEFERRED,
  LEFT_RADIUS,
  OFF_DUTY,
  SHORT_HAUL_DAY,
  TRUCK_PRE_TRIP,
} from '../../records/log/elogRow.ts'
import { planEarlierState } from './planEarlierState.ts'

// The earlier state rules only up to the end of its last duty. In the first case it ends at 17, so
// the driving from 20 stays and 17-20 remains a gap; in the second, on* 9-20 survives only as
// 17-20. Plain "drive" holds its place and the earlier duties are cut around it, while "drive*",
// entered by the driver, gives way. The last point has no duty at all, so the day comes back
// untouched, without even the fuel stop.
test.each([
  {
    of: 'what was recorded after it',
    now: 'off 0-9, on* 9-17, drive 20-24',
    point: 'off 0-17',
    becomes: 'off 0-17, drive 20-24',
  },
  {
    of: 'a duty that goes on behind it',
    now: 'off 0-9, on* 9-20, off 20-24',
    point: 'off 0-6, sleep 6-17',
    becomes: 'off 0-6, sleep 6-17, on* 17-20, off 20-24',
  },
  {
    of: 'driving recorded in it',
    now: 'off 0-8, drive 8-10, on* 10-12',
    point: 'off 0-9, on 9-12',
    becomes: 'off 0-8, drive 8-10, on 10-12',
  },
  {
    of: 'driving in the middle of a rest, and of its special move',
    now: 'off 0-12, drive 5-6',
    point: 'off 0-12, pc 0-12',
    becomes: 'off 0-5, pc 0-5, drive 5-6, off 6-12, pc 6-12',
  },
  {
    of: 'driving that goes on behind it',
    now: 'off 0-11, drive 11-14',
    point: 'on 0-12',
    becomes: 'on 0-11, drive 11-14',
  },
  {
    of: 'driving that the driver entered',
    now: 'off 0-8, drive* 8-12',
    point: 'off 0-12',
    becomes: 'off 0-12',
  },
  {
    of: 'fuel stops and inspections, with those of since, but no signature',
    now: 'on* 0-12, fuel 8-8, fuel 9-9',
    point: 'cert 0-0, on 0-12, inspection 5-5, fuel 7-7, fuel 8-8',
    becomes: 'on 0-12, inspection 5-5, fuel 7-7, fuel 8-8, fuel 9-9',
  },
  { of: 'nothing', now: 'on* 0-12', point: 'fuel 7-7', becomes: 'on* 0-12' },
])('a restore of $of', ({ now, point, becomes }) => {
  expect(textOf(planEarlierState(rowsOf(now), rowsOf(point), DAY))).toBe(becomes)
})

// The fuel stop is the last row of the point but starts at 17. If the last row set the end, on*
// 18-24 would survive; the duties reach 24, so it goes.
test('a day goes back up to its last duty’s end, whatever began last', () => {
  const point = [...rowsOf('off 0-16, on 16-24'), row('fuel 17-17')]
  expect(textOf(planEarlierState(rowsOf('off 0-18, on* 18-24'), point, DAY))).toBe(
    'off 0-16, on 16-24, fuel 17-17',
  )
})

// The mark must not be split around the driving at 8-9 as a duty would be. Of the two shutdowns,
// the one at 9 is in both states and counts once, and the one at 10 is only in the present log:
// two in all.
test('a mark of the whole day comes back whole, and what the engine reported is neither lost nor doubled', () => {
  const mark = { ...row('off 0-24'), status: SHORT_HAUL_DAY }
  const shutDown = (at: string) => ({ ...row(`fuel ${at}-${at}`), status: 131 })
  const now = [...rowsOf('off 0-8, drive 8-9, off 9-24'), shutDown('9'), shutDown('10')]
  const after = planEarlierState(now, [...rowsOf('off 0-24'), mark, shutDown('9')], DAY)
  expect(after.filter(({ status }) => status === SHORT_HAUL_DAY)).toEqual([mark])
  expect(after.filter(({ status }) => status === 131)).toHaveLength(2)
})

// Only the duty at 6 is in both states. Its earlier note wins if there is one; an empty one is
// filled from the present row, without the part between the bars.
test.each([
  { earlier: '', since: 'At the gate', stays: 'At the gate' },
  { earlier: 'At the dock', since: 'At the gate', stays: 'At the dock' },
  { earlier: '', since: '|395.1(o)| At the gate', stays: 'At the gate' },
])('of the note "$earlier", and "$since" since, a restore leaves "$stays"', ({ earlier, since, stays }) => {
  const noted = (text: string, reason: string) => rowsOf(text).map((row) => ({ ...row, reason }))
  const after = planEarlierState(
    noted('on* 6-9, off 9-12', since),
    noted('on* 6-9, sleep 9-12', earlier),
    DAY,
  )
  expect(after.find(({ starttime }) => starttime === at('6'))?.reason).toBe(stays)
})

// Both states carry deferred hours, +1 now and +2 in the point. The present value must win, so
// just the first mark, the short-haul claim, is missing from the result.
test('a radius claimed since goes; what the device noted stays, and so do deferred hours, which bind the next day', () => {
  const marks = [SHORT_HAUL_DAY, HOURS_DEFERRED + 1, LEFT_RADIUS, BORDER_CROSSED + 1]
  const now = [...rowsOf('on* 0-12'), ...marks.map((status) => ({ ...row('fuel 0-0'), status }))]
  const point = [...rowsOf('off 0-12'), { ...row('fuel 0-0'), status: HOURS_DEFERRED + 2 }]
  expect(planEarlierState(now, point, DAY).map(({ status }) => status)).toEqual([OFF_DUTY, ...marks.slice(1)])
})

// The two rows end at 12 and at 8, so their bounds can't identify the inspection. They share its
// time and asset, and the present row is the one kept, with its resolution.
test('an inspection that has been resolved since comes back once, and resolved', () => {
  const told = { inspectiontime: String(at('6')), inspectionassetid: 41 }
  const resolved = row('inspection 0-12', { ...told, resolution: 'New pads' })
  const earlier = row('inspection 0-8', { ...told, resolution: '' })
  const after = planEarlierState(
    [...rowsOf('on* 0-12'), resolved],
    [...rowsOf('on 0-8, off 8-12'), earlier],
    DAY,
  )
  expect(after.filter(({ status }) => status === TRUCK_PRE_TRIP)).toEqual([resolved])
})
