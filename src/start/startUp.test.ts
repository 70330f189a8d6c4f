import { expect, onTestFinished, test, vi } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import type { Trouble } from '../../sim/carrier/trouble.ts'
import { type SimulatedPhone, simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { HOUR, MINUTE, SECOND } from '../core/units.ts'
import type { ElogRow } from '../records/elogRow.ts'
import { timezoneList } from '../records/timezoneList.ts'

// Each start loads the whole app.
vi.setConfig({ testTimeout: 20_000 })

const [, , CENTRAL] = timezoneList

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
  const { pageStack } = await import('../core/screen/pageStack.ts')
  const { askToLogin } = await import('../login/login.ts')
  const { signInWith } = await import('../login/signIn.ts')
  const { setCurrentDuty } = await import('../recording/dutyChange.ts')
  const { duty } = await import('../records/duty.ts')
  const { db } = await import('../config/db.ts')
  connectParts()
  await openLog()
  const started = startUp()
  const page = () => pageStack.pages.at(-1)!

  return {
    started,
    duty,
    db,
    setCurrentDuty,
    page: () => page().name,
    async signIn(email: string, password: string) {
      const answer = await askToLogin({ email, password, retyped: '', isNew: false }, { force: true })
      if (answer.result !== 'accepted') throw new Error(answer.result)
      return signInWith(answer.reply, { remembersZone: false })
    },
    chooses: (zone?: typeof CENTRAL) => (page().options.choose as (choice: typeof zone) => void)(zone),
    /** The duties of everybody who has worked with this phone. */
    log: () => db.read<ElogRow>('SELECT * FROM elog WHERE status <= 3 ORDER BY starttime'),
  }
}

type App = Awaited<ReturnType<typeof startApp>>

async function firstStart() {
  const time = steppedTime('2026-06-10T13:00')
  onTestFinished(() => {
    vi.clearAllTimers()
  })
  const carrier = openCarrier()
  const phone = simulatedPhone()
  phone.http.server = carrier.answer
  const app = await startApp(phone)
  await time.passes(10 * SECOND)

  async function signIn(app: App, name: string) {
    const { email, password } = carrier.driver(name)
    const signedIn = app.signIn(email, password)
    await time.passes(20 * SECOND)
    app.chooses(CENTRAL)
    await time.passes(MINUTE)
    await signedIn
  }
  return { app, carrier, phone, time, signIn }
}

/** Dale has signed in this morning and is on duty. */
async function workingDay() {
  const start = await firstStart()
  await start.signIn(start.app, 'Dale')
  await start.app.setCurrentDuty(3)
  await start.time.passes(2 * MINUTE)
  return start
}

test('a driver signs in and has the log of the last two weeks', async () => {
  const { app } = await workingDay()
  expect(app.page()).toBe('home')
  expect(app.duty.currentDuty).toBe(3)
  expect(new Set((await app.log()).map(({ logdate }) => logdate)).size).toBe(15)
})

const told = ({ status, starttime, endtime }: ElogRow) => [status, starttime, endtime]

test.each<{ server: string; trouble?: Trouble }>([
  { server: 'is there' },
  { server: 'is slow', trouble: { kind: 'slow', ms: 25 * SECOND } },
  { server: "can't be reached", trouble: { kind: 'down' } },
  { server: 'is hidden behind a Wi-Fi login', trouble: { kind: 'wi-fi login' } },
  { server: 'refuses', trouble: { kind: 'refuses' } },
])('a phone that died goes on at once from the same log when the server $server', async ({ trouble }) => {
  const { app, carrier, phone, time } = await workingDay()
  const before = await app.log()

  carrier.suffer(trouble)
  const next = await startApp(phone)
  await time.passes(SECOND)
  await next.started
  expect(next.page()).toBe('home')
  expect(next.duty.currentDuty).toBe(3)

  await time.passes(HOUR)
  const after = await next.log()
  expect(after.slice(0, -1).map(told)).toEqual(before.slice(0, -1).map(told))
  expect(after.at(-1)!.status).toBe(3)
  expect(Math.abs(after.at(-1)!.endtime - Date.now())).toBeLessThanOrEqual(MINUTE)
})

test('a driver whose key is rejected works until the next start, signs in again and has lost nothing', async () => {
  const { app, carrier, phone, time, signIn } = await workingDay()
  carrier.suffer({ kind: 'rejects keys' })
  await time.passes(HOUR)
  await app.setCurrentDuty(1)
  await time.passes(HOUR)
  await app.setCurrentDuty(3)
  await time.passes(MINUTE)

  await startApp(phone)
  await time.passes(MINUTE)
  expect(phone.lifeCycle.reloads).toBe(1)
  const next = await startApp(phone)
  await time.passes(MINUTE)
  expect(next.page()).toBe('login')

  carrier.suffer()
  await signIn(next, 'Dale')
  await time.passes(2 * MINUTE)
  expect(next.duty.currentDuty).toBe(3)
  const today = (await next.log()).slice(-3)
  expect(today.map(({ status }) => status)).toEqual([3, 1, 3])
  expect(carrier.holdings.logs[50211].slice(-3).map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([3, 1, 3])
})

test('a login counts only with its home terminal', async () => {
  const { app, carrier, phone, time } = await firstStart()
  const { email, password } = carrier.driver('Dale')
  const goesBack = app.signIn(email, password)
  await time.passes(SECOND)
  expect(app.page()).toBe('hometimezone')
  app.chooses(undefined)
  await goesBack
  expect(app.page()).toBe('login')

  void app.signIn(email, password)
  await time.passes(SECOND)
  const next = await startApp(phone)
  await time.passes(SECOND)
  expect(next.page()).toBe('login')
})

test('two drivers of one tablet see and send only their own', async () => {
  const { app, carrier, phone, time, signIn } = await firstStart()
  await signIn(app, 'Renee')
  await app.setCurrentDuty(3)
  carrier.suffer({ kind: 'rejects keys' })
  await time.passes(HOUR)
  await startApp(phone)
  await time.passes(MINUTE)

  carrier.suffer()
  const next = await startApp(phone)
  await time.passes(MINUTE)
  await signIn(next, 'Dale')
  await next.setCurrentDuty(1)
  await time.passes(HOUR)

  const [renee, dale] = ['Renee', 'Dale'].map((name) => carrier.driver(name).id)
  const dutiesOf = (person: number, log: ElogRow[]) =>
    log.filter(({ peopleid }) => peopleid === person).map(({ status }) => status)
  const log = await next.log()
  expect(dutiesOf(renee, log).at(-1)).toBe(3)
  expect(dutiesOf(dale, log).slice(-2)).toEqual([0, 1])
  expect(carrier.holdings.logs[dale].slice(-2).map(({ DUTYSTATUS }) => DUTYSTATUS)).toEqual([0, 1])
  expect(await next.db.read('SELECT * FROM clockdaylog')).toEqual([])
})
