// The settings tell only how things are now. Judged by them, last week would get violations from an exception that is
// switched off for a day, and keep them. So the phone remembers what was chosen when.
import { isExempt } from '../../config/facts/ruleChoices.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { dayDelta, setToMidnightTz } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { besides, type DayRow, type Span } from '../../elog/rows/dayRows.ts'
import { isDriving } from '../duties.ts'
import { claimsShortHaul, type DayMarks } from './dayMarks.ts'
import { CHOICES, type Choices, type Rules } from './rules.ts'

/** What counted from then on, until the next entry. */
type Entry = { since: number; choices: Choices }

const DAYS_KEPT = 31

function entries(): Entry[] {
  const stored = fromJson(configText('EARLIER_RULE_CHOICES'))
  if (!Array.isArray(stored)) return []
  // An older version of the app named the log day alone, and didn't say who was exempt.
  return stored.map(({ day, since = day, choices }) => ({
    since,
    choices: { ...choices, isExempt: choices.isExempt ?? isExempt() },
  }))
}

/** With which the log day of that time ended. For one before this phone knew the driver, the earliest that it knows. */
export function choicesOf(time: number): Choices | undefined {
  const all = entries()
  const nextDay = dayDelta(time, 1)
  return (all.findLast(({ since }) => since < nextDay) ?? all[0])?.choices
}

/** When the driver was exempt: also before the first entry, if that one has him so. */
export const knownExemptions = (): Span[] =>
  entries().flatMap(({ since, choices }, index, all) => {
    const endtime = all[index + 1]?.since ?? Number.MAX_SAFE_INTEGER
    return choices.isExempt ? [{ starttime: index === 0 ? 0 : since, endtime }] : []
  })

/** Whether he was so for all that he drove on a log day, or at its end if he drove nothing. */
export function wasExempt(day: number, rows: DayRow[]): boolean {
  const driving = rows.filter((row) => row.logdate === day && isDriving(row))
  if (driving.length === 0) return choicesOf(day)?.isExempt ?? isExempt()
  return driving.every((drive) => besides(drive, knownExemptions()).length === 0)
}

export function rememberChoices(now: number, rules: Choices): void {
  const choices = Object.fromEntries(CHOICES.map((name) => [name, rules[name]]))
  // The phone's clock may have run ahead.
  const all = entries().filter(({ since }) => since <= now)
  const oldest = all.findLastIndex(({ since }) => since <= dayDelta(now, -DAYS_KEPT))
  const since = all.length > 0 ? now : setToMidnightTz(now)
  const isSame = JSON.stringify(choices) === JSON.stringify(all.at(-1)?.choices)
  const kept = [...all.slice(Math.max(0, oldest)), ...(isSame ? [] : [{ since, choices }])]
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
