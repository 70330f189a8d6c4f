/*
 * Checks settings in both places where they live: in memory, through functions such as
 * `getConfigID`, and in the table, through `inTable`. Each test starts on an empty phone with its
 * settings loaded. Calling `loadSettings` again within a test stands for the next run, which knows
 * only what was stored.
 */
import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import { db } from './db.ts'
import {
  configNumber,
  getConfigID,
  isConfigTrue,
  noteSettings,
  setConfigID,
  setConfigSettingsStr,
} from './settings.ts'
import { loadSettings } from './store/loadSettings.ts'
import type { SettingKey } from './store/settingKeys.ts'

beforeEach(async () => {
  await emptyPhone(-1)
  await loadSettings()
})

/**
 * Returns a list, so that a missing row, `[]`, differs from an empty value, and a second row for
 * the same key would show.
 */
async function inTable(key: SettingKey) {
  const rows = await db.read<{ value: unknown }>('SELECT value FROM settings WHERE cfgid = ?', [key])
  return rows.map(({ value }) => value)
}

test.each([
  [true, 1],
  [false, false],
  ['12', '12'],
  [0, 0],
])('%j reads as %j', (written, read) => {
  setConfigID('MODEM_NAME', written)
  expect(getConfigID('MODEM_NAME')).toBe(read)
})

test('a changed setting lasts; what is missing or no number changes nothing', async () => {
  // The first value of `METRIC` is 1, so a 0 after loading can only come from the store.
  await setConfigSettingsStr('METRIC', 0)
  for (const nothing of [undefined, Number.NaN, 'undefined', 'NaN'])
    await setConfigSettingsStr('METRIC', nothing)
  await loadSettings()
  expect(configNumber('METRIC')).toBe(0)
  expect(await inTable('METRIC')).toEqual(['0'])
})

test('a value that reads the same is not written again', async () => {
  // Changes the row behind memory's back. Memory still holds 15, which counts as the same as '15',
  // so the mark survives unless something is written.
  await db.write("UPDATE settings SET value = 'untouched' WHERE cfgid = 'DAYS_CERT_REQ'")
  await setConfigSettingsStr('DAYS_CERT_REQ', '15')
  expect(await inTable('DAYS_CERT_REQ')).toEqual(['untouched'])
})

test('the last engine device stays known when the driver forgets the present one', async () => {
  await setConfigSettingsStr('MODEM_ADDRESS', 'D4:36:39:00:12:9A')
  // An empty address is no new device, so only `MODEM_ADDRESS` changes.
  await setConfigSettingsStr('MODEM_ADDRESS', '')
  expect(await inTable('LAST_MODEM_ADDRESS')).toEqual(['D4:36:39:00:12:9A'])
})

test('a setting that nobody has set counts as its first value', () => {
  expect(isConfigTrue('MODEM_NAME')).toBe(false)
  expect(configNumber('INVOICE_SYSTEM')).toBe(0)
})

test('a number keeps its fraction, and a switch that is off counts as 0', () => {
  expect(configNumber('GPS_MOTION_MINIMUM_DISTANCE')).toBe(0.25)
  // The first value is 1, so this also shows that `false` is a value of its own and doesn't fall
  // back.
  setConfigID('ALLOW_YARD', false)
  expect(configNumber('ALLOW_YARD')).toBe(0)
})

test('an unlock code lies in the secret store only', async () => {
  await setConfigSettingsStr('DOT_INSPECT_UNLOCK_CODE', '0042')
  await loadSettings()
  expect(getConfigID('DOT_INSPECT_UNLOCK_CODE')).toBe('0042')
  expect(await inTable('DOT_INSPECT_UNLOCK_CODE')).toEqual([])
})

test('what was only noted counts at once, and is stored with the next setting as it is by then', async () => {
  noteSettings({ LAST_LAT: 37.1, LAST_LON: -94.5 })
  noteSettings({ LAST_LAT: 37.2 })
  expect(configNumber('LAST_LAT')).toBe(37.2)
  // Any changed setting takes the noted ones along. An unchanged value would return early and
  // store nothing.
  await setConfigSettingsStr('METRIC', 0)
  expect([await inTable('LAST_LAT'), await inTable('LAST_LON')]).toEqual([['37.2'], ['-94.5']])
})
