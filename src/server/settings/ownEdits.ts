import { getConfigID, type Settings } from '../../config/settings.ts'
import { SETTINGS, type SettingKey } from '../../config/store/settingKeys.ts'
import { type Lte, lte } from '../../records/carrier/lte.ts'

const KEYS = Object.keys(SETTINGS) as SettingKey[]

export type OwnEdits = ReturnType<typeof watchOwnEdits>

/** Begins when a request leaves: what the driver sets before its reply comes stays as he set it. */
export function watchOwnEdits() {
  const settings = new Map(KEYS.map((key) => [key, getConfigID(key)]))
  const profile = { ...lte }
  const isSameSetting = (key: string) => getConfigID(key as SettingKey) === settings.get(key as SettingKey)
  const isSameInProfile = (name: string) => lte[name as keyof Lte] === profile[name as keyof Lte]

  return {
    sparedIn: (news: Settings): Settings =>
      Object.fromEntries(Object.entries(news).filter(([key]) => isSameSetting(key))),
    sparedInProfile: (news: Partial<Lte>): Partial<Lte> =>
      Object.fromEntries(Object.entries(news).filter(([name]) => isSameInProfile(name))),
    isProfileSame: () => Object.keys(lte).every(isSameInProfile),
  }
}
