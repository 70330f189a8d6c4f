/*
 * Signs a driver in against a simulated carrier and checks the state he then works with. Both
 * tests go through `askToLogin` and hand its accepted reply to `signInWith`. The first looks at
 * duty, time zone and event log afterwards, the second at the upload gauge while the log is still
 * loading.
 */
import { expect, test } from 'vitest'
import { watch } from 'vue'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone } from '../../sim/carrier/driverPhone.ts'
import { db } from '../config/db.ts'
import { storeSettings } from '../config/settings.ts'
import { busy } from '../core/screen/prompts/busy.ts'
import { getHomeTimeZone } from '../core/time/clock.ts'
import { timezoneList } from '../records/app/timezoneList.ts'
import { duty } from '../records/log/duty.ts'
import { uploadGauge } from '../upload/uploadGauge.ts'
import { askToLogin } from './login.ts'
import { signInWith } from './signIn.ts'

const [, , CENTRAL] = timezoneList

// A driver who was driving comes back on duty: 2 becomes 3. In the last row the 4 is a
// certification and no duty, so the 0 before it holds.
test.each([
  { before: 'on duty', log: [3], now: 3 },
  { before: 'in the sleeper berth', log: [1], now: 1 },
  { before: 'driving', log: [2], now: 3 },
  { before: 'off duty, with his day certified', log: [0, 4], now: 0 },
])('who was $before goes on with $now, in the home terminal that he had the phone remember', async (was) => {
  const carrier = openCarrier()
  await driverPhone(carrier)
  const { id, email, password } = carrier.driver('Dale')
  // 6 is the `ID` by which the zone is found again; the clock reports that same zone as 7.
  await storeSettings({ PERSON_ID: id, REMEMBER_TIME_ZONE_ON_LOGIN: 6 })
  const last = carrier.holdings.logs[id].slice(-was.log.length)
  // `slice` copies the array but not its rows, so this changes the carrier's own log.
  for (const [place, row] of last.entries()) row.DUTYSTATUS = was.log[place]

  const answer = await askToLogin({ email, password, retyped: '', isNew: false })
  if (answer.result !== 'accepted') throw new Error(answer.result)
  await signInWith(answer.reply, { remembersZone: true })
  expect(duty.currentDuty).toBe(was.now)
  expect(getHomeTimeZone()).toBe(7)
  const started = "SELECT 1 FROM eventlog WHERE msg = 'App Started for version, 6.0.1.0, Timezone = 7'"
  expect(await db.read(started)).toHaveLength(1)
})

test('the home page greets a new driver without two weeks that his carrier lacks', async () => {
  const carrier = openCarrier()
  await driverPhone(carrier)
  const { email, password } = carrier.driver('Dale')
  const answer = await askToLogin({ email, password, retyped: '', isNew: false })
  if (answer.result !== 'accepted') throw new Error(answer.result)

  const missing: number[] = []
  const look = (message: string) =>
    message.includes('Data Loading') && missing.push(uploadGauge().daysRemaining)
  // With `sync` the gauge is read at the very moment the message is set. Vue would otherwise run
  // the callback later, when the log may have arrived.
  watch(() => busy.modalMessage, look, { flush: 'sync' })
  await signInWith(answer.reply, { remembersZone: false, zone: CENTRAL })
  expect(missing[0]).toBe(0)
})
