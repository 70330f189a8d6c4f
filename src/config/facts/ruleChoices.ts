import { build } from '../../core/build.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { fromJson, wholeNumber } from '../../core/values.ts'
import type { Lte } from '../../records/carrier/lte.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { missingData } from '../../records/log/missingData.ts'
import { configNumber, configText, isConfigTrue } from '../settings.ts'
import type { SettingKey } from '../store/settingKeys.ts'

const ALBERTA_CYCLE = 8

/** The rules that the driver has chosen, or a border stop for him; the country where he is based. */
export const isCanadianRuleSet = () => configNumber('RULE_COUNTRY') === CANADIAN_RULES
export const isCanadian = () => configNumber('HOME_COUNTRY') === CANADIAN_RULES

/** Whose rules hold now: those of the country where the truck is, or the chosen ones while nobody knows that. */
export const getCurrentCountry = (): RuleCountry =>
  hoursLeft.ruleCountry ?? (isCanadianRuleSet() ? CANADIAN_RULES : US_RULES)
/** What they still allow today. */
export const ownHours = () => (getCurrentCountry() === CANADIAN_RULES ? hoursLeft.canadian : hoursLeft.us)

export const isAlbertaRules = () =>
  getCurrentCountry() === CANADIAN_RULES && configNumber('CANADA_CYCLE_SELECTION') === ALBERTA_CYCLE

/** The changes of the US rules of September 2020 count at that time. */
export const new2020Rules = (time = Date.now()) => time > configNumber('NEW_2020_RULES')

export const getOilWaitTimeException = () => isConfigTrue('OIL_WAITING_TIME_EXCEPTION')
export const isShortHaulExemption = () => isConfigTrue('SHORT_HAUL_EXCEPTION')
export const isShortHaul100Exemption = () => isConfigTrue('SHORT_HAUL_100_EXCEPTION')
export const isAgExempt = () => isConfigTrue('SHORT_HAUL_150_AG_EXCEPTION')
export const isPassengerCarrying = () => isConfigTrue('PASSENGER_CARRYING')

/** The window of a working day, by the short-haul exemption that the driver claims. */
export function hoursOnDuty(claims: (exemption: SettingKey) => boolean = isConfigTrue): number {
  if (claims('SHORT_HAUL_100_EXCEPTION')) return 12
  return claims('SHORT_HAUL_EXCEPTION') ? 16 : 14
}

export const allowYardMove = () => isConfigTrue('ALLOW_YARD')
export const allowPersonal = () => isConfigTrue('ALLOW_PERSONAL')
export const maxAllowedPCOdometerForDay = () => configNumber('MAX_CANADIAN_PC_KM')

/** The rules and exemptions that the driver has chosen, as his profile tells them. */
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

/** The driver is exempt from the rules now. What he was on an earlier day, `hos/` remembers. */
export const isExempt = () => configNumber('CYCLE') === 0

/** He sees no violations, and neither does an officer. */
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

/** What the driver has chosen for a country, as the settings number it. */
export const chosenCycle = (country: RuleCountry) => configNumber(CHOICES[country].cycle)
export const chosenRestart = (country: RuleCountry) => configNumber(CHOICES[country].restart)

/** The cycle with which a country begins, for who has none there; 0 where the settings name none. */
export function usualCycle(country: RuleCountry): number {
  const usual = Object(fromJson(configText('COUNTRY_RULE_DEFAULT')))
  return wholeNumber(country === US_RULES ? usual.US : usual.Canada) ?? 0
}
