import { isSecret } from '../core/bytes/secrets.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isTrue } from '../core/values.ts'
import { phone } from '../platform/phone.ts'
import type { SqlFailure, SqlResult, Statement } from '../platform/storage/database.ts'
import { refused, type Tried } from '../platform/tried.ts'
import { db } from './db.ts'
import { firstValue, isNothing, type SettingKey, type SettingValue } from './store/settingKeys.ts'

export type Settings = Partial<Record<SettingKey, SettingValue>>

/** What every reader sees. The table behind it is read at the start only. */
const cfgid = record<Settings>(() => ({}))

const { after } = ownTimers()

type Entry = [key: SettingKey, value: SettingValue]

const writes = record(() => ({
  /** What the phone didn't take. */
  missed: new Set<SettingKey>(),
  /** What goes with the next write. */
  noted: new Set<SettingKey>(),
  /** Settles when none is on its way. */
  ended: Promise.resolve(),
}))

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

/** As `storeSettings`, but writes nothing while the value stays the same, and leaves alone what `setConfigID` does. */
export async function setConfigSettingsStr(
  key: SettingKey,
  value: SettingValue | undefined,
): Promise<boolean> {
  if (!isReadable(value) || (isSameValue(cfgid[key], value) && !writes.missed.has(key))) return true
  const isNewDevice = key === 'MODEM_ADDRESS' && value
  return storeSettings(isNewDevice ? { LAST_MODEM_ADDRESS: value, MODEM_ADDRESS: value } : { [key]: value })
}

/**
 * For the next runs too, in one transaction and whatever they held before. Secrets go to the phone's secret store. False
 * when the phone didn't take them: they count all the same, and are tried again.
 */
export function storeSettings(settings: Settings): Promise<boolean> {
  const keys = new Set(take(settings))
  if (keys.size > 0) for (const key of writes.noted) keys.add(key)
  for (const key of keys) {
    writes.missed.delete(key)
    writes.noted.delete(key)
  }
  const stored = write([...keys].map((key) => [key, cfgid[key]!]))
  writes.ended = Promise.allSettled([writes.ended, stored]).then(() => undefined)
  return stored
}

/**
 * What changes all the time, and may be half a minute old when the next run begins: it waits for the next write, which
 * comes twice a minute at least, and spares the phone one of its own.
 */
export function noteSettings(settings: Settings): void {
  for (const key of take(settings)) writes.noted.add(key)
}

/** For this run. Answers which of them hold something. */
function take(settings: Settings): SettingKey[] {
  const entries = (Object.entries(settings) as Entry[]).filter(([, value]) => isReadable(value))
  Object.assign(cfgid, Object.fromEntries(entries))
  return entries.map(([key]) => key)
}

/**
 * Settings that tell the same as other rows, in one transaction with these: all of it or nothing. Secrets go first: a driver's
 * name without his key would lock him out where there is no network.
 */
export async function storeSettingsWith(
  statements: readonly Statement[],
  settings: Settings,
): Promise<Tried<SqlResult[], SqlFailure>> {
  const entries = Object.entries(settings) as Entry[]
  const secrets = entries.filter(([key]) => isSecret(key))
  const rows = entries.filter(([key]) => !isSecret(key))
  // An older value that waits, or is on its way, would take their place.
  for (const [key] of secrets) writes.missed.delete(key)
  if (secrets.length > 0) await writes.ended
  const keepsSecrets = await storeSecrets(secrets)
  const stored = keepsSecrets
    ? await db.transact([...statements, ...rows.flatMap(rowOf)])
    : refused<SqlFailure>('failed', 'The phone keeps no secrets')
  if (!stored.ok) {
    storeLater(secrets.map(([key]) => key))
    return stored
  }
  Object.assign(cfgid, settings)
  for (const [key] of rows) writes.missed.delete(key)
  return stored
}

async function write(entries: Entry[]): Promise<boolean> {
  const secrets = entries.filter(([key]) => isSecret(key))
  const rows = entries.filter(([key]) => !isSecret(key))
  const outcomes = await Promise.all([
    noteMissed(
      rows,
      db.transact(rows.flatMap(rowOf)).then(({ ok }) => ok),
    ),
    noteMissed(secrets, storeSecrets(secrets)),
  ])
  return !outcomes.includes(false)
}

/** A start on a full phone may have left a new setting without its row. */
const rowOf = ([key, value]: Entry): Statement[] => [
  { sql: 'UPDATE settings SET value = ? WHERE cfgid = ?', values: [String(value), key] },
  {
    sql: 'INSERT INTO settings (cfgid, value) SELECT ?, ? WHERE NOT EXISTS (SELECT 1 FROM settings WHERE cfgid = ?)',
    values: [key, String(value), key],
  },
]

async function noteMissed(entries: Entry[], storing: Promise<boolean>): Promise<boolean> {
  const isStored = await storing
  if (!isStored) storeLater(entries.map(([key]) => key))
  return isStored
}

/** They go to the store a little later, as they are by then. */
export function storeLater(keys: SettingKey[]): void {
  for (const key of keys) writes.missed.add(key)
  if (keys.length > 0) after('missed settings', 10 * SECOND, storeMissedSettings)
}

/** True when no setting is in memory only, but for what was noted lately. */
export async function storeMissedSettings(): Promise<boolean> {
  await writes.ended
  return storeSettings(Object.fromEntries([...writes.missed].map((key) => [key, cfgid[key]])))
}

/** False when the phone can't keep them: then it keeps none. */
export async function storeSecrets(secrets: Entry[]): Promise<boolean> {
  if (secrets.length === 0) return true
  try {
    await phone.secrets.set(Object.fromEntries(secrets.map(([key, value]) => [key, String(value)])))
    return true
  } catch (fault) {
    deviceLog(`${secrets.map(([key]) => key)} not stored: ${fault}`, 'always')
    return false
  }
}

const isReadable = (value: SettingValue | undefined): value is SettingValue => !isNothing(value)

/** "5" is 5, and nothing is 0; two texts are the same only letter by letter. */
export function isSameValue(stored: SettingValue | undefined, value: SettingValue): boolean {
  if (stored === undefined) return false
  if (typeof stored === 'string' && typeof value === 'string') return stored === value
  return Number(stored) === Number(value)
}
