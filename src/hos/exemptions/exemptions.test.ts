/*
 * Checks which violations a driver is shown, and the two short-haul radii of the shown day. The
 * functions take little or nothing as arguments: they read settings, build, stored choices and job
 * list from shared state, which each test fills before it asks.
 */
import { beforeEach, expect, test } from 'vitest'
import { setConfigID } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { eLogData, type Violation } from '../../records/log/eLogData.ts'
import { jobList, type RouteItem } from '../../records/route/jobList.ts'
import { rememberChoices } from '../rules/earlierChoices.ts'
import { USUAL_RULES } from '../testing/sampleLog.ts'
import {
  isOutsideShortHaul100Exemption,
  isOutsideShortHaulNonCDL150Exemption,
  isShownViolation,
} from './exemptions.ts'

beforeEach(() => {
  resetRecords()
  setConfigID('RULE_COUNTRY', 0)
  // Without this setting shortHaulRadius answers outside before it looks at the route.
  setConfigID('SHORT_HAUL_100_EXCEPTION', 1)
})

// One end in the violation's own country is enough to show it. With both places None the driver's
// rule set decides, here that of the US, so country 0 shows and country 1 doesn't.
test.each([
  { country: 1, from: 'US', to: 'CA', isShown: true },
  { country: 1, from: 'US', to: 'US', isShown: false },
  { country: 0, from: 'US', to: 'CA', isShown: true },
  { country: 0, from: 'None', to: 'None', isShown: true },
  { country: 1, from: 'None', to: 'None', isShown: false },
])('a violation of country $country between $from and $to', ({ country, from, to, isShown }) => {
  const violation = { country, countryLocationStart: from, countryLocationEnd: to } as Violation
  expect(isShownViolation(violation)).toBe(isShown)
})

test("a past day's violation shows by the rules of its time where nobody knows the place", () => {
  // The Canadian choice holds from 0 and the US one from a day later, so the times 5 and crossed +
  // 5 fall under different rules. Missing places count like None.
  const crossed = DAY_UNIX
  rememberChoices(0, { ...USUAL_RULES, isCanadianRuleSet: true })
  rememberChoices(crossed, USUAL_RULES)
  const isShown = (country: number, startViolation: number) =>
    isShownViolation({ country, startViolation } as Violation)
  expect([isShown(1, 5), isShown(0, 5), isShown(1, crossed + 5), isShown(0, crossed + 5)]).toEqual([
    true,
    false,
    false,
    true,
  ])
})

const radii = () => [
  isOutsideShortHaul100Exemption().isOutside,
  isOutsideShortHaulNonCDL150Exemption().isOutside,
]

test('the short-haul radius is measured from the first stop of the shown day', () => {
  // Without a first stop the two radii differ: the 100-mile one counts as inside, the other as
  // outside.
  expect(radii()).toEqual([false, true])
  // firstStop looks at the route only for a short-haul build.
  build.waste = 1
  const stop = (JobName: string, more: Partial<RouteItem> = {}) =>
    ({ JobName, routeDay: eLogData.currentLogDate, ...more }) as RouteItem
  // The stop right after Start of Route is the centre. Any outside100Nautical other than 0 means
  // outside; the non-CDL mark is absent, so that radius holds despite its 118 miles.
  jobList.joblistAll = [
    stop('Start of Route'),
    stop('Depot', { outside100Nautical: 5, nauticalDistance: 120, nauticalDistanceNonCDL: 118 }),
    stop('End of Route'),
  ]
  expect(radii()).toEqual([true, false])
  expect(isOutsideShortHaul100Exemption().airMiles).toBe(120)
  expect(isOutsideShortHaulNonCDL150Exemption().airMiles).toBe(118)
  // End of Route directly after the start leaves no first stop, so the answers are those without a
  // route.
  jobList.joblistAll = [stop('Start of Route'), stop('End of Route')]
  expect(radii()).toEqual([false, true])
})
