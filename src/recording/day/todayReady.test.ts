import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { at, DAY, rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { usePhone } from '../../platform/phone.ts'
import { duty } from '../../records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { storeEldSummary } from '../../server/lists/daySummaries.ts'
import recording from '../start.ts'
import { processMidnight } from './midnight.ts'
import { isTodayReady } from './todayReady.ts'

beforeEach(async () => {
  steppedTime('2026-06-10T08:00:20')
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
  await storeSettings({ CURRENT_DUTY_SINCE: at('-1') })
  return cancelAll
})

const log = async () => textOf(await readDay(DAY))
const beginWith = (startAppDuty: Duty) => {
  duty.startAppDuty = startAppDuty
  return isTodayReady()
}
const isAsked = () => expect.poll(() => prompt.shown?.modalTitle).toBe('LOG IS NOT UP TO DATE')

test('a day that begins at rest is told from midnight, and noted', async () => {
  await beginWith(OFF_DUTY)
  expect(await log()).toBe('off 0-8:01')
  expect(await db.read('SELECT msg FROM eventlog')).toEqual([
    { msg: 'Updating log from midnight to Off Duty at 06/10/2026' },
  ])
})

test.each([
  { when: 'nobody else knows', server: '', after: 'drive* 0-8:01' },
  { when: 'the server’s rows come meanwhile', server: 'off 0-7, on 7-8', after: 'off 0-7, on 7-8' },
])('whoever starts at work is asked what he did since midnight; where $when: $after', async (told) => {
  const ready = beginWith(ON_DUTY)
  await isAsked()
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rowsOf(told.server) }))
  modalButton(3)
  await ready
  expect(await log()).toBe(told.after)
})

test('the repair of a new day waits for what the driver says about its beginning', async () => {
  await changeDay(at('-24'), () => ({ ...NO_CHANGE, inserts: rowsOf('on 0-23:50', at('-24')) }))
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: at('-24') }] })
  routeData.lastDayBegun = at('-24')
  Object.assign(duty, { currentDuty: ON_DUTY, startAppDuty: ON_DUTY })
  const begun = processMidnight()
  await isAsked()
  // An app that is killed now must find the day still to be begun.
  expect(routeData.lastDayBegun).toBe(at('-24'))
  modalButton(2)
  await begun
  expect([await log(), routeData.lastDayBegun]).toEqual(['sleep 0-8:01', DAY])
})

test('the next driver on the phone is asked for himself', async () => {
  recording.listen()
  await beginWith(OFF_DUTY)
  setPeopleID(8)
  const ready = beginWith(ON_DUTY)
  await isAsked()
  modalButton(4)
  await ready
  expect(await log()).toBe('on 0-8:01')
})
