import { getCurrentCountry } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import { BREAK_ON_DUTY, WAITED_AT_WELL } from '../../records/log/elogRow.ts'
import { getAuthority } from './authority.ts'

const WAITING = 'Waiting Time for oil and gas field operations 395.1(d)(2)'
const FUEL_HAULER = 'Fuel Hauler Exemption On Duty Waiting Time for 30 Minute Break 395.3(a)(3)(ii)'
const READY_MIXED =
  'Based upon FMCSA-2018-0237-0032 a driver driving a ready mixed concrete delivery vehicle is exempt from 49 CFR 395.3(a)(3)(ii) for 30 minute break'
export const OIL_FIELD = 'Vehicles used in oil and gas field operations 395.1(d)(1)'
export const SHORT_HAUL_16 = '16 Hour Short-Haul Exception 395.1(o)'

export const hasNote = (reason: string, note: string) => reason.includes(`|${note}|`)

/** A regulation's text stands between bars, before the driver's own words: "|395.1(d)(1)| waited at the well". It is never doubled. */
export const withNote = (reason: string, note: string) =>
  `|${note}| ${reason.replace(`|${note}|`, '').trim()}`

export const driversText = (reason: string) => reason.replace(/\|[^|]*\|/g, '').trim()

export const regulationNotes = (reason: string) => reason.match(/\|[^|]*\|/g) ?? []

/** A row's notes for the screen: a line for each regulation, without its bars. In Canada only the driver's own words, behind the violation. */
export const countryFilterNotes = ({ reason, violation }: Pick<LogItem, 'reason' | 'violation'>) =>
  (getCurrentCountry() === CANADIAN_RULES ? `${violation} ${driversText(reason)}` : reason)
    .replace(/\|([^|]*)\|\s*/g, '$1\n')
    .trim()

/** The text with the notes that a row must bear for its exemptions, and for what the carrier hauls. */
export function withRegulationNotes(reason: string, authority: string | null): string {
  const { waitTime, fhExempt } = getAuthority(authority)
  const breakNote = build.ogm ? FUEL_HAULER : build.construction ? READY_MIXED : undefined
  const notes = [
    waitTime === WAITED_AT_WELL && WAITING,
    fhExempt === BREAK_ON_DUTY && breakNote,
    build.ogm && OIL_FIELD,
  ].filter((note) => typeof note === 'string')
  return notes.reduce(withNote, reason)
}
