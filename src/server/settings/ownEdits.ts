import { getConfigID, isConfigTrue, isSameValue, type Settings } from '../../config/settings.ts'
import { SETTINGS, type SettingKey, type SettingValue } from '../../config/store/settingKeys.ts'
import { driversFirstRules } from '../../config/store/settleSettings.ts'
import { isTrue } from '../../core/values.ts'
import { type Lte, lte } from '../../records/carrier/lte.ts'

const KEYS = Object.keys(SETTINGS) as SettingKey[]

export type OwnEdits = ReturnType<typeof watchOwnEdits>

/**
 * Begins when a request leaves: what the driver sets before its reply comes stays as he set it. So does what he has chosen
 * of his rules before his carrier's first ones came, unless the carrier leaves him no choice.
 */
export function watchOwnEdits() {
  const settings: Settings = Object.fromEntries(KEYS.map((key) => [key, getConfigID(key)]))
  const firstRules = isConfigTrue('AWAITS_OWN_SETTINGS') ? driversFirstRules() : {}
  const profile = { ...lte }
  const isSameInProfile = (name: string) => lte[name as keyof Lte] === profile[name as keyof Lte]

  return {
    beganInSetUp: profile.quickSetupInProcess === 1,
    sparedIn(news: Settings): Settings {
      const isCompanySet = isTrue(news.RULES_COMPANY_SET ?? 0) === 1
      const before = isCompanySet ? settings : { ...settings, ...firstRules }
      return Object.fromEntries(
        Object.entries(news).filter(([key]) =>
          isSame(getConfigID(key as SettingKey), before[key as SettingKey]),
        ),
      )
    },
    sparedInProfile: (news: Partial<Lte>): Partial<Lte> =>
      Object.fromEntries(Object.entries(news).filter(([name]) => isSameInProfile(name))),
    isProfileSame: () => Object.keys(lte).every(isSameInProfile),
  }
}

const isSame = (now: SettingValue | undefined, before: SettingValue | undefined) =>
  now === before || (before !== undefined && isSameValue(now, before))
