import { hoursOnDuty } from '../../config/facts/ruleChoices.ts'
import { configText, getConfigID, isConfigTrue, setConfigID } from '../../config/settings.ts'
import type { SettingKey } from '../../config/store/settingKeys.ts'
import { build } from '../../core/build.ts'
import { fromJson } from '../../core/values.ts'
import { appState } from '../../records/app/appState.ts'
import { lte } from '../../records/carrier/lte.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import type { Reply } from '../request.ts'
import { RULE_NUMBERS, RULE_SWITCHES } from './settingsFields.ts'
import type { Occasion } from './settingsReply.ts'

/** What the phone says when it asks for its settings: the driver's own choices go with it. */
export function settingsRequest(occasion: Occasion): Reply {
  if (occasion === 'refresh') dropAgricultureException()
  const common = {
    AGREEMENT: appState.agreedToTerms || undefined,
    CURRENT_ENGINE_CONNECTION: getConfigID('ENABLE_ENGINE_CONNECTION'),
    RULES: ownRules(occasion),
    MOBILE_OPTIONS: unlockCode(),
  }
  if (occasion === 'start') return common
  const links = fromJson(configText('WEB_LINKS_SETTINGS')) ?? ''
  return { ...common, LTE: isProfileReady() ? { ...lte } : undefined, WEB_LINKS_SETTINGS: links }
}

/** The driver has set something up that the carrier hasn't confirmed. Half a name or half a new password waits for the end of the set-up. */
export const isProfileUntold = () => lte.changes === 1 && !lte.quickSetupInProcess

export const isProfileReady = () => isProfileUntold() && mobileSettings.isProfileKnown

/** Undefined where the carrier has set the rules, or nothing is known of them yet. */
function ownRules(occasion: Occasion): Reply | undefined {
  const { Rules } = mobileSettings
  if (!Rules || isConfigTrue('RULES_COMPANY_SET')) return undefined
  if (occasion === 'refresh') setConfigID('MAX_HOURS_CLOCKEDIN', hoursOnDuty())
  const readSwitch = occasion === 'refresh' ? getConfigID : (key: SettingKey) => Number(isConfigTrue(key))
  return { ...Rules, ...valuesOf(RULE_NUMBERS, getConfigID), ...valuesOf(RULE_SWITCHES, readSwitch) }
}

const valuesOf = (fields: Record<string, SettingKey>, read: (key: SettingKey) => unknown): Reply =>
  Object.fromEntries(Object.entries(fields).map(([field, key]) => [field, read(key)]))

function unlockCode(): Reply {
  const code = configText('DOT_INSPECT_UNLOCK_CODE').toUpperCase()
  if (!code) return {}
  return { DOT_INSPECT_UNLOCK_CODE: Number(code) === 0 ? '' : code }
}

/** Short-haul editions know no agriculture. */
function dropAgricultureException(): void {
  const { ogm, shortHaulDriver, construction, waste } = build
  if (!(ogm || shortHaulDriver || construction || waste)) return
  if (!lte.shortHaul150AgException && !isConfigTrue('SHORT_HAUL_150_AG_EXCEPTION')) return
  lte.shortHaul150AgException = false
  lte.changes = 1
  setConfigID('SHORT_HAUL_150_AG_EXCEPTION', 0)
}
