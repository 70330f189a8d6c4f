import { isSecret } from '../../core/bytes/secrets.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { phone } from '../../platform/phone.ts'
import type { SqlValue, Statement } from '../../platform/storage/database.ts'
import { done, type Tried } from '../../platform/tried.ts'
import type { SettingsRow } from '../../records/rows/settings.ts'
import { db } from '../db.ts'
import { isSameValue, type Settings, storeSecrets } from '../settings.ts'
import { firstValue, readStored, SETTINGS, type SettingKey } from './settingKeys.ts'

const KEYS = Object.keys(SETTINGS) as SettingKey[]
const SECRETS = KEYS.filter(isSecret)
const IN_TABLE = KEYS.filter((key) => !isSecret(key))

/** An earlier build stored these again and again. If there is more than one row, none of them counts. */
const PILED_UP = ['STOP_ON_TERMINATE_GPS', 'HIDE_NEW_TRAILER', 'HIDE_NEW_TRACTOR']

export type Found = {
  settings: Settings
  /** The value in the last row of each key, as it is stored. */
  rows: Map<string, SqlValue>
  secrets: Settings
  piledUp: string[]
}

export async function readSettings(): Promise<Tried<Found, 'failed'>> {
  const [read, secrets] = await Promise.all([
    db.tryRead<SettingsRow>('SELECT cfgid, value FROM settings ORDER BY rowid'),
    readSecrets(),
  ])
  if (!read.ok) {
    deviceLog(` Error select: ${read.detail}`, 'always')
    return read
  }
  const piledUp = PILED_UP.filter((key) => read.value.filter(({ cfgid }) => cfgid === key).length > 1)
  const counted = read.value.filter(({ cfgid }) => !piledUp.includes(cfgid))
  return done({
    settings: { ...valuesOf(counted), ...secrets },
    rows: new Map(counted.map(({ cfgid, value }) => [cfgid, value])),
    secrets,
    piledUp,
  })
}

async function readSecrets(): Promise<Settings> {
  const kept = await Promise.all(SECRETS.map(async (key) => [key, await readSecret(key)] as const))
  return Object.fromEntries(kept.filter(([, value]) => value !== undefined))
}

/** Undefined if the phone can't read its secrets any more. The app starts all the same, and the driver signs in again. */
async function readSecret(key: SettingKey): Promise<string | undefined> {
  try {
    return await phone.secrets.get(key)
  } catch (fault) {
    deviceLog(`${key} not readable: ${fault}`, 'always')
    return undefined
  }
}

/** Of several rows with the same key, the last readable one counts. If there is none, the setting has its first value. */
function valuesOf(rows: SettingsRow[]): Settings {
  const settings: Settings = Object.fromEntries(KEYS.map((key) => [key, firstValue(key)]))
  for (const { cfgid, value } of rows) {
    if (!Object.hasOwn(SETTINGS, cfgid)) continue
    const key = cfgid as SettingKey
    settings[key] = readStored(key, value) ?? settings[key]
  }
  return settings
}

/** Stores new and changed settings, in one transaction. Returns the keys of those that the phone failed to store. */
export async function writeSettings(found: Found, settings: Settings): Promise<SettingKey[]> {
  const changedSecrets = SECRETS.filter(
    (key) => ![found.secrets[key], firstValue(key)].includes(settings[key]),
  )
  const kept = await storeSecrets(changedSecrets.map((key) => [key, settings[key] ?? '']))

  // An earlier build kept secrets in the table. They are deleted there only after the phone's secret store has taken them.
  const inTheClear = kept.ok ? SECRETS.filter((key) => found.rows.has(key)) : []
  const changeOf = (key: SettingKey) =>
    changedRow(key, found.rows.get(key), settings[key] as SqlValue | undefined)
  const written = await db.transact([
    ...[...found.piledUp, ...inTheClear].map((key) => ({
      sql: 'DELETE FROM settings WHERE cfgid = ?',
      values: [key],
    })),
    ...IN_TABLE.flatMap(changeOf),
  ])
  return [
    ...(kept.ok ? [] : changedSecrets),
    ...(written.ok ? [] : IN_TABLE.filter((key) => changeOf(key).length > 0)),
  ]
}

function changedRow(key: SettingKey, stored: SqlValue | undefined, value: SqlValue = null): Statement[] {
  if (stored === undefined)
    return [{ sql: 'INSERT INTO settings (cfgid, value) VALUES (?, ?)', values: [key, value] }]
  if (value === null || isSameValue(stored ?? undefined, value)) return []
  return [{ sql: 'UPDATE settings SET value = ? WHERE cfgid = ?', values: [value, key] }]
}
