import type { Settings } from '../../config/settings.ts'
import type { SettingValue } from '../../config/store/settingKeys.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES, getCycleCountry, US_RULES } from '../../core/cycles.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { reFormatDateToISO } from '../../core/time/dateTexts.ts'
import { isNumber, wholeNumber } from '../../core/values.ts'
import { numberOrNull, objectOf } from '../fields.ts'
import type { Reply } from '../request.ts'
import {
  AT_START,
  DECIMALS,
  IN_PROFILE,
  ON_REFRESH,
  RULE_NUMBERS,
  RULE_SWITCHES,
  SWITCHES,
  TEXTS,
  UNLESS_ZERO,
  WHOLE_NUMBERS,
} from './settingsFields.ts'

/** The start-up's own request, or a later one. */
export type Occasion = 'start' | 'refresh'

type Read = (value: unknown) => SettingValue | undefined

const text: Read = (value) => (typeof value === 'string' ? value : undefined)
const decimal: Read = (value) => numberOrNull(value) ?? undefined
/** In the form that the server gave it, for a rule goes back to it so. An empty text is off. */
const onOrOff: Read = (value) => {
  if (value === '') return 0
  return isNumber(value) || ['true', 'false'].includes(String(value)) ? (value as SettingValue) : undefined
}
const unlessZero: Read = (value) => wholeNumber(value) || undefined
const emptyIsZero: Read = (value) => (value === '' ? 0 : wholeNumber(value))

/** What a field doesn't say has no value here, and leaves its setting alone. */
const pick = (from: Reply, fields: Record<string, string>, read: Read): Settings =>
  Object.fromEntries(Object.entries(fields).map(([field, key]) => [key, read(from[field])]))

/** The settings that an accepted reply brings. */
export const settingsOf = (reply: Reply, occasion: Occasion): Settings => ({
  ...pick(reply, WHOLE_NUMBERS, wholeNumber),
  ...pick(reply, DECIMALS, decimal),
  ...pick(reply, SWITCHES, onOrOff),
  ...pick(reply, TEXTS, text),
  ...pick(reply, occasion === 'start' ? AT_START : ON_REFRESH, wholeNumber),
  ...pick(reply, UNLESS_ZERO, unlessZero),
  ...pick(objectOf(reply.lte), IN_PROFILE, emptyIsZero),
  ...rulesOf(objectOf(reply.Rules)),
  INVOICE_SYSTEM: wholeNumber(reply.InvoiceSystem) ?? 0,
  NEW_2020_RULES: reFormatDateToISO(String(reply.New2020Rules ?? '')),
  DOT_INSPECT_UNLOCK_CODE: unlockCodeOf(reply, occasion),
  ...(build.canadaSpecific ? { SERVER_STATUS_CHECK: DAY_UNIX } : {}),
  ...(occasion === 'refresh' ? webLinksOf(reply) : {}),
})

/** Of 24 and of 34 hours. */
const US_RESTARTS = [1, 2]

/**
 * A cycle and a restart also become the driver's choice for their country. Without a cycle he is exempt, and keeps his choices;
 * "no restart" is that of the country that the carrier names.
 */
function rulesOf(rules: Reply): Settings {
  const { Cycle, RestartCycle, Country } = rules
  const cycleCountry = getCycleCountry(Number(Cycle)) === US_RULES ? 'US' : 'CANADA'
  const isOfUs = US_RESTARTS.includes(Number(RestartCycle))
  const isNone = wholeNumber(RestartCycle) === 0
  const restartCountry = isOfUs || (isNone && Number(Country) !== CANADIAN_RULES) ? 'US' : 'CANADA'
  return {
    RULES_COMPANY_SET: onOrOff(rules.CompanySetRules),
    ...pick(rules, RULE_NUMBERS, wholeNumber),
    CARRIERS_RULE_COUNTRY: wholeNumber(Country),
    ...pick(rules, RULE_SWITCHES, onOrOff),
    [`${cycleCountry}_CYCLE_SELECTION`]: unlessZero(Cycle),
    [`${restartCountry}_RESTART_CYCLE_SELECTION`]: wholeNumber(RestartCycle),
    ...(build.agriculture ? { SHORT_HAUL_150_AG_EXCEPTION: undefined } : {}),
    ...(build.passenger ? { PASSENGER_CARRYING: 1 } : {}),
  }
}

/** At the start the carrier's word counts even when it is empty; later an empty one, or only zeros, says nothing. */
function unlockCodeOf(reply: Reply, occasion: Occasion): string | undefined {
  const code = objectOf(reply.MOBILE_OPTIONS).DOT_INSPECT_UNLOCK_CODE
  if (code === undefined || code === null) return undefined
  return occasion === 'start' || Number(code) !== 0 ? String(code) : undefined
}

/** The carrier's own pages, as their list in JSON. */
function webLinksOf({ WEB_LINKS_DEFINITION: links, DUAL_COMM_DEVICE_LIST: devices }: Reply): Settings {
  const hasLinks = Array.isArray(links) && links.length > 0
  return {
    WEB_LINKS_SETTINGS: '',
    WEB_LINKS_DEFINITION: hasLinks ? JSON.stringify(links) : '',
    DUAL_COMM_DEVICE_LIST: Array.isArray(devices) ? JSON.stringify(devices) : undefined,
  }
}
