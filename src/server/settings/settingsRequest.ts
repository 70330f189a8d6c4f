import { configText, getConfigID, isConfigTrue } from '../../config/settings.ts'
import type { SettingKey } from '../../config/store/settingKeys.ts'
import { fromJson } from '../../core/values.ts'
import { appState } from '../../records/app/appState.ts'
import { lte } from '../../records/carrier/lte.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import type { Reply } from '../request.ts'
import { RULE_NUMBERS, RULE_SWITCHES } from './settingsFields.ts'
import type { Occasion } from './settingsReply.ts'

/** The fields of the request for the settings. They tell the carrier what the driver has chosen himself. */
export function settingsRequest(occasion: Occasion): Reply {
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

/**
 * Whether the driver has changed his profile, and the carrier doesn't have it yet. False while he is in the set-up: his name may be half
 * typed.
 */
export const isProfileUntold = () => lte.changes === 1 && !lte.quickSetupInProcess

export const isProfileReady = () => isProfileUntold() && mobileSettings.isProfileKnown

/** The rules that the driver has chosen. Undefined if the carrier sets them, or hasn't sent any yet. */
function ownRules(occasion: Occasion): Reply | undefined {
  const { Rules } = mobileSettings
  if (!Rules || isConfigTrue('RULES_COMPANY_SET')) return undefined
  // The server gets switches as 1 or 0 at the start of the app, and later as it has written them itself.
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
