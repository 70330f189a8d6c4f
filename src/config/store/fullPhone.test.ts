import { beforeEach, expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import { resetRecords } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { db } from '../db.ts'
import { getConfigID, setConfigSettingsStr, storeMissedSettings, storeSettings } from '../settings.ts'
import { loadSettings } from './loadSettings.ts'

const fillsUp = () => db.write('PRAGMA query_only = 1')
const hasRoom = () => db.write('PRAGMA query_only = 0')
const inTable = (key: string) => db.read('SELECT value FROM settings WHERE cfgid = ?', [key])

beforeEach(async () => {
  await emptyPhone(-1)
  return cancelAll
})

test('a first start that can store nothing has failed', async () => {
  await fillsUp()
  expect((await loadSettings()).ok).toBe(false)
})

test('a later start goes on, and a setting that got no row then is stored all the same', async () => {
  await loadSettings()
  await db.write("DELETE FROM settings WHERE cfgid IN ('PERSON_ID', 'METRIC')")
  await fillsUp()
  expect((await loadSettings()).ok).toBe(true)
  await hasRoom()
  await storeSettings({ PERSON_ID: 41 })
  await storeMissedSettings()
  expect([await inTable('PERSON_ID'), await inTable('METRIC')]).toEqual([[{ value: '41' }], [{ value: '1' }]])
})

test('a store that failed says so, and is made up for with the newest values', async () => {
  await loadSettings()
  const { set } = phone.secrets
  phone.secrets.set = () => Promise.reject(new Error('full'))
  expect(await storeSettings({ USER_KEY: 'Zk3' })).toBe(false)
  await fillsUp()
  expect(await storeSettings({ CYCLE: 5, METRIC: 0 })).toBe(false)
  expect(await setConfigSettingsStr('METRIC', 0)).toBe(false)

  await hasRoom()
  phone.secrets.set = set
  await storeSettings({ CYCLE: 6, HOME_TIMEZONE: -5 })
  expect(await storeMissedSettings()).toBe(true)
  resetRecords()
  await loadSettings()
  expect((['CYCLE', 'METRIC', 'USER_KEY'] as const).map(getConfigID)).toEqual([6, 0, 'Zk3'])
})

test('the driver hears what an exit would lose, and the app stores it once there is room', async () => {
  const { driver, phone, time } = await simulatedDay()
  await fillsUp()
  await storeSettings({ MODEM_NAME: 'V2' })
  phone.lifeCycle.pressBack()
  driver.answers('OK')
  await time.passes(70 * SECOND)
  expect(phone.dialogs.open.map(({ title }) => title)).toContain('NOT STORED')
  driver.answers('Cancel')

  await hasRoom()
  await time.passes(20 * SECOND)
  expect(phone.lifeCycle.exited).toBe(false)
  expect(await inTable('MODEM_NAME')).toEqual([{ value: 'V2' }])
})
