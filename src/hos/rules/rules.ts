import type { buildOf } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import type { Duty } from '../../records/log/elogRow.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** What counts beside the log and the track: the driver's rules and exemptions, and how things stand now. */
export type Rules = {
  isCanadianRuleSet: boolean
  /** When the driver last named the country that he is in; 0 if he never has. Older positions don't decide it any more. */
  ruleCountrySince: number
  /** The numbers under which the settings store the chosen cycle and restart. */
  cycle: ByCountry
  restart: ByCountry
  /** The US rules of 2020 hold on the days after this one. */
  newRulesFrom: number
  build: ReturnType<typeof buildOf>

  passengerCarrying: boolean
  /** The 16-hour day, 395.1(o). */
  shortHaul16: boolean
  /** The air-mile radius, 395.1(e). */
  shortHaul100: boolean
  /** The agriculture radius, 395.1(k). */
  agriculture150: boolean
  /** The driver has declared that a day without a source is exempt as a whole. */
  agricultureAlways: boolean
  readyMixed: boolean
  /** For oversize and overweight loads, which need no 30-minute break. */
  scra: boolean
  oilWaitingTime: boolean
  /** The driver is exempt from all of these rules. The carrier has set so, or the driver himself. */
  isExempt: boolean
  /** When the driver was exempt, as far as the phone knows. What he drove then can't become a violation later. */
  exemptions: Span[]
  /** The log days with a co-driver. */
  teamDays: number[]

  /** The choices of the judged day, where the phone knows them. */
  chosenThen?: Choices

  /** The stops of all route days. */
  route: RouteItem[]
  /** The evaluated day's truck follows the Canadian agriculture rules. */
  isFarmTruck: boolean
  now: Moment
  /** Undefined when they can't be read. A later run then adds the hourly rows that need them. */
  engineRecords: EngineRecord[] | undefined
}

/** The rules that a driver or his carrier may change from one day to the next. */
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
/** An engine record this close to a whole hour can tell the row of that hour. */
export const NEAR_HOUR = 10 * MINUTE
export type EngineRecord = Pick<PeriodicRow, 'assetid' | 'transtime' | 'iosixstr'>

/** How things stand with the driver and his truck at present. */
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

/**
 * Whether nothing on the day can be a violation. In an edition without agriculture sources there is no point from which
 * to measure the agriculture radius, so that exemption holds everywhere.
 */
export const isExemptThroughout = ({ build, agriculture150 }: Rules) => agriculture150 && !build.agriculture

/** Whether the driver has all hours left. If he becomes exempt in the evening, his violations of the morning stay. */
export const hasNoLimits = (rules: Rules) => rules.isExempt || isExemptThroughout(rules)

export const hasNewRules = ({ newRulesFrom }: Rules, day: number) => day > newRulesFrom
