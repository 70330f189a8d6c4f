import { beforeEach, expect, test } from 'vitest'
import { setConfigID } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import { AG_SOURCE, jobList, type RouteItem } from '../../records/route/jobList.ts'
import {
  break30ForDate,
  eLogViolationFilter,
  hasWaitTime,
  isOutsideShortHaul100Exemption,
  isOutsideShortHaulNonCDL150Exemption,
} from './exemptions.ts'

beforeEach(() => {
  resetRecords()
  setConfigID('RULE_COUNTRY', 0)
  setConfigID('SHORT_HAUL_100_EXCEPTION', 1)
})

test.each([
  { country: 1, from: 'US', to: 'CA', isShown: true },
  { country: 1, from: 'US', to: 'US', isShown: false },
  { country: 0, from: 'US', to: 'CA', isShown: true },
  { country: 0, from: 'None', to: 'None', isShown: true },
  { country: 1, from: 'None', to: 'None', isShown: false },
])('a violation of country $country between $from and $to', ({ country, from, to, isShown }) => {
  const violation = { country, countryLocationStart: from, countryLocationEnd: to } as Violation
  expect(eLogViolationFilter(violation)).toBe(isShown)
})

const radii = () => [
  isOutsideShortHaul100Exemption().isOutside,
  isOutsideShortHaulNonCDL150Exemption().isOutside,
]

test('the short-haul radius is measured from the first stop of the shown day', () => {
  expect(radii()).toEqual([false, true])
  build.waste = 1
  const stop = (JobName: string, more: Partial<RouteItem> = {}) =>
    ({ JobName, routeDay: eLogData.currentLogDate, ...more }) as RouteItem
  jobList.joblistAll = [
    stop('Start of Route'),
    stop('Depot', { outside100Nautical: 5, nauticalDistance: 120, nauticalDistanceNonCDL: 118 }),
    stop('End of Route'),
  ]
  expect(radii()).toEqual([true, false])
  expect(isOutsideShortHaul100Exemption().airMiles).toBe(120)
  expect(isOutsideShortHaulNonCDL150Exemption().airMiles).toBe(118)
  jobList.joblistAll = [stop('Start of Route'), stop('End of Route')]
  expect(radii()).toEqual([false, true])
})

test.each([
  { edition: { agriculture: 1 }, load: { BRK: '1' }, isLifted: true },
  { edition: { agriculture: 1 }, load: { BRK: '0' }, isLifted: false },
  { edition: { agriculture: 1 }, load: { BRK: '1', routeDay: DAY_UNIX }, isLifted: false },
  { edition: { waste: 1 }, load: { BRK: '0' }, isLifted: true },
  { edition: {}, load: { BRK: '1' }, isLifted: false },
])('in the edition $edition the load $load lifts the 30-minute break: $isLifted', (given) => {
  Object.assign(build, given.edition)
  jobList.joblistAll = [{ JobLocationBased: AG_SOURCE, routeDay: 0, ...given.load } as RouteItem]
  expect(break30ForDate(0)).toBe(given.isLifted)
})

test('a day is asked about its own radius, whichever day is shown', () => {
  build.waste = 1
  const dayOf = (routeDay: number, outside100Nautical: number) =>
    ['Start of Route', 'Depot'].map((JobName) => ({ JobName, routeDay, outside100Nautical }) as RouteItem)
  jobList.joblistAll = [...dayOf(0, 0), ...dayOf(DAY_UNIX, 5), ...dayOf(2 * DAY_UNIX, 0)]
  const answers = [0, 1, 2].map((day) => break30ForDate(day * DAY_UNIX))
  expect(answers).toEqual([true, false, true])
})

test('while another day is being read, nothing is claimed for the shown one', () => {
  Object.assign(eLogData, { loadedDay: 5, items: [{ waitTime: 'W', reason: '' } as LogItem] })
  expect([hasWaitTime(), ...radii()]).toEqual([false, true, true])
})
