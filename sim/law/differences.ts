// The app is held against the law, but for what the README says that it leaves out ("The rules"):
// - Canada: that 2 of a day's 10 hours off duty lie outside of the 8 before a shift, and that cycle 2 asks for 24 hours off
//   duty before its 71st hour. The judge doesn't ask for them either.
// - Behind a shift in which something was driven too late, the law leaves open which day is to blame, and from when on a new one
//   counts. Until the next whole rest, its days aren't compared.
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

/** A log that ends now, and which of its days is judged: today, or so many before it. */
export type Case = { log: Log; ago: number; book: RuleBook }

/** What is said of a day by one of the two alone, and hours left that aren't the law's. */
export function differences({ log, ago, book }: Case): Difference[] {
  const midnight = midnightBefore(log.length - 1) - ago * DAY
  const app = appJudges(log, midnight, book)
  // What is missing today may still be rested.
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
