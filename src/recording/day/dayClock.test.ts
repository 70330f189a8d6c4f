import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { getConfigID } from '../../config/settings.ts'
import { setStartDayClockTime } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { usePhone } from '../../platform/phone.ts'
import type { ClockdaylogRow } from '../../records/rows/log/clockdaylog.ts'
import { clockDeviceIn, clockDeviceOut, closeLeftClock } from './dayClock.ts'

beforeEach(async () => {
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
})

const clocked = () => db.read<ClockdaylogRow>('SELECT * FROM clockdaylog ORDER BY clockin')

test('a working day has one row, however often it is clocked', async () => {
  const time = steppedTime('2026-06-10T08:00:20')
  const begin = Date.now()
  await clockDeviceOut()
  await Promise.all([clockDeviceIn(), clockDeviceIn()])
  expect([await clocked(), getConfigID('CLOCK_IN_DAY')]).toMatchObject([
    [{ clockin: begin, clockout: null }],
    begin,
  ])
  await time.passes(HOUR)
  await clockDeviceOut()
  await clockDeviceOut()
  expect([await clocked(), getConfigID('CLOCK_IN_DAY')]).toMatchObject([[{ clockout: begin + HOUR }], 0])
})

test('a clock-in right behind a clock-out stays open', async () => {
  const time = steppedTime('2026-06-10T08:00:20')
  await clockDeviceIn()
  await time.passes(HOUR)
  await Promise.all([clockDeviceOut(), clockDeviceIn()])
  expect(await clocked()).toMatchObject([{ clockout: Date.now() }, { clockin: Date.now(), clockout: null }])
})

test('a working day that is over before the log has taken its beginning is closed', async () => {
  const time = steppedTime('2026-06-10T08:00:20')
  const begun = clockDeviceIn(wait(2 * SECOND).then(() => true))
  await clockDeviceOut()
  await time.passes(3 * SECOND)
  await begun
  expect([await clocked(), getConfigID('CLOCK_IN_DAY')]).toMatchObject([
    [{ clockout: expect.any(Number) }],
    0,
  ])
})

test('a day that a killed app left open ends with it, unless the driver is still at work', async () => {
  steppedTime('2026-06-10T08:00:20')
  await clockDeviceIn()
  const killedAt = Date.now() + 30 * SECOND
  await closeLeftClock(killedAt)
  expect(await clocked()).toMatchObject([{ clockout: null }])
  setStartDayClockTime(0)
  await closeLeftClock(killedAt)
  expect(await clocked()).toMatchObject([{ clockout: killedAt }])
})
