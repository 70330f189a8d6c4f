import { type AppRules, appJudges } from './app.ts'
import { CYCLE_1, CYCLE_2, canadianLaw } from './canada.ts'
import { judged, mayDriveOn } from './drivingOn.ts'
import type { Finding, Law } from './finding.ts'
import { clock, DAY, type Log, midnightBefore } from './log.ts'
import { SEVENTY, SIXTY, usLaw } from './us.ts'

export type RuleBook = AppRules & { name: string; law: Law }

export const RULE_BOOKS: RuleBook[] = [
  { name: 'US, 60 hours in 7 days', law: usLaw(SIXTY), isCanadian: false, cycle: 1, restart: 2 },
  { name: 'US, 70 hours in 8 days', law: usLaw(SEVENTY), isCanadian: false, cycle: 2, restart: 2 },
  { name: 'Canada, cycle 1', law: canadianLaw(CYCLE_1), isCanadian: true, cycle: 3, restart: 3 },
  { name: 'Canada, cycle 2', law: canadianLaw(CYCLE_2), isCanadian: true, cycle: 6, restart: 4 },
]

/** A log that ends now, and which of its days is judged: today, or so many before it. */
export type Case = { log: Log; ago: number; book: RuleBook }

export type Difference = { sort: string; detail: string }

export function differences({ log, ago, book }: Case): Difference[] {
  const midnight = midnightBefore(log.length - 1) - ago * DAY
  const app = appJudges(log, midnight, book)
  // What is missing today may still be rested.
  const found = judged(log, book.law, midnight).filter(({ kind }) => ago > 0 || kind !== 'off duty')
  const ofDay = found.filter(({ at }) => at >= midnight && at < midnight + DAY)
  const isDisputed = found.some(
    ({ kind, from, until }) => kind === 'shift' && from < midnight + DAY && until > midnight,
  )

  const unseen = ofDay
    .filter(({ kind }) => !app.violations.some((violation) => violation.kind === kind))
    .map(({ kind, at }) => ({
      sort: `unlawful (${kind}), but clean in the app`,
      detail: `at ${clock(at - midnight)}`,
    }))
  const invented = app.violations
    .filter(
      ({ kind }) => !(kind === 'shift' && isDisputed) && !ofDay.some((finding) => finding.kind === kind),
    )
    .map(({ kind, text }) => ({ sort: `lawful (${kind}), but flagged by the app`, detail: text }))
  const violations = [...unseen, ...invented]
  return violations.length > 0 || ago > 0 || found.length > 0 ? violations : hoursLeft(log, app, book)
}

function hoursLeft(log: Log, { drivingLeft, cycleLeft }: ReturnType<typeof appJudges>, { law }: RuleBook) {
  if (drivingLeft === undefined) return [{ sort: 'no hours', detail: '' }]
  // The break has a gauge of its own.
  const lawOfHours = (log: Log, from: number): Finding[] =>
    law(log, from).filter(({ kind }) => kind !== 'break')
  const may = (minutes: number) => mayDriveOn(log, lawOfHours, minutes)
  const detail = `${clock(drivingLeft)} of driving left in the app`
  if (drivingLeft > 0 && !may(drivingLeft)) return [{ sort: 'more than the law allows', detail }]
  // What midnight gives back to the cycle isn't promised.
  if (drivingLeft !== cycleLeft && may(drivingLeft + 1)) return [{ sort: 'less than the law allows', detail }]
  return []
}
