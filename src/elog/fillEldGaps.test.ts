import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { db } from '../config/db.ts'
import { noteSilence } from '../config/facts/silences.ts'
import { noteSettings } from '../config/settings.ts'
import { MINUTE } from '../core/text/units.ts'
import { appState } from '../records/app/appState.ts'
import { motion } from '../records/engine/motion.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { setLastPosition } from '../records/route/lastPosition.ts'
import { type Manifest, routeData } from '../records/route/routeData.ts'
import { lockElog } from './certification.ts'
import { changeDay, NO_CHANGE, readDay } from './changeDay.ts'
import { fillEldGaps } from './fillEldGaps.ts'
import { at, DAY, rowsOf, textOf } from './testing/testLog.ts'

beforeEach(async () => {
  steppedTime('2026-06-11T09:00')
  await emptyPhone()
})

const write = (text: string) => changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf(text) }))
const log = async () => textOf(await readDay(DAY))

test('a repair tells whether it closed a hole, and finds nothing to do the next time', async () => {
  await write('off 0-8, on 9-24')
  expect([await fillEldGaps(DAY), await log()]).toEqual(['filled', 'off 0-9, on 9-24'])
  expect(await fillEldGaps(DAY)).toBe('unchanged')
})

test('a first log day without any duty begins in the last known town', async () => {
  setLastPosition({ city: 'Laredo' })
  await write('inspection 8-8:10')
  expect([await fillEldGaps(DAY), await log()]).toEqual(['filled', 'off 0-24, inspection 8-8:10'])
  expect((await readDay(DAY))[0].city).toBe('Laredo')
})

test('the truck stood over the days between with the odometer of its last drive, also if he drove while he rested by his log', async () => {
  const inserts = rowsOf('on 0-8, off 8-24').map((row) => ({ ...row, assetid: 41, odometer: 256_393 }))
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts }))
  noteSettings({ TRUCK_STANDS: JSON.stringify([{ truck: 41, driver: 7, day: DAY, miles: 256_398 }]) })
  routeData.manifest[at('24')] = { RouteTracktorID: 41 } as Manifest
  steppedTime('2026-06-13T09:00')
  await fillEldGaps(at('24'))
  expect(await readDay(at('24'))).toMatchObject([{ assetid: 41, odometer: 256_398 }])
})

test('who signs in after a day off can certify it at once: his truck has told where it stood', async () => {
  await write('off 0-24')
  const dayOff = at('24')
  const stand = { odometer: 256_393, lat: 37.07, lon: -94.54 }
  noteSilence({ from: dayOff, until: at('57'), hasDriven: false, stand, truck: 41 })
  steppedTime('2026-06-13T09:00')
  expect(await fillEldGaps(dayOff, { force: true })).toBe('filled')
})

test('today is left to a driver who is still being asked about it, and tomorrow to itself', async () => {
  await write('off 0-24')
  const [today, tomorrow] = [at('24'), at('48')]
  expect(await fillEldGaps(today)).toBe('unchanged')
  duty.todayIsReady = true
  expect([await fillEldGaps(today), await fillEldGaps(tomorrow)]).toEqual(['filled', 'unchanged'])
  expect(textOf(await readDay(today), today)).toBe('off 0-9')
})

test('a repair that can’t be stored tells of no fix', async () => {
  await write('off 0-8, drive 9-24')
  await db.write(`CREATE TRIGGER full BEFORE UPDATE ON elog BEGIN SELECT RAISE(ABORT, 'full'); END`)
  expect([await fillEldGaps(DAY), await log()]).toEqual(['failed', 'off 0-8, drive 9-24'])
})

test('a certified day keeps its hole', async () => {
  await write('off 0-8')
  await lockElog(DAY)
  expect([await fillEldGaps(DAY), await log()]).toEqual(['locked', 'off 0-8, cert 0-0'])
})

test.each<{ when: string; holds: () => void; day?: number }>([
  {
    when: 'the driver is using the app',
    holds: () => Object.assign(motion, { lastUserTap: Date.now() - 1 }),
  },
  {
    when: 'the phone slept while it drove',
    holds: () => {
      duty.currentDuty = DRIVING
      appState.lastAwakeAt = Date.now() - 7 * MINUTE
    },
  },
  { when: 'the time is no log day', holds: () => undefined, day: at('1') },
])('nothing is repaired while $when', async ({ holds, day = DAY }) => {
  await write('off 0-8')
  holds()
  expect([await fillEldGaps(day), await log()]).toEqual(['unchanged', 'off 0-8'])
})

test('a phone without any log waits for the server’s', async () => {
  expect([await fillEldGaps(DAY), await log()]).toEqual(['unchanged', ''])
})
