// Compares the app with the law, except for what `docs/limits.md` says that the app leaves out ("The hours of service"):
// - Canada: 2 of a day's 10 hours off duty must lie outside of the 8 before a shift, and cycle 2 asks for 24 hours off duty before its 71st
// hour. The judge doesn't ask for them either.
// - After a shift with unlawful driving, the law leaves open which day is to blame, and when a new shift began. The days until the next
// whole rest aren't compared.
// - Hours that midnight gives back to a cycle may be missing in the hours left.
import { buildOf } from '../../src/core/build.ts'
import { type AppRules, appJudges } from './app.ts'
import { CANADA_1, CANADA_2, CANADIAN_TEAM } from './canada.ts'
import { type Difference, gaugeDifferences } from './gauges.ts'
import { findings, type Law } from './judge.ts'
import { clock, DAY, isAbroad, isExemptAt, type Log, midnightBefore } from './log.ts'
import { US_BUS, US_SEVENTY, US_SIXTY, US_WELL } from './us.ts'

export type RuleBook = AppRules & { name: string; law: Law }

export const RULE_BOOKS: RuleBook[] = [
  { name: 'US, 60 hours in 7 days', law: US_SIXTY, isCanadian: false, cycle: 1, restart: 2 },
  { name: 'US, 70 hours in 8 days', law: US_SEVENTY, isCanadian: false, cycle: 2, restart: 2 },
  { name: 'Canada, cycle 1', law: CANADA_1, isCanadian: true, cycle: 3, restart: 3 },
  { name: 'Canada, cycle 2', law: CANADA_2, isCanadian: true, cycle: 6, restart: 4 },
  {
    name: 'Canada, beside a co-driver',
    law: CANADIAN_TEAM,
    isCanadian: true,
    cycle: 3,
    restart: 3,
    isTeam: true,
  },
  {
    name: 'Canada, under the flag of the US',
    law: CANADA_1,
    isCanadian: true,
    cycle: 3,
    restart: 3,
    more: { isCanadianRuleSet: false },
  },
  {
    name: 'US, with passengers',
    law: US_BUS,
    isCanadian: false,
    cycle: 2,
    restart: 0,
    more: { passengerCarrying: true },
  },
  {
    name: 'US, at oil wells',
    law: US_WELL,
    isCanadian: false,
    cycle: 2,
    restart: 1,
    more: { oilWaitingTime: true, build: buildOf({ ogm: 1 }) },
  },
]

/** A log that ends now, and the day that is judged: 0 days `ago` is today. */
export type Case = { log: Log; ago: number; book: RuleBook }

/** Violations that only the law or only the app finds, and hours left that aren't the law's. */
export function differences({ log, ago, book }: Case): Difference[] {
  const midnight = midnightBefore(log.length - 1) - ago * DAY
  const app = appJudges(log, midnight, book)
  // The driver may still get today's hours of rest.
  const found = findings(log, midnight, book.law).filter(({ kind }) => ago > 0 || kind !== 'off duty')
  const ofDay = found.filter(({ from, at }) => from >= midnight && at < midnight + DAY)
  const isDisputed = found.some(
    ({ kind, from, until }) => kind === 'shift' && from < midnight + DAY && until > midnight,
  )

  const unseen = ofDay
    .filter(({ kind }) => !app.violations.some((violation) => violation.kind === kind))
    .map(({ kind, at }) => ({
      sort: `unlawful (${kind}), but clean in the app`,
      detail: () => `from ${clock(at - midnight)} on`,
    }))
  const invented = app.violations
    .filter(
      ({ kind }) => !(kind === 'shift' && isDisputed) && !ofDay.some((finding) => finding.kind === kind),
    )
    .map(({ kind, text }) => ({ sort: `lawful (${kind}), but flagged by the app`, detail: () => text }))
  const violations = [...unseen, ...invented]
  return violations.length > 0 ||
    ago > 0 ||
    found.length > 0 ||
    isAbroad(log, log.length) ||
    isExemptAt(log, log.length)
    ? violations
    : gaugeDifferences(log, app.left, book.law)
}
