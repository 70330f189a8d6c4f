import {
  isCanadianRuleSet,
  isShortHaulExemption,
  ownHours,
  ShowViolationTablet,
} from '../../config/facts/ruleChoices.ts'
import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { loadedLogDate } from '../../elog/day/shownDay.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { hasNote, SHORT_HAUL_16 } from '../../elog/rows/notes.ts'
import { eLogData, type LogItem, type Violation } from '../../records/log/eLogData.ts'
import { SIXTEEN_HOUR_DAY, WAITED_AT_WELL } from '../../records/log/elogRow.ts'
import { breakLength } from '../gauges/gauges.ts'
import { choicesOf } from '../rules/earlierChoices.ts'
import { currentRules } from '../rules/fromSettings.ts'
import { nonCdlRadius, type Radius, shortHaulRadius } from './shortHaulRadius.ts'

// For the screens: what holds on the log day that they show.

const isWaiting = ({ waitTime }: LogItem) => waitTime === WAITED_AT_WELL

/** Whether the driver has waited at an oil well. */
export const hasWaitTime = () => eLogData.items.some(isWaiting)

/** Whether the driver claims the 16-hour exception for the day. */
export const isDayShortHaul16 = () =>
  eLogData.items.some(({ authority }) => getAuthority(authority).long16 === SIXTEEN_HOUR_DAY)

export const isOutsideShortHaul100Exemption = () => radiusOfShownDay(shortHaulRadius)
export const isOutsideShortHaulNonCDL150Exemption = () => radiusOfShownDay(nonCdlRadius)

/** Whether the truck stayed within the radius on any day, given the duties of that day. */
export const isInsideShortHaul100 = (day: number, items: LogItem[]) =>
  !shortHaulRadius(day, notesIn(items), currentRules(day)).isOutside
export const isInsideNonCDL150 = (day: number, items: LogItem[]) =>
  !nonCdlRadius(day, notesIn(items), currentRules(day)).isOutside

const notesIn = (items: LogItem[]) => ({
  hasWaitTime: items.some(isWaiting),
  hasSixteenHourNote: isShortHaulExemption() && items.some(({ reason }) => hasNote(reason, SHORT_HAUL_16)),
})

function radiusOfShownDay(radius: typeof shortHaulRadius): Radius {
  const day = loadedLogDate()
  return radius(day, notesIn(eLogData.items), currentRules(day))
}

/** In ms, counted in whole minutes of the clock; 0 without a break. */
export const runningBreak = (now = Date.now()): number => breakLength(ownHours(), now)

/** The violations that the driver is shown; undefined where the carrier or an exemption has him see none. */
export const shownViolations = (violations: Violation[]) =>
  ShowViolationTablet() ? violations.filter(isShownViolation) : undefined

/** A violation counts by the rules of the country where it happened, or else by those that the driver followed at that time. */
export function isShownViolation(violation: Violation): boolean {
  const { country, countryLocationStart, countryLocationEnd, startViolation } = violation
  const places = [countryLocationStart, countryLocationEnd]
  if (places.every((place) => !place || place === 'None')) {
    const wasCanadian = choicesOf(startViolation)?.isCanadianRuleSet ?? isCanadianRuleSet()
    return country === (wasCanadian ? CANADIAN_RULES : US_RULES)
  }
  return places.includes(country === CANADIAN_RULES ? 'CA' : 'US')
}
