import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { isSecret } from '../core/secrets.ts'
import { isTrue } from '../core/values.ts'
import { phone } from '../platform/phone.ts'
import { db } from './db.ts'
import { firstValue, isNothing, type SettingKey, type SettingValue } from './store/settingKeys.ts'

export type Settings = Partial<Record<SettingKey, SettingValue>>

/** What every reader sees. The table behind it is read at the start only. */
const cfgid = record<Settings>(() => ({}))

/** As its writer left it: a text stays a text, even when it holds digits. Undefined while nobody has set it. */
export function getConfigID(key: SettingKey): SettingValue | undefined {
  const value = cfgid[key]
  return value === true ? 1 : value
}

/** Where a setting is missing or holds no number, its first value counts. */
export const configNumber = (key: SettingKey): number =>
  numberIn(getConfigID(key)) ?? numberIn(firstValue(key)) ?? 0

function numberIn(value: SettingValue | undefined): number | undefined {
  const number = typeof value === 'boolean' ? Number(value) : Number.parseFloat(String(value))
  return Number.isNaN(number) ? undefined : number
}

export const configText = (key: SettingKey): string => String(getConfigID(key) ?? firstValue(key) ?? '')

export const isConfigTrue = (key: SettingKey): boolean =>
  isTrue(getConfigID(key) ?? firstValue(key) ?? false) === 1

/** For this run only. A missing or unreadable value leaves the setting alone. */
export function setConfigID(key: SettingKey, value: SettingValue | undefined): void {
  if (isReadable(value)) cfgid[key] = value
}

/** For the next runs too. Writes nothing while the value stays the same, and leaves alone what `setConfigID` does. */
export async function setConfigSettingsStr(key: SettingKey, value: SettingValue | undefined): Promise<void> {
  if (!isReadable(value) || isSameValue(cfgid[key], value)) return
  if (key === 'MODEM_ADDRESS' && value)
    await storeSettings({ LAST_MODEM_ADDRESS: value, MODEM_ADDRESS: value })
  else await storeSettings({ [key]: value })
}

/** For the next runs too, in one transaction and whatever they held before. Secrets go to the phone's secret store. */
export async function storeSettings(settings: Settings): Promise<void> {
  const entries = (Object.entries(settings) as [SettingKey, SettingValue][]).filter(([, value]) =>
    isReadable(value),
  )
  Object.assign(cfgid, Object.fromEntries(entries))
  const secrets = entries.filter(([key]) => isSecret(key))
  const rows = entries.filter(([key]) => !isSecret(key)).map(([key, value]) => [String(value), key])
  await Promise.all([
    db.writeAll('UPDATE settings SET value = ? WHERE cfgid = ?', rows),
    ...secrets.map(([key, value]) => storeSecret(key, value)),
  ])
}

/** False when the phone can't keep it: as with a row that isn't stored, the value lasts for this run. */
export async function storeSecret(key: SettingKey, value: SettingValue): Promise<boolean> {
  try {
    await phone.secrets.set(key, String(value))
    return true
  } catch (fault) {
    deviceLog(`${key} not stored: ${fault}`, 'always')
    return false
  }
}

/** After a log-out every setting counts as missing until the app starts again. */
export function resetConfigIDs(): void {
  for (const key of Object.keys(cfgid)) delete cfgid[key as SettingKey]
}

const isReadable = (value: SettingValue | undefined): value is SettingValue => !isNothing(value)

/** "5" is 5, and nothing is 0; two texts are the same only letter by letter. */
export function isSameValue(stored: SettingValue | undefined, value: SettingValue): boolean {
  if (stored === undefined) return false
  if (typeof stored === 'string' && typeof value === 'string') return stored === value
  return Number(stored) === Number(value)
}
