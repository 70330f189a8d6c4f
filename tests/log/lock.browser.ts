/*
 * Locks the phone into its inspection view and tries ways out of it: Back, reloads, another page
 * on top, a wrong code and a view that breaks. Each must end at the lock notice or the view, with
 * the pages beneath marked `inert`, until the right code is entered. The view's script comes as a
 * file of its own, so a route can delay it or put a broken one in its place.
 */
import { expect, type Page, test } from '@playwright/test'
import { pending } from '../../src/platform/pending.ts'
import { openPage, START, signIn, startApp } from '../app.ts'

/**
 * The star covers the part of the name that changes with the build.
 */
const FILE_OF_VIEW = '**/RecapPage-*.js'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

/** The page below it says the same while it opens. */
const view = (page: Page) => page.getByRole('banner').getByRole('heading', { name: 'Roadside Inspection' })

async function lock(page: Page): Promise<void> {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.getByRole('button', { name: 'Log', exact: true }).click()
  await press(page, 'More')
  await press(page, 'Inspect Logs')
  await press(page, 'Use Lock Code')
}

/** Nothing but the notice answers. */
async function expectNotice(page: Page): Promise<void> {
  await expect(page.getByRole('button', { name: 'Unlock' })).toBeVisible(START)
  // A trial click makes all the checks of a real one without clicking, so it fails if something
  // lies over the button.
  await page.getByRole('button', { name: 'Unlock' }).click({ trial: true })
  await expect(page.locator('.pages')).toHaveAttribute('inert')
}

/**
 * Two buttons have the same name: the first press opens the code entry, and the second takes the
 * one further down the document, beside the field.
 */
async function unlock(page: Page, code: string): Promise<void> {
  await press(page, 'Unlock')
  await page.getByLabel('Code').fill(code)
  await press(page, 'Unlock')
}

test('neither Back nor a reload, nor a page that opens over the view, gives a locked phone to the officer', async ({
  page,
}) => {
  test.slow()
  await lock(page)
  await expect(view(page)).toBeVisible()
  await openPage(page, 'weblinks')
  await expectNotice(page)

  for (let start = 1; start <= 3; start++) {
    await page.reload()
    await expectNotice(page)
    await page.evaluate(() => history.back())
    // Nothing signals that Back had no effect, so the test gives it a moment before it looks.
    await page.waitForTimeout(200)
    await expect(page.getByRole('alertdialog')).toHaveCount(0)
  }

  // Holds the view's script back until `settle`, so that the three steps back happen while the
  // view is still loading.
  const file = pending<void>()
  await page.route(FILE_OF_VIEW, (route) => file.promise.then(() => route.continue()))
  // Waiting starts before the press, or a quick request could be missed.
  const opens = page.waitForRequest(FILE_OF_VIEW)
  await press(page, 'Continue Inspecting')
  await opens
  for (let back = 1; back <= 3; back++) await page.evaluate(() => history.back())
  await expectNotice(page)
  // The promise stays settled, so later loads pass through the route without delay.
  file.settle()
  await expect(view(page)).toBeVisible()

  await page.reload()
  await expectNotice(page)
  await unlock(page, '0000')
  await expect(page.getByText('Incorrect Code!')).toBeVisible()
  await press(page, 'Ok')
  await expect(page.getByLabel('Code')).toBeEmpty()
  await press(page, 'Continue Inspecting')
  await expectNotice(page)
  await unlock(page, '4471')
  await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
  // A fresh start must find the phone still unlocked, not only the page that took the code.
  await startApp(page)
  await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
})

test('a driver whose locked view can not be drawn has his phone back by his code', async ({ page }) => {
  // This module loads well and throws when it is set up, unlike the notice's file below, which
  // doesn't load at all. The Unlock button must appear even so.
  const broken = 'export default { setup() { throw new Error("broken") } }'
  await page.route(FILE_OF_VIEW, (route) => route.fulfill({ contentType: 'text/javascript', body: broken }))
  await page.route('**/LockNotice-*.js', (route) => route.abort())
  await lock(page)
  await expect(page.getByText('This page did not load')).toBeVisible()
  await press(page, 'OK')
  await expectNotice(page)
  await unlock(page, '4471')
  await expect(page.locator('.pages')).not.toHaveAttribute('inert')
  await expect(page.getByRole('heading', { name: 'Roadside Inspection' })).toHaveCount(0)
})
