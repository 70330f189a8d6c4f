// The whole app, which ended while an officer had the phone.
import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { steppedTime } from '../time.ts'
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
  return { time, carrier, start, signIn }
}

test('the locked view comes back twice, also without a network; the third start gives the phone back', async () => {
  const { carrier, start } = await inspected()
  carrier.suffer({ kind: 'down' })
  const pages: unknown[] = []
  for (let run = 1; run <= 3; run++) {
    const { topPage, life } = await start()
    pages.push(topPage())
    life.ends()
  }
  expect(pages).toEqual(['elogrecap', 'elogrecap', 'home'])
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
