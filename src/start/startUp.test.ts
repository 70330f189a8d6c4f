import { expect, onTestFinished, test, vi } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import type { Trouble } from '../../sim/carrier/trouble.ts'
import { type SimulatedPhone, simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../core/units.ts'
import type { HomeTimeZone } from '../records/timezoneList.ts'

/** The phone's battery is taken out and put back: what runs is gone, what was stored is there. */
async function startApp(phone: SimulatedPhone) {
  const now = Date.now()
  vi.clearAllTimers()
  // It has set the clock back, too.
  vi.setSystemTime(now)
  vi.resetModules()
  const { usePhone } = await import('../platform/phone.ts')
  usePhone(phone)
  const { connectParts } = await import('./connectParts.ts')
  const { openLog } = await import('./openLog.ts')
  const { startUp } = await import('./startUp.ts')
  const { pageStack, pushPage } = await import('../core/screen/pageStack.ts')
  const { askToLogin } = await import('../login/login.ts')
  const { signInWith } = await import('../login/signIn.ts')
  const { setCurrentDuty } = await import('../recording/dutyChange.ts')
  const { duty } = await import('../records/duty.ts')
  const { db } = await import('../config/db.ts')
  connectParts()
  await openLog()
  await pushPage('home')
  const started = startUp()

  return {
    started,
    duty,
    setCurrentDuty,
    page: () => pageStack.pages.at(-1)!,
    async signIn(email: string, password: string) {
      const answer = await askToLogin({ email, password, retyped: '', isNew: false })
      if (answer.result !== 'accepted') throw new Error(answer.result)
      return signInWith(answer.reply, { remembersZone: false })
    },
    log: () => db.read('SELECT * FROM elog WHERE status <= 3 ORDER BY starttime'),
  }
}

/** Dale has signed in this morning and is on duty. */
async function workingDay() {
  const time = steppedTime('2026-06-10T13:00')
  onTestFinished(() => {
    vi.clearAllTimers()
  })
  const carrier = openCarrier()
  const phone = simulatedPhone()
  phone.http.server = carrier.answer

  const app = await startApp(phone)
  await time.passes(10 * SECOND)
  const signedIn = app.signIn('dale.hutchins@springriver.example', 'bluejay7')
  await time.passes(20 * SECOND)
  const central = { ID: 3, standardOffset: -6, noDst: false, tzSetting: -5 } as HomeTimeZone
  ;(app.page().options.choose as (zone: HomeTimeZone) => void)(central)
  await time.passes(MINUTE)
  await signedIn
  await app.setCurrentDuty(3)
  await time.passes(2 * MINUTE)
  return { app, carrier, phone, time }
}

test('a driver signs in and has the log of the last two weeks', async () => {
  const { app } = await workingDay()
  expect(app.page().name).toBe('home')
  expect(app.duty.currentDuty).toBe(3)
  const days = new Set((await app.log()).map((row) => (row as { logdate: number }).logdate))
  expect(days.size).toBe(15)
})

test.each<{ server: string; trouble?: Trouble; page: string }>([
  { server: 'is there', page: 'home' },
  { server: "can't be reached", trouble: { kind: 'down' }, page: 'home' },
  { server: 'is hidden behind a Wi-Fi login', trouble: { kind: 'wi-fi login' }, page: 'home' },
  { server: 'refuses', trouble: { kind: 'refuses' }, page: 'home' },
  { server: 'rejects the user key', trouble: { kind: 'rejects keys' }, page: 'login' },
])('a phone that died starts goes on from the same log when the server $server', async (way) => {
  const { app, carrier, phone, time } = await workingDay()
  const before = await app.log()

  carrier.suffer(way.trouble)
  const next = await startApp(phone)
  await time.passes(2 * MINUTE)
  await next.started
  expect(next.page().name).toBe(way.page)
  expect((await next.log()).slice(0, before.length - 1)).toEqual(before.slice(0, -1))
  if (way.page === 'login') return

  expect(next.duty.currentDuty).toBe(3)
  await time.passes(HOUR)
  const last = (await next.log()).at(-1) as { status: number; endtime: number }
  expect(last.status).toBe(3)
  expect(Math.abs(last.endtime - Date.now())).toBeLessThanOrEqual(MINUTE)
})
