import type { buildOf } from '../../core/build.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** What counts beside the log and the track: the driver's rules and exemptions, and how things stand now. */
export type Rules = {
  isCanadianRuleSet: boolean
  /** Where a position from before then was, counts no more. 0 while nobody has named a country. */
  ruleCountrySince: number
  /** Selections as the settings store them. */
  cycle: ByCountry
  restart: ByCountry
  /** From then on the US rules of 2020 hold. */
  newRulesFrom: number
  build: ReturnType<typeof buildOf>

  passengerCarrying: boolean
  /** The 16-hour day, 395.1(o). */
  shortHaul16: boolean
  /** The air-mile radius, 395.1(e). */
  shortHaul100: boolean
  /** The agriculture radius, 395.1(k). */
  agriculture150: boolean
  /** The driver's word: a day without a source is exempt as a whole. */
  agricultureAlways: boolean
  readyMixed: boolean
  scra: boolean
  oilWaitingTime: boolean
  /** By the carrier's word or his own, from all of these rules. */
  isExempt: boolean
  /** When he was so, as far as the phone knows: what he drove then can't become a violation later. */
  exemptions: Span[]
  /** The log days with a co-driver. */
  teamDays: number[]

  /** What was chosen on the evaluated day, where the phone knows it. */
  chosenThen?: Choices

  /** The stops of all route days. */
  route: RouteItem[]
  /** The evaluated day's truck follows the Canadian agriculture rules. */
  isFarmTruck: boolean
  now: Moment
  /** Undefined when they can't be read: an hourly row that needs them waits. */
  engineRecords: EngineRecord[] | undefined
}

/** What a driver or his carrier may change from one day to the next. */
export const CHOICES = [
  'isCanadianRuleSet',
  'ruleCountrySince',
  'cycle',
  'restart',
  'passengerCarrying',
  'shortHaul16',
  'shortHaul100',
  'agriculture150',
  'agricultureAlways',
  'readyMixed',
  'scra',
  'oilWaitingTime',
  'isExempt',
] as const
export type Choices = Pick<Rules, (typeof CHOICES)[number]>

type ByCountry = { us: number; canadian: number }
export type EngineRecord = Pick<PeriodicRow, 'assetid' | 'transtime' | 'iosixstr'>

/** Where the driver and the truck stand. */
export type Moment = {
  duty: Duty
  coDriverNotDriving: boolean
  /** Within the radius around today's agriculture source. */
  agExempt: boolean
  latitude: number
  city: string
  state: string
  odometer: number | null
  tractor: number | null
}

/** Nothing of the day is a violation: so is the agriculture radius without sources to measure from. */
export const isExemptThroughout = ({ build, agriculture150 }: Rules) => agriculture150 && !build.agriculture

/** All hours are left. Who becomes exempt has still broken what he broke before. */
export const hasNoLimits = (rules: Rules) => rules.isExempt || isExemptThroughout(rules)

export const hasNewRules = ({ newRulesFrom }: Rules, day: number) => day > newRulesFrom
