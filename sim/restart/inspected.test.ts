// The whole app, which ended while an officer had the phone.
import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { steppedTime } from '../time.ts'
import { type App, newHandset, startApp } from './startApp.ts'

/**
 * Taken by its place, the third in the list, so the order of `timezoneList` matters here.
 */
const [, , CENTRAL] = timezoneList

/** Dale has locked his phone, and it goes off in the officer's hands. */
async function inspected() {
  // The clock is stepped from before the first start, so all that follows runs on the test's time.
  const time = steppedTime('2026-06-10T08:00')
  onTestFinished(() => void vi.clearAllTimers())
  // Made once and used for each start: the handset carries what one run leaves to the next.
  const [carrier, handset] = [openCarrier(), newHandset()]
  async function start(): Promise<App> {
    const app = await startApp(handset, carrier)
    await time.passes(MINUTE)
    return app
  }
  async function signIn(app: App, name: string): Promise<void> {
    // Not awaited, because the clock must go on and the zone be chosen while the sign-in is under
    // way.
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

test('only the code unlocks the phone, however often it is started again, also without a network', async () => {
  const { time, carrier, handset, start } = await inspected()
  // Only now, as Dale's sign-in came before; all starts from here on are without the carrier.
  carrier.suffer({ kind: 'down' })
  const officer = () => import('../../src/roadside/view/officersPages.ts')
  // Four runs end after 100 ms each, so the lock has to outlast starts that were cut short.
  for (let run = 1; run <= 4; run++) {
    const { life } = await startApp(handset, carrier)
    await time.passes(SECOND / 10)
    life.ends()
  }
  const app = await start()
  expect((await officer()).isViewMissing()).toBe(true)

  const { endInspection } = await import('../../src/roadside/view/exitRecap.ts')
  // The wrong code comes first and must leave the phone locked, so that the second round can still
  // ask for the right one.
  for (const { code, isLocked } of [
    { code: 'WRONG', isLocked: true },
    { code: '4471', isLocked: false },
  ]) {
    // Left running, since its prompt is filled in and answered by the lines below.
    void endInspection()
    await time.passes(SECOND)
    app.prompt.shown!.fields[0].inputFld = code
    app.modalButton(1)
    await time.passes(SECOND)
    expect((await officer()).isViewMissing()).toBe(isLocked)
  }
  // Another start shows that the unlocking was stored and didn't just hold for the run in which
  // the code was given.
  app.life.ends()
  await start()
  expect((await officer()).isViewMissing()).toBe(false)
})

test('who signs in on such a phone is not locked out of it', async () => {
  const { start, signIn } = await inspected()
  const app = await start()
  // Takes away the signed-in driver but not the inspect setting, so the next start has a locked
  // phone that belongs to nobody.
  await app.storeSettings({ USERID: '', USER_KEY: '' })
  app.life.ends()

  const next = await start()
  expect(next.topPage()).toBe('login')
  // A driver other than the one who locked it must get to the home page without a code.
  await signIn(next, 'Renee')
  expect(next.topPage()).toBe('home')
})
