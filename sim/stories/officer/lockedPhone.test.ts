// The whole app, which ended while an officer had the phone.
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList

/** Dale has locked his phone for an officer, and the app ends in the officer's hands. */
async function inspected() {
  const time = steppedTime('2026-06-10T08:00')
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

test('only the code unlocks the phone, however often it is started again, also without a network', async () => {
  const { time, carrier, handset, start } = await inspected()
  carrier.suffer({ kind: 'down' })
  const officer = () => import('../../../src/roadside/view/officersPages.ts')
  for (let run = 1; run <= 4; run++) {
    const { life } = await startApp(handset, carrier)
    await time.passes(SECOND / 10)
    life.ends()
  }
  const app = await start()
  expect((await officer()).isViewMissing()).toBe(true)

  const { endInspection } = await import('../../../src/roadside/view/exitRecap.ts')
  for (const { code, isLocked } of [
    { code: 'WRONG', isLocked: true },
    { code: '4471', isLocked: false },
  ]) {
    void endInspection()
    await time.passes(SECOND)
    app.prompt.shown!.fields[0].inputFld = code
    app.modalButton(1)
    await time.passes(SECOND)
    expect((await officer()).isViewMissing()).toBe(isLocked)
  }
  app.life.ends()
  await start()
  expect((await officer()).isViewMissing()).toBe(false)
})

test('the code that the driver has read opens his phone after a restart, also when his carrier has another by then', async () => {
  const { time, start } = await inspected()
  const app = await start()
  const { lockPhone } = await import('../../../src/config/officer.ts')
  await lockPhone('4471')
  await app.storeSettings({ DOT_INSPECT_UNLOCK_CODE: '9028' })
  app.life.ends()

  const next = await start()
  const { endInspection } = await import('../../../src/roadside/view/exitRecap.ts')
  void endInspection()
  await time.settled()
  next.prompt.shown!.fields[0].inputFld = '4471'
  next.modalButton(1)
  await time.settled()
  const { isPhoneLocked } = await import('../../../src/config/officer.ts')
  expect(isPhoneLocked()).toBe(false)
})

test('a full phone says so when it can not keep the lock, and keeps it as soon as it can', async () => {
  const { time, start } = await inspected()
  const app = await start()
  await app.storeSettings({ CURRENTLY_IN_INSPECT_MODE: 0 })
  app.life.refusesWrites(1, 'settings')
  const { saveInspectUnlockCode } = await import('../../../src/editor/officer/goToRecap.ts')
  void saveInspectUnlockCode()
  await time.settled()
  expect(app.phone.dialogs.open.at(-1)?.title).toBe('NOT STORED YET')
  await time.passes(MINUTE)
  app.life.ends()

  await start()
  const { isPhoneLocked } = await import('../../../src/config/officer.ts')
  expect(isPhoneLocked()).toBe(true)
})

test('the view comes back by itself after a restart, but not if it may have ended the last run', async () => {
  const { time, carrier, handset } = await inspected()
  async function run(seconds: number) {
    const app = await startApp(handset, carrier)
    await time.passes(seconds * SECOND)
    app.life.ends()
    return app.topPage()
  }
  expect(await run(90)).toBe('elogrecap')
  expect(await run(30)).toBe('elogrecap')
  expect(await run(30)).toBe('home')
})

test('who signs in on such a phone is not locked out of it', async () => {
  const { start, signIn } = await inspected()
  const app = await start()
  await app.storeSettings({ USERID: '', USER_KEY: '' })
  app.life.ends()

  const next = await start()
  expect(next.topPage()).toBe('login')
  await signIn(next, 'Renee')
  expect(next.topPage()).toBe('home')
})
