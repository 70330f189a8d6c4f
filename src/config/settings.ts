import { isSecret } from '../core/bytes/secrets.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isTrue } from '../core/values.ts'
import { phone } from '../platform/phone.ts'
import type { SqlFailure, SqlResult, Statement } from '../platform/storage/database.ts'
import { done, refused, type Tried } from '../platform/tried.ts'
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
  ended: Promise.resolve() as Promise<unknown>,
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
export async function storeSettings(settings: Settings): Promise<boolean> {
  const taken = take(settings)
  if (taken.length === 0) return true
  const keys = [...new Set([...taken, ...writes.noted])]
  writes.noted.clear()
  for (const key of keys) writes.missed.delete(key)
  const { secrets, rows } = parted(Object.fromEntries(keys.map((key) => [key, cfgid[key]])))
  const stored = Promise.all([
    orLater(rows, db.transact(rows.flatMap(rowOf))),
    orLater(secrets, storeSecrets(secrets)),
  ])
  writes.ended = Promise.all([writes.ended, stored])
  return (await stored).every(Boolean)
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
  const { secrets, rows } = parted(settings)
  // An older value of a secret, which is just being written, would replace the new one.
  await writes.ended
  const kept = await storeSecrets(secrets)
  const stored = kept.ok ? await db.transact([...statements, ...rows.flatMap(rowOf)]) : kept
  if (stored.ok) Object.assign(cfgid, settings)
  // What counts in this run takes the place of the new secrets.
  else storeLater(secrets.map(([key]) => key))
  return stored
}

function parted(settings: Settings): Record<'secrets' | 'rows', Entry[]> {
  const entries = Object.entries(settings) as Entry[]
  return {
    secrets: entries.filter(([key]) => isSecret(key)),
    rows: entries.filter(([key]) => !isSecret(key)),
  }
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

async function orLater(entries: Entry[], storing: Promise<{ ok: boolean }>): Promise<boolean> {
  const { ok } = await storing
  if (!ok) storeLater(entries.map(([key]) => key))
  return ok
}

/** Stores these settings in ten seconds, with the values that they have by then. */
export function storeLater(keys: SettingKey[]): void {
  for (const key of keys) writes.missed.add(key)
  after('missed settings', 10 * SECOND, storeMissedSettings)
}

/** Tries those again that the phone failed to store. True if all of them are stored now. */
export async function storeMissedSettings(): Promise<boolean> {
  await writes.ended
  return storeSettings(Object.fromEntries([...writes.missed].map((key) => [key, cfgid[key]])))
}

/** Stores all of the secrets, or none. */
export async function storeSecrets(secrets: Entry[]): Promise<Tried<void, 'failed'>> {
  if (secrets.length === 0) return done(undefined)
  try {
    await phone.secrets.set(Object.fromEntries(secrets.map(([key, value]) => [key, String(value)])))
    return done(undefined)
  } catch (fault) {
    deviceLog(`${secrets.map(([key]) => key)} not stored: ${fault}`, 'always')
    return refused('failed', 'The phone keeps no secrets')
  }
}

const isReadable = (value: SettingValue | undefined): value is SettingValue => !isNothing(value)

/** "5" is the same as 5, and an empty text as 0. Two texts are the same only letter by letter. */
export function isSameValue(stored: SettingValue | undefined, value: SettingValue): boolean {
  if (stored === undefined) return false
  if (typeof stored === 'string' && typeof value === 'string') return stored === value
  return Number(stored) === Number(value)
}
