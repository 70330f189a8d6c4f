// The settings tell only how things are now. Judged by them, last week would get violations from an exception that is
// switched off for a day, and keep them. So the phone remembers what was chosen when.
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { dayDelta, setToMidnightTz } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import { claimsShortHaul, type DayMarks } from './dayMarks.ts'
import { CHOICES, type Choices, type Rules } from './rules.ts'

/** What counted from then on, until the next entry. */
type Entry = { since: number; choices: Choices }

const DAYS_KEPT = 31

function entries(): Entry[] {
  const stored = fromJson(configText('EARLIER_RULE_CHOICES'))
  // An older version of the app named the log day alone.
  return Array.isArray(stored) ? stored.map(({ day, since = day, choices }) => ({ since, choices })) : []
}

/** With which the log day of that time ended. For one before this phone knew the driver, the earliest that it knows. */
export function choicesOf(time: number): Choices | undefined {
  const all = entries()
  const nextDay = dayDelta(time, 1)
  return (all.findLast(({ since }) => since < nextDay) ?? all[0])?.choices
}

/** When the driver was exempt, as far as this phone knows. */
export const knownExemptions = (): Span[] =>
  entries().flatMap(({ since, choices }, index, all) =>
    choices.isExempt ? [{ starttime: since, endtime: all[index + 1]?.since ?? Number.MAX_SAFE_INTEGER }] : [],
  )

export function rememberChoices(now: number, rules: Choices): void {
  const choices = Object.fromEntries(CHOICES.map((name) => [name, rules[name]]))
  // The phone's clock may have run ahead.
  const all = entries().filter(({ since }) => since <= now)
  if (JSON.stringify(choices) === JSON.stringify(all.at(-1)?.choices)) return
  const oldest = all.findLastIndex(({ since }) => since <= dayDelta(now, -DAYS_KEPT))
  const since = all.length > 0 ? now : setToMidnightTz(now)
  const kept = [...all.slice(Math.max(0, oldest)), { since, choices }]
  void setConfigSettingsStr('EARLIER_RULE_CHOICES', JSON.stringify(kept))
}

/** Those of its own time, but an exception that was switched on later can still be claimed for it. */
export function rulesOfPastDay(rules: Rules, marks: DayMarks): Rules {
  const then = { ...rules, ...rules.chosenThen }
  return {
    ...then,
    shortHaul16: then.shortHaul16 || (rules.shortHaul16 && marks.hasSixteenHours),
    shortHaul100: then.shortHaul100 || (rules.shortHaul100 && claimsShortHaul(marks)),
    now: { ...rules.now, agExempt: false, coDriverNotDriving: false },
  }
}
