import type { Settings } from '../../config/settings.ts'
import type { SettingValue } from '../../config/store/settingKeys.ts'
import { ofThisEdition } from '../../config/store/settleSettings.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES, getCycleCountry, US_RULES } from '../../core/cycles.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { instantFromText } from '../../core/time/dateTexts.ts'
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

export type Occasion = 'start' | 'refresh'

type Read = (value: unknown) => SettingValue | undefined

const text: Read = (value) => (typeof value === 'string' ? value : undefined)
export const decimal = (value: unknown) => numberOrNull(value) ?? undefined
/** Keeps the server's own form, as "true" or 1, because rules are sent back in it. An empty text is off. */
const onOrOff: Read = (value) => {
  if (value === '') return 0
  return isNumber(value) || ['true', 'false'].includes(String(value)) ? (value as SettingValue) : undefined
}
export const unlessZero = (value: unknown) => wholeNumber(value) || undefined
const emptyIsZero: Read = (value) => (value === '' ? 0 : wholeNumber(value))

/** Reads each field. One that is missing or unreadable becomes undefined, which leaves its setting as it is. */
const pick = (from: Reply, fields: Record<string, string>, read: Read): Settings =>
  Object.fromEntries(Object.entries(fields).map(([field, key]) => [key, read(from[field])]))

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
  NEW_2020_RULES: instantFromText(String(reply.New2020Rules ?? '')),
  DOT_INSPECT_UNLOCK_CODE: unlockCodeOf(reply, occasion),
  ...(build.canadaSpecific ? { SERVER_STATUS_CHECK: DAY_UNIX } : {}),
  ...(occasion === 'refresh' ? webLinksOf(reply) : {}),
})

/** The restarts of 24 and of 34 hours. */
const US_RESTARTS = [1, 2]

/**
 * A cycle is also stored as the driver's choice for its country, as is a restart. So when he comes back over the border, he gets it again.
 * Cycle 0 exempts him, and leaves those choices alone. Restart 0 belongs to the country that the carrier names.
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
    ...ofThisEdition(),
  }
}

/** At the start any code of the carrier's counts, even an empty one. Later, an empty code or one of zeros changes nothing. */
function unlockCodeOf(reply: Reply, occasion: Occasion): string | undefined {
  const code = objectOf(reply.MOBILE_OPTIONS).DOT_INSPECT_UNLOCK_CODE
  if (code === undefined || code === null) return undefined
  return occasion === 'start' || Number(code) !== 0 ? String(code) : undefined
}

/** "Web links" are a form that the carrier has the driver fill in. The request has just told his entries: they begin anew. */
function webLinksOf({ WEB_LINKS_DEFINITION: links, DUAL_COMM_DEVICE_LIST: devices }: Reply): Settings {
  const hasLinks = Array.isArray(links) && links.length > 0
  return {
    WEB_LINKS_SETTINGS: '',
    WEB_LINKS_DEFINITION: hasLinks ? JSON.stringify(links) : '',
    DUAL_COMM_DEVICE_LIST: Array.isArray(devices) ? JSON.stringify(devices) : undefined,
  }
}
