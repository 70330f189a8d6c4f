// The settings tell only the present choices of rules. Example: the driver switches an exception off today. Judged
// without it, last week would get violations, and keep them. So the phone remembers what was chosen when.
import { isExempt } from '../../config/facts/ruleChoices.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { dayDelta, setToMidnightTz } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { type DayRow, outsideOf, type Span } from '../../elog/rows/dayRows.ts'
import { isDriving } from '../duties.ts'
import { claimsShortHaul, type DayMarks } from './dayMarks.ts'
import { CHOICES, type Choices, type Rules } from './rules.ts'

/** The choices that counted from `since` until the next entry. */
type Entry = { since: number; choices: Choices }

const DAYS_KEPT = 31

function entries(): Entry[] {
  const stored = fromJson(configText('EARLIER_RULE_CHOICES'))
  return Array.isArray(stored) ? stored : []
}

/** The choices at the end of the log day that holds `time`. For a day before the first entry, those of the first entry. */
export function choicesOf(time: number): Choices | undefined {
  const all = entries()
  const nextDay = dayDelta(time, 1)
  return (all.findLast(({ since }) => since < nextDay) ?? all[0])?.choices
}

/** When the driver was exempt. If he is so in the first entry, he counts as exempt before it, too. */
export const knownExemptions = (): Span[] =>
  entries().flatMap(({ since, choices }, index, all) => {
    const endtime = all[index + 1]?.since ?? Number.MAX_SAFE_INTEGER
    return choices.isExempt ? [{ starttime: index === 0 ? 0 : since, endtime }] : []
  })

/** Whether the driver was exempt during all that he drove on a log day. If he drove nothing, the end of the day counts. */
export function wasExempt(day: number, rows: DayRow[]): boolean {
  const driving = rows.filter((row) => row.logdate === day && isDriving(row))
  if (driving.length === 0) return choicesOf(day)?.isExempt ?? isExempt()
  return driving.every((drive) => outsideOf(drive, knownExemptions()).length === 0)
}

export function rememberChoices(now: number, rules: Choices): void {
  const choices = Object.fromEntries(CHOICES.map((name) => [name, rules[name]]))
  // An entry in the future comes from a clock that ran ahead.
  const all = entries().filter(({ since }) => since <= now)
  const oldest = all.findLastIndex(({ since }) => since <= dayDelta(now, -DAYS_KEPT))
  const since = all.length > 0 ? now : setToMidnightTz(now)
  const isSame = JSON.stringify(choices) === JSON.stringify(all.at(-1)?.choices)
  const kept = [...all.slice(Math.max(0, oldest)), ...(isSame ? [] : [{ since, choices }])]
  void setConfigSettingsStr('EARLIER_RULE_CHOICES', JSON.stringify(kept))
}

/** A past day is judged by the choices of its time. An exception that was switched on later counts, too, if the day's log claims it. */
export function rulesOfPastDay(rules: Rules, marks: DayMarks): Rules {
  const then = { ...rules, ...rules.chosenThen }
  return {
    ...then,
    shortHaul16: then.shortHaul16 || (rules.shortHaul16 && marks.hasSixteenHours),
    shortHaul100: then.shortHaul100 || (rules.shortHaul100 && claimsShortHaul(marks)),
    now: { ...rules.now, agExempt: false, coDriverNotDriving: false },
  }
}
