import { isShortHaulFreight } from '../../core/build.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { nonCdlRadius, type Radius, shortHaulRadius } from '../exemptions/shortHaulRadius.ts'
import type { LogDay } from '../logDay.ts'
import type { DayMarks } from '../rules/dayMarks.ts'
import { hasNewRules } from '../rules/rules.ts'
import { airMilesTo, withoutNotes } from './noteText.ts'

const NON_CDL = '150 Air Mile Non-CDL-Driver Short-Haul Exemption 395.1(e)(2)'
const READY_MIXED =
  '|Based upon FMCSA-2018-0237-0032 a driver driving a ready mixed concrete delivery vehicle is exempt from 49 CFR 395.1(e)(1)(iii)(A) for 14 hours instead of 12 hours|'
/** Finds each of these notes. The radius may have a distance behind it: ", 87 Air Miles". */
const NOTES =
  /\|(1[05]0 Air Mile (Non-CDL-Driver )?Short-Haul Exemption 395\.1\(e\)|Based upon [^|]* 395\.1\(e\)\(1\))[^|]*\|/g
const FARTHEST = 150

type Noter = (duty: DayRow) => DayRow

/** Answers with a function that gives a duty the day's short-haul notes, and removes those that don't hold. */
export function shortHaulNotes({ day, isToday, marks, rules }: LogDay): Noter {
  const { build, shortHaul100, readyMixed, route } = rules
  const ready = build.construction && readyMixed ? [READY_MIXED] : []
  const option = shortHaulNote(marks.option, hasNewRules(rules, day))
  if (marks.isShortHaulByHand) return withNotes(() => [`|${option}|`, ...ready])
  if (!isShortHaulFreight(build)) return (duty) => duty
  if (!shortHaul100) return withNotes(() => [])

  // The phone may have dropped an older day's stops. Without them no radius can be measured, and the notes stay.
  if (!isToday && !route.some(({ routeDay }) => routeDay === day)) return (duty) => duty
  const radius = (marks.option === 'non-CDL' ? nonCdlRadius : shortHaulRadius)(day, marks, rules)
  if (radius.isOutside || !marks.option) return withNotes(() => [])
  return withNotes((duty) => [`|${option}${distanceText(radius, duty)}|`, ...ready])
}

export const shortHaulNote = (option: DayMarks['option'], hasNew: boolean) =>
  option === 'non-CDL' ? NON_CDL : `${hasNew ? 150 : 100} Air Mile Short-Haul Exemption 395.1(e)(1)`

export const withoutShortHaulNotes = (reason: string) => withoutNotes(reason, NOTES)

function distanceText({ stop }: Radius, duty: DayRow): string {
  if (!stop?.lat || !stop.lon) return ''
  const miles = airMilesTo(stop.lat, stop.lon, duty)
  return miles > FARTHEST ? '' : `, ${miles} Air Miles`
}

/** The radius stands in front of the driver's reason, the ready-mixed note behind it. */
const withNotes =
  (notesOf: (duty: DayRow) => string[]): Noter =>
  (duty) => {
    const notes = notesOf(duty)
    const present = duty.reason.match(NOTES) ?? []
    if (present.join() === notes.join()) return duty
    const [radius = '', ready = ''] = notes
    return { ...duty, reason: `${radius}${withoutShortHaulNotes(duty.reason)}${ready}` }
  }
