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

/** The settings in memory, which all readers see. The table `settings` is read at the start only. */
const cfgid = record<Settings>(() => ({}))

const { after } = ownTimers()

type Entry = [key: SettingKey, value: SettingValue]

const writes = record(() => ({
  /** Settings that the phone failed to store. They are tried again. */
  missed: new Set<SettingKey>(),
  /** Settings of `noteSettings`, which go with the next write. */
  noted: new Set<SettingKey>(),
  /** Settles when no write is under way. */
  ended: Promise.resolve(),
}))

/** The value with the type that its writer gave it: '5' stays a text. Only `true` reads as 1. Undefined while nobody has set it. */
export function getConfigID(key: SettingKey): SettingValue | undefined {
  const value = cfgid[key]
  return value === true ? 1 : value
}

/** If the setting is missing or holds no number, its first value counts. */
export const configNumber = (key: SettingKey): number =>
  numberIn(getConfigID(key)) ?? numberIn(firstValue(key)) ?? 0

function numberIn(value: SettingValue | undefined): number | undefined {
  const number = typeof value === 'boolean' ? Number(value) : Number.parseFloat(String(value))
  return Number.isNaN(number) ? undefined : number
}

export const configText = (key: SettingKey): string => String(getConfigID(key) ?? firstValue(key) ?? '')

export const isConfigTrue = (key: SettingKey): boolean =>
  isTrue(getConfigID(key) ?? firstValue(key) ?? false) === 1

/** Changes the setting in memory only: the next run doesn't know of it. A missing value, or `NaN`, changes nothing. */
export function setConfigID(key: SettingKey, value: SettingValue | undefined): void {
  if (isReadable(value)) cfgid[key] = value
}

/** As `storeSettings`, for one setting. A value that stays the same isn't written again; a missing one, or `NaN`, changes nothing. */
export async function setConfigSettingsStr(
  key: SettingKey,
  value: SettingValue | undefined,
): Promise<boolean> {
  if (!isReadable(value) || (isSameValue(cfgid[key], value) && !writes.missed.has(key))) return true
  const isNewDevice = key === 'MODEM_ADDRESS' && value
  return storeSettings(isNewDevice ? { LAST_MODEM_ADDRESS: value, MODEM_ADDRESS: value } : { [key]: value })
}

/**
 * Changes the settings for this run and the next ones, in one transaction. Secrets go to the phone's secret store. False if the phone
 * couldn't store them: they count in this run all the same, and are tried again.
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
 * For settings that change all the time, such as the last position. They count at once, and are stored with the next write of another
 * setting. That comes within half a minute while a driver is signed in, so a killed app loses no more than that.
 */
export function noteSettings(settings: Settings): void {
  for (const key of take(settings)) writes.noted.add(key)
}

/** Puts the settings into memory. Returns the keys that had a value. */
function take(settings: Settings): SettingKey[] {
  const entries = (Object.entries(settings) as Entry[]).filter(([, value]) => isReadable(value))
  Object.assign(cfgid, Object.fromEntries(entries))
  return entries.map(([key]) => key)
}

/**
 * Stores settings in one transaction with other rows: all of it or nothing. Secrets lie in another store, and go first. The other way
 * round, a killed app could keep a driver's name without his key, and he couldn't get in without network.
 */
export async function storeSettingsWith(
  statements: readonly Statement[],
  settings: Settings,
): Promise<Tried<SqlResult[], SqlFailure>> {
  const entries = Object.entries(settings) as Entry[]
  const secrets = entries.filter(([key]) => isSecret(key))
  const rows = entries.filter(([key]) => !isSecret(key))
  // An older value of a secret that is being written, or waits for it, would replace the new one.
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

/** For a transaction of other rows that may store these settings, too. They don't count in this run: call `storeSettings` after it. */
export const settingRows = (settings: Settings): Statement[] =>
  (Object.entries(settings) as Entry[]).flatMap(rowOf)

/** Adds the row if it is missing: a start on a full phone may have left a new setting without one. */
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

/** Stores these settings in ten seconds, with the values that they have by then. */
export function storeLater(keys: SettingKey[]): void {
  for (const key of keys) writes.missed.add(key)
  if (keys.length > 0) after('missed settings', 10 * SECOND, storeMissedSettings)
}

/** Tries those again that the phone failed to store. True if all of them are stored now. */
export async function storeMissedSettings(): Promise<boolean> {
  await writes.ended
  return storeSettings(Object.fromEntries([...writes.missed].map((key) => [key, cfgid[key]])))
}

/** Stores all of the secrets, or none. False if the phone couldn't. */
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

/** "5" is the same as 5, and an empty text as 0. Two texts are the same only letter by letter. */
export function isSameValue(stored: SettingValue | undefined, value: SettingValue): boolean {
  if (stored === undefined) return false
  if (typeof stored === 'string' && typeof value === 'string') return stored === value
  return Number(stored) === Number(value)
}
