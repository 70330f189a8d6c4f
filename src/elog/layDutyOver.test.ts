import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { setConfigID } from '../config/settings.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { dayDelta } from '../core/time/clock.ts'
import { addCity } from '../places/cityCache.ts'
import { IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { lastPosition, setLastPosition } from '../records/route/lastPosition.ts'
import { type Manifest, routeData } from '../records/route/routeData.ts'
import { addDutyBeside } from './addDutyBeside.ts'
import { lockElog } from './certification.ts'
import { changeDay, NO_CHANGE, readDay } from './changeDay.ts'
import { layDutyOver } from './layDutyOver.ts'
import { at, DAY, row, rowsOf, textOf } from './testing/testLog.ts'

const TULSA = { city: 'Tulsa', state: 'OK', lat: 36.154, lon: -95.993 }

beforeEach(async () => {
  await emptyPhone()
  setLastPosition({ city: 'Laredo' })
})

const write = (text: string) => changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf(text) }))
const log = async () => textOf(await readDay(DAY))
const from = (status: Duty, start: string, end: string) => ({
  status,
  starttime: at(start),
  endtime: at(end),
  city: 'Laredo',
  state: 'TX',
})

test.each<{ where: string; allows?: 'ALLOW_DRIVE_UPDATE' | 'ALLOW_PC_TO_DRIVE'; after: string }>([
  { where: 'driving was recorded', after: 'drive 8-12' },
  {
    where: 'the day is kept under the older recorder rule',
    allows: 'ALLOW_DRIVE_UPDATE',
    after: 'drive 8-9, off* 9-10, pc 9-10, drive 10-12',
  },
  {
    where: 'the carrier lets driving become personal conveyance',
    allows: 'ALLOW_PC_TO_DRIVE',
    after: 'drive 8-9, off* 9-10, pc 9-10, drive 10-12',
  },
])('the driver enters personal conveyance where $where', async ({ allows, after }) => {
  if (allows) setConfigID(allows, 1)
  await write('drive 8-12')
  const { outcome } = await layDutyOver({
    ...from(OFF_DUTY, '9', '10'),
    moveType: IN_PERSONAL_CONVEYANCE,
    manualEdit: true,
  })
  expect([outcome, await log()]).toEqual([allows ? 'changed' : 'driving stands', after])
})

test('what he enters into hours without a truck belongs to the one that he had that day', async () => {
  routeData.manifest[DAY] = { RouteTracktorID: 43 } as Manifest
  await write('off 0-24')
  await layDutyOver(from(ON_DUTY, '9', '10'))
  expect((await readDay(DAY)).map(({ assetid }) => assetid)).toEqual([null, 43, null])
})

test('a certified day takes neither an edit nor a duty', async () => {
  await write('off 0-24')
  await lockElog(DAY)
  const duty = { ...from(ON_DUTY, '9', '10'), assetid: null }
  expect([(await layDutyOver(duty)).outcome, await addDutyBeside(duty)]).toEqual(['locked', 'locked'])
  expect(await log()).toBe('off 0-24, cert 0-0')
})

test('a duty is added up to midnight, and leaves the driving before it as long as it was', async () => {
  await write('drive 8-9')
  await addDutyBeside({ ...from(ON_DUTY, '23:30', '24:30'), assetid: null, moveType: NO_MOVE })
  expect(await log()).toBe('drive 8-9, on 23:30-24')
})

test('an edit whose row can’t be stored takes nothing away, and comes whole as soon as it can', async () => {
  const time = steppedTime()
  await write('off 8-9, sleep 9-10, off 10-12')
  await db.write(`CREATE TRIGGER full BEFORE INSERT ON elog BEGIN SELECT RAISE(ABORT, 'full'); END`)
  expect(await layDutyOver(from(ON_DUTY, '8:30', '11'))).toMatchObject({ outcome: 'failed' })
  expect(await log()).toBe('off 8-9, sleep 9-10, off 10-12')

  await db.write('DROP TRIGGER full')
  await time.passes(MINUTE)
  expect(await log()).toBe('off 8-8:30, on 8:30-11, off 11-12')
})

test('a duty entered where the truck stands keeps its town, and has its location text before it can be certified', async () => {
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ ...TULSA, country: 'US' })
  setLastPosition({ lat: TULSA.lat, lon: TULSA.lon })
  await write('off 0-24')
  await (await layDutyOver({ ...from(ON_DUTY, '9', '10'), city: 'Dock 4' })).located
  const citydist = expect.stringMatching(/^Tulsa, OK -- /)
  expect((await readDay(DAY)).slice(1)).toMatchObject([
    { city: 'Dock 4', citydist },
    { city: 'Tulsa', citydist },
  ])
})

test('what he corrects in the midst of a duty of another day was where that had begun, and so is what goes on behind it', async () => {
  setLastPosition({ lat: TULSA.lat, lon: TULSA.lon, at: at('24') + 8 * HOUR })
  const then = { lat: '37.21', lon: '-93.29' }
  const inserts = rowsOf('drive 6-7, on 7-9').map((row, place) => ({
    ...row,
    ...then,
    city: 'Republic',
    odometer: 100 + place,
  }))
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts }))
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ city: 'Springfield', state: 'MO', lat: 37.21, lon: -93.29, country: 'US' })
  // The form names the town where the driver is now.
  const laid = await layDutyOver({
    ...from(SLEEPER, '7:30', '8'),
    city: 'Tulsa',
    state: 'OK',
    manualEdit: true,
  })
  await laid.located
  const there = { ...then, odometer: 101 }
  expect(await readDay(DAY)).toMatchObject([{ ...then, odometer: 100 }, there, there, there])
  const town = { city: 'Springfield', state: 'MO' }
  expect((await readDay(DAY)).slice(2)).toMatchObject([town, town])
})

test('who halted before midnight, and had Driving until then, keeps the miles of that drive', async () => {
  const lastDay = dayDelta(DAY, 1)
  const inserts = [row('drive* 23-24', { odometer: 100 }), row('off 0-6', { odometer: 150 }, lastDay)]
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts }), { lastDay })
  await layDutyOver({ ...from(OFF_DUTY, '23:45', '24'), manualEdit: true })
  expect((await readDay(DAY)).map(({ odometer }) => odometer)).toEqual([100, 150])
})

test('the place of an entered duty is looked up, but is not where the driver is now', async () => {
  setConfigID('USE_CITY_CACHE', 1)
  await addCity({ ...TULSA, country: 'US' })
  const inserts = rowsOf('off 0-24').map((row) => ({
    ...row,
    lat: String(TULSA.lat),
    lon: String(TULSA.lon),
  }))
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts }))
  await (await layDutyOver(from(ON_DUTY, '9', '10'))).located
  expect((await readDay(DAY))[1]).toMatchObject({ city: 'Tulsa', state: 'OK' })
  expect(lastPosition.city).toBe('Laredo')
})
