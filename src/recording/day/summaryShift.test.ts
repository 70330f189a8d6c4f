import { expect, test } from 'vitest'
import { dayDelta } from '../../core/time/clock.ts'
import { DAY } from '../../elog/testing/testLog.ts'
import type { DaySummary } from '../../records/log/eldSummaryObj.ts'
import { shiftSummaries } from './summaryShift.ts'

const NOW = { driver: 7, isAOBRD: false }

/** Of the day so many days back, with its odometer at the start and at the end. */
const summary = ([back, RouteODStart, RouteODEnd]: number[]) =>
  ({
    RouteDay: dayDelta(DAY, -back),
    RouteODStart,
    RouteODEnd,
    RouteTractorID: 41,
    RouteTrailerID: [61],
    CoDriverID: 7,
    CertDateTime: 5,
  }) as DaySummary

const told = ({ RouteDay, RouteODStart, RouteODEnd, CoDriverID }: DaySummary) => [
  Math.round((DAY - RouteDay) / 86_400_000),
  RouteODStart,
  RouteODEnd,
  CoDriverID,
]

test.each([
  { what: 'none is known', before: [], after: [] },
  { what: "today's is there", before: [[0, 5, 9]], after: [[0, 5, 9, 7]] },
  {
    what: 'the app was closed for three days',
    before: [[3, 100, 250]],
    after: [
      [0, 250, 250, 0],
      [1, 250, 250, 0],
      [2, 250, 250, 0],
      [3, 100, 250, 7],
    ],
  },
  {
    what: 'a day in between is missing',
    before: [
      [1, 250, 300],
      [3, 100, 250],
    ],
    after: [
      [0, 300, 300, 0],
      [1, 250, 300, 7],
      [2, 250, 250, 0],
      [3, 100, 250, 7],
    ],
  },
])('where $what, each day begins as the one before it ended', ({ before, after }) => {
  expect(shiftSummaries(before.map(summary), DAY, NOW).map(told)).toEqual(after)
})

test('a new day begins with the trailer that he pulled last', () => {
  const before = { ...summary([1, 100, 250]), RouteTrailerID: [62, 61] }
  expect(shiftSummaries([before], DAY, NOW)[0].RouteTrailerID).toEqual([62])
})

test('15 days are kept', () => {
  const days = Array.from({ length: 15 }, (_, back) => summary([back + 1, 0, 0]))
  expect(shiftSummaries(days, DAY, NOW).map(({ RouteDay }) => RouteDay)).toEqual(
    days.map((_, back) => dayDelta(DAY, -back)),
  )
})

test.each([
  { isAOBRD: true, carried: 300 },
  { isAOBRD: false, carried: null },
])('a day in which the app was closed has the odometer that its driver entered before as $carried', (his) => {
  const entered = { ...summary([2, 100, 250]), StartOdometerAOBRD: 200, EndOdometerAOBRD: 300 }
  const [, between] = shiftSummaries([entered], DAY, { ...NOW, isAOBRD: his.isAOBRD })
  expect([between.StartOdometerAOBRD, between.EndOdometerAOBRD]).toEqual([his.carried, his.carried])
})
