import type { RuleCountry } from '../core/cycles.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import type { Violation } from '../records/log/eLogData.ts'
import { US_VIOLATION } from '../records/log/elogRow.ts'
import type { LogDay } from './logDay.ts'

/** A violation as the rules find it, before the log holds it. */
export type Finding = Pick<Violation, 'desc' | 'startViolation' | 'endViolation' | 'country'>

const COUNTRY_TAG = { 0: ' - US', 1: ' - CA' } satisfies Record<RuleCountry, string>

export const beyondLimit = (hours: number, limit: 'Driving' | 'On Duty' | 'Shift' | 'Week') =>
  `${hours} Hour ${limit} Violation`

type Stretch = { start: number; end: number; detail?: string }

export const finding = (
  rule: string,
  country: RuleCountry,
  { start, end, detail = '' }: Stretch,
): Finding => ({
  desc: `${rule} at ${formatDate(start, 'hh:mm AM')}${detail}${COUNTRY_TAG[country]}`,
  startViolation: start,
  endViolation: end,
  country,
})

/** The violations of a rule that the log holds already. They stay where the day can't be judged by that rule now. */
export const storedFindings = ({ rows }: LogDay, rule: string, country: RuleCountry): Finding[] =>
  rows.flatMap(({ status, violation: desc, starttime: startViolation, endtime: endViolation }) =>
    status === US_VIOLATION + country && desc?.includes(rule)
      ? [{ desc, startViolation, endViolation, country }]
      : [],
  )
