// The settings tell only how things are now. Judged by them, last week would get violations from an exception that is
// switched off for a day, and keep them. So the phone remembers what was chosen when.
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { claimsShortHaul, type DayMarks } from './dayMarks.ts'
import { CHOICES, type Choices, type Rules } from './rules.ts'

/** What counted at the end of a log day, and until the next entry. */
type Entry = { day: number; choices: Choices }

const DAYS_KEPT = 31

function entries(): Entry[] {
  const stored = fromJson(configText('EARLIER_RULE_CHOICES'))
  return Array.isArray(stored) ? stored : []
}

/** For a day before this phone knew the driver, the earliest that it knows. */
export function choicesOf(day: number): Choices | undefined {
  const all = entries()
  return (all.findLast((entry) => entry.day <= day) ?? all[0])?.choices
}

export function rememberChoices(today: number, rules: Choices): void {
  const choices = Object.fromEntries(CHOICES.map((name) => [name, rules[name]]))
  if (JSON.stringify(choices) === JSON.stringify(choicesOf(today))) return
  const earlier = entries().filter(({ day }) => day < today)
  const oldest = earlier.findLastIndex(({ day }) => day <= dayDelta(today, -DAYS_KEPT))
  const kept = [...earlier.slice(Math.max(0, oldest)), { day: today, choices }]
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
