import type { RuleCountry } from '../core/cycles.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import type { Violation } from '../records/log/eLogData.ts'
import { US_VIOLATION } from '../records/log/elogRow.ts'
import type { LogDay } from './logDay.ts'

/** A violation as the rules find it, before the log holds it. */
export type Finding = Pick<Violation, 'desc' | 'startViolation' | 'endViolation' | 'country'>

const COUNTRY_TAG = { 0: ' - US', 1: ' - CA' } satisfies Record<RuleCountry, string>

/** Their hours stand in the text alone, and a past day is judged again by them. */
const NAMED_LIMITS = ['Driving', 'On Duty', 'Shift', 'Week'] as const
type NamedLimit = (typeof NAMED_LIMITS)[number]
const NAMED = new RegExp(`^(\\d+) Hour (${NAMED_LIMITS.join('|')}) Violation\\b`)

export const beyondLimit = (hours: number, limit: NamedLimit) => `${hours} Hour ${limit} Violation`

/** None for a rule that is the same for every driver. */
export function limitNamedBy({ desc }: Finding): { hours: number; limit: NamedLimit | undefined } {
  const [, hours, limit] = NAMED.exec(desc) ?? []
  return { hours: Number(hours), limit: NAMED_LIMITS.find((name) => name === limit) }
}

type Stretch = { start: number; end: number; detail?: string }

export const finding = (
  rule: string,
  country: RuleCountry,
  { start, end, detail = '' }: Stretch,
): Finding => ({
  desc: `${rule} at ${formatDate(start, 10)}${detail}${COUNTRY_TAG[country]}`,
  startViolation: start,
  endViolation: end,
  country,
})

/** What the log already holds of a rule by which the day can't be judged now: it stands. */
export const storedFindings = ({ rows }: LogDay, rule: string, country: RuleCountry): Finding[] =>
  rows.flatMap(({ status, violation: desc, starttime: startViolation, endtime: endViolation }) =>
    status === US_VIOLATION + country && desc?.includes(rule)
      ? [{ desc, startViolation, endViolation, country }]
      : [],
  )
