import { expect, onTestFinished, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { build, buildOf } from '../../core/build.ts'
import type { PageName } from '../../core/screen/pages/pageNames.ts'
import { popPage, pushPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { updateReady } from '../../jobs/sync/wishes.ts'
import { done, refused } from '../../platform/tried.ts'
import { appUpdate } from '../../records/app/appUpdate.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { checkForAppUpdate, demandUpdate } from './appUpdate.ts'

const PACKAGE = 'cache/tempfiles/v612.apk'

/** The carrier has announced a version, and a minute has passed. */
async function announced({ version = '612', fromServer = true, pages = [] as PageName[] } = {}) {
  const opened = await office()
  if (pages.length === 0) await pushPage('home')
  for (const page of pages) await pushPage(page)
  onTestFinished(updateReady.on(checkForAppUpdate))
  await opened.phone.files.write(PACKAGE, 'package')
  appUpdate.updateAppFromServer = fromServer
  opened.says = { APP_UPDATE_VER: version }
  await getJobs(WHOLE_LIST)
  await opened.time.passes(MINUTE)
  const { phone, time } = opened
  return {
    ...opened,
    hasPackage: async () => (await phone.files.stat(PACKAGE)).ok,
    async answers(button: number) {
      modalButton(button)
      await time.settled()
    },
  }
}

test('the driver installs the package that came from the carrier, which goes ten minutes later', async () => {
  const { answers, hasPackage, phone, time } = await announced()
  expect(prompt.shown?.modalTitle).toBe('NEW VERSION UPDATE')
  await answers(1)
  expect(phone.browser.went).toEqual([`install ${PACKAGE}`])
  expect(await hasPackage()).toBe(true)
  await time.passes(10 * MINUTE)
  expect([await hasPackage(), appUpdate.updateAppDownloaded]).toEqual([false, false])
})

test('a package that others have signed is never installed: the store has the right one', async () => {
  const { answers, hasPackage, phone } = await announced()
  phone.browser.signer = 'somebody else'
  await answers(1)
  expect([phone.browser.went, await hasPackage()]).toEqual([['store'], false])
})

test('a version that is announced while the package is looked at is not installed in its place', async () => {
  const { answers, hasPackage, phone, time } = await announced()
  const { isOwnPackage } = phone.browser
  phone.browser.isOwnPackage = async (file) => {
    appUpdate.APP_UPDATE_VER = 613
    return isOwnPackage(file)
  }
  await answers(1)
  expect(phone.browser.went).toEqual([`install ${PACKAGE}`])
  await time.passes(10 * MINUTE)
  expect(await hasPackage()).toBe(false)
})

test('where neither installer nor store opens, the driver is told', async () => {
  const { answers, phone } = await announced()
  phone.browser.installPackage = async () => refused('failed')
  phone.browser.openStorePage = async () => refused('failed')
  await answers(1)
  expect(phone.dialogs.open).toMatchObject([{ message: 'Error launching app update' }])
})

test('a version that the phone has fetched itself shows at once', async () => {
  const { answers, phone } = await announced({ fromServer: false })
  phone.browser.openStorePage = async () => done('fetched')
  await answers(1)
  expect(phone.lifeCycle.reloads).toBe(1)
})

test('without a package of the carrier the store is the way', async () => {
  const { answers, phone } = await announced({ fromServer: false })
  await answers(1)
  expect(phone.browser.went).toEqual(['store'])
})

test.each<PageName>(['home', 'elogedit'])(
  'a driver who fills in a page is asked when he is back on the page "%s"',
  async (log) => {
    const { time } = await announced({ fromServer: false, pages: ['home', log, 'inspection'] })
    expect(prompt.shown).toBeUndefined()
    await popPage()
    await time.passes(MINUTE)
    expect(prompt.shown?.modalTitle).toBe('NEW VERSION UPDATE')
  },
)

test('he may install it later', async () => {
  const { answers, hasPackage, phone } = await announced()
  await answers(2)
  expect([phone.browser.went, await hasPackage(), prompt.shown]).toEqual([[], true, undefined])
})

test('nobody is asked about the version that runs', async () => {
  await announced({ version: '601' })
  expect(prompt.shown).toBeUndefined()
})

test('an outdated lite app leads a resting driver to the store, and lets a working one work', async () => {
  const { answers, phone, time } = await announced({ fromServer: false })
  await answers(2)
  phone.network.switchTo('wifi')
  Object.assign(build, buildOf({ liteVer: 1, vexaeld: 0 }))
  await pushPage('inspection')
  duty.currentDuty = OFF_DUTY
  void demandUpdate()
  await time.settled()
  expect(prompt.shown).toBeUndefined()
  await popPage()
  for (const status of [ON_DUTY, OFF_DUTY] as const) {
    duty.currentDuty = status
    void demandUpdate()
    await time.settled()
    await answers(1)
    expect(phone.browser.went).toEqual(status === OFF_DUTY ? ['store'] : [])
  }
})
