import { build } from '../../core/build.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { fromJson, wholeNumber } from '../../core/values.ts'
import type { Lte } from '../../records/carrier/lte.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { missingData } from '../../records/log/missingData.ts'
import { configNumber, configText, isConfigTrue } from '../settings.ts'

const ALBERTA_CYCLE = 8

/** Whether Canada's rules are set: by the driver, by his carrier, or by a border on his route. */
export const isCanadianRuleSet = () => configNumber('RULE_COUNTRY') === CANADIAN_RULES
/** Whether the driver is based in Canada. */
export const isCanadian = () => configNumber('HOME_COUNTRY') === CANADIAN_RULES

/** The country whose rules count now: the one where the truck is. While that is unknown, the rules that are set count. */
export const getCurrentCountry = (): RuleCountry =>
  hoursLeft.ruleCountry ?? (isCanadianRuleSet() ? CANADIAN_RULES : US_RULES)
/** The hours that the driver has left by the rules that count now. */
export const ownHours = () => (getCurrentCountry() === CANADIAN_RULES ? hoursLeft.canadian : hoursLeft.us)

export const isAlbertaRules = () =>
  getCurrentCountry() === CANADIAN_RULES && configNumber('CANADA_CYCLE_SELECTION') === ALBERTA_CYCLE

/** Whether the US rules of September 2020 were in force at that time. */
export const new2020Rules = (time = Date.now()) => time > configNumber('NEW_2020_RULES')

export const getOilWaitTimeException = () => isConfigTrue('OIL_WAITING_TIME_EXCEPTION')
export const isShortHaulExemption = () => isConfigTrue('SHORT_HAUL_EXCEPTION')
export const isShortHaul100Exemption = () => isConfigTrue('SHORT_HAUL_100_EXCEPTION')
export const isAgExempt = () => isConfigTrue('SHORT_HAUL_150_AG_EXCEPTION')
export const isPassengerCarrying = () => isConfigTrue('PASSENGER_CARRYING')

export const allowYardMove = () => isConfigTrue('ALLOW_YARD')
export const allowPersonal = () => isConfigTrue('ALLOW_PERSONAL')
export const maxAllowedPCOdometerForDay = () => configNumber('MAX_CANADIAN_PC_KM')

/** The driver's rules and exemptions, under the names that his profile (`lte`) has for them. */
export const rulesOfProfile = () =>
  ({
    cycle: configNumber('CYCLE'),
    restartCycle: configNumber('RESTART_CYCLE'),
    ruleCountry: configNumber('RULE_COUNTRY'),
    canadianOil: isConfigTrue('CANADIAN_OIL'),
    passengerCarrying: isPassengerCarrying(),
    shortHaulException: isShortHaulExemption(),
    shortHaul100Exception: isShortHaul100Exemption(),
    shortHaul150AgException: isAgExempt(),
    oilWaitingTimeException: getOilWaitTimeException(),
    scraExemption: isConfigTrue('SCRA_EXEMPTION'),
    readyMixedExemption: isConfigTrue('READY_MIXED_EXEMPTION'),
    allowYard: allowYardMove(),
    allowPersonal: allowPersonal(),
  }) satisfies Partial<Lte>

/** Whether the driver is exempt from the rules now. For an earlier day, ask `hos/`: it remembers. */
export const isExempt = () => configNumber('CYCLE') === 0

/** Whether an officer sees violations on the phone (`Roadside`), and whether the driver does (`Tablet`). An exempt driver has none. */
export const ShowViolationRoadside = () => !isExempt() && configNumber('SHOW_VIOLATION_ROADSIDE') !== 0
export const ShowViolationTablet = () => !isExempt() && configNumber('SHOW_VIOLATION_TABLET') !== 0
export const checkMissingDataForFMCSA = () => !isExempt() && missingData.inspectionIssues.length > 0

export function getVehicleType(): string {
  if (!isPassengerCarrying()) return 'Tractor'
  return build.limo ? 'Limo' : 'Bus'
}

const CHOICES = {
  [US_RULES]: { cycle: 'US_CYCLE_SELECTION', restart: 'US_RESTART_CYCLE_SELECTION' },
  [CANADIAN_RULES]: { cycle: 'CANADA_CYCLE_SELECTION', restart: 'CANADA_RESTART_CYCLE_SELECTION' },
} as const

/** What the driver has chosen for a country: its number in `cycleList`, and that of `RESTART_CYCLE`. */
export const chosenCycle = (country: RuleCountry) => configNumber(CHOICES[country].cycle)
export const chosenRestart = (country: RuleCountry) => configNumber(CHOICES[country].restart)

/** The cycle for a driver who has chosen none in this country. 0 if the settings name none. */
export function usualCycle(country: RuleCountry): number {
  const usual = Object(fromJson(configText('COUNTRY_RULE_DEFAULT')))
  return wholeNumber(country === US_RULES ? usual.US : usual.Canada) ?? 0
}
