// The whole app, which ended while an officer had the phone.
import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { steppedTime } from '../time.ts'
import { never } from './killable.ts'
import { type App, newHandset, startApp } from './startApp.ts'

const [, , CENTRAL] = timezoneList

/** Dale has locked his phone, and it goes off in the officer's hands. */
async function inspected() {
  const time = steppedTime('2026-06-10T08:00')
  onTestFinished(() => void vi.clearAllTimers())
  const [carrier, handset] = [openCarrier(), newHandset()]
  async function start(): Promise<App> {
    const app = await startApp(handset, carrier)
    await time.passes(MINUTE)
    return app
  }
  async function signIn(app: App, name: string): Promise<void> {
    void app.signIn(carrier.driver(name))
    await time.passes(SECOND)
    app.choosesZone(CENTRAL)
    await time.passes(2 * MINUTE)
  }
  const app = await start()
  await signIn(app, 'Dale')
  await app.storeSettings({ CURRENTLY_IN_INSPECT_MODE: 3 })
  app.life.ends()
  return { time, carrier, handset, start, signIn }
}

test('the locked view comes back with each start, also without a network, and whoever starts again before it is there', async () => {
  const { time, carrier, handset, start } = await inspected()
  carrier.suffer({ kind: 'down' })
  for (let run = 1; run <= 4; run++) {
    const { topPage, life } = await start()
    expect(topPage()).toBe('elogrecap')
    life.ends()
  }
  for (let run = 1; run <= 4; run++) {
    const { life } = await startApp(handset, carrier)
    await time.passes(SECOND / 10)
    life.ends()
  }
  expect((await start()).topPage()).toBe('elogrecap')
})

test('a view that does not come back gives the phone back with the third start', async () => {
  const { start } = await inspected()
  const opening = '../../src/roadside/view/openRecap.ts'
  onTestFinished(() => void vi.doUnmock(opening))
  const isOpen: boolean[] = []
  for (let run = 1; run <= 3; run++) {
    // Anew for each run: a mock keeps the modules with which it was made.
    vi.doMock(opening, async (load) => ({ ...(await load<object>()), openRecap: never }))
    const { life } = await start()
    const { roadside } = await import('../../src/records/log/roadside.ts')
    isOpen.push(!roadside.showInspectionMode)
    life.ends()
  }
  expect(isOpen).toEqual([false, false, true])
})

test('who signs in on such a phone is not locked out of it', async () => {
  const { start, signIn } = await inspected()
  const app = await start()
  expect(app.topPage()).toBe('elogrecap')
  await app.storeSettings({ USERID: '', USER_KEY: '' })
  app.life.ends()

  const next = await start()
  expect(next.topPage()).toBe('login')
  await signIn(next, 'Renee')
  expect(next.topPage()).toBe('home')
})
