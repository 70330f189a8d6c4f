import { type AppRules, appJudges } from './app.ts'
import { CYCLE_1, CYCLE_2, canadianLaw } from './canada.ts'
import { isLawful, judged } from './driver.ts'
import type { Finding, Law } from './finding.ts'
import { DAY, length, type Log, midnightBefore } from './log.ts'
import { SEVENTY, SIXTY, usLaw } from './us.ts'

export type RuleBook = AppRules & { name: string; law: Law }

export const RULE_BOOKS: RuleBook[] = [
  { name: 'US, 60 hours in 7 days', law: usLaw(SIXTY), isCanadian: false, cycle: 1, restart: 2 },
  { name: 'US, 70 hours in 8 days', law: usLaw(SEVENTY), isCanadian: false, cycle: 2, restart: 2 },
  { name: 'Canada, cycle 1', law: canadianLaw(CYCLE_1), isCanadian: true, cycle: 3, restart: 3 },
  { name: 'Canada, cycle 2', law: canadianLaw(CYCLE_2), isCanadian: true, cycle: 6, restart: 4 },
]

const isToday = (log: Log, midnight: number) => log.length <= midnight + DAY

/** What the two say of the day that begins with a minute, where they differ. The end of the log is now. */
export function difference(log: Log, midnight: number, book: RuleBook): string[] {
  // The app looks at the next day, and no further.
  const known = log.slice(0, midnight + 2 * DAY)
  const app = appJudges(log, midnight, book)
  const found = judged(known, book.law, midnight).filter(
    ({ kind }) => kind !== 'off duty' || !isToday(log, midnight),
  )
  const end = midnight + DAY
  const ofDay = found.filter(({ at }) => at >= midnight && at < end)
  const isDisputed = ({ kind, at, until }: Finding) => kind === 'shift' && at < midnight && until > midnight
  const disputed = found.some(isDisputed)
  const says = (finding: Finding) => `${finding.kind} at ${length(finding.at - midnight)}`

  const unseen = ofDay.filter(({ kind }) => !app.kinds.includes(kind))
  const invented = app.texts.filter((_, index) => {
    const kind = app.kinds[index]
    return !(kind === 'shift' && disputed) && !ofDay.some((finding) => finding.kind === kind)
  })
  const differences = [
    ...unseen.map((finding) => `unlawful, but clean in the app: ${says(finding)}`),
    ...invented.map((text) => `lawful, but flagged by the app: ${text}`),
  ]
  if (differences.length > 0 || !isToday(log, midnight) || found.length > 0) return differences
  return gaugeDifference(log, app, book)
}

function gaugeDifference(
  log: Log,
  { drivingLeft, cycleLeft }: ReturnType<typeof appJudges>,
  { law }: RuleBook,
): string[] {
  if (drivingLeft === undefined) return ['The app shows no hours']
  const withoutBreak: Law = (log, from) => law(log, from).filter(({ kind }) => kind !== 'break')
  if (!isLawful(log, withoutBreak, drivingLeft)) return [`too much driving left: ${length(drivingLeft)}`]
  // What midnight gives back to the cycle isn't promised.
  if (drivingLeft !== cycleLeft && isLawful(log, withoutBreak, drivingLeft + 1))
    return [`too little driving left: ${length(drivingLeft)}`]
  return []
}

export const today = (log: Log) => midnightBefore(log.length - 1)
