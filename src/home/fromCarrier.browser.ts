import AxeBuilder from '@axe-core/playwright'
import { expect, type Page, test } from '@playwright/test'
import { closePage, openPage, signIn, startApp } from '../../tests/app.ts'

/** What runs nowhere in the app, whoever wrote it. */
const HARMFUL = '<img alt="" src="nowhere" onerror="document.title = \'taken\'">'

const addTruck = (page: Page, ASSETNAME: string) =>
  page.evaluate(async (ASSETNAME) => {
    const { request } = await import('/src/server/request.ts' as string)
    const { SEND_NEW_ASSETS } = await import('/src/core/commands.ts' as string)
    await request(SEND_NEW_ASSETS, { ASSETID: 100_000_000, ASSETNAME, ASSETTYPE: 1 })
  }, ASSETNAME)

/** A picture that is longer than any text may be. */
const keepLargePicture = (page: Page) =>
  page.evaluate(async () => {
    const { phone } = await import('/src/platform/phone.ts' as string)
    const canvas = new OffscreenCanvas(200, 200)
    const noise = Uint8ClampedArray.from({ length: 160_000 }, () => 256 * Math.random())
    canvas.getContext('2d')!.putImageData(new ImageData(noise, 200), 0, 0)
    const picture = await canvas.convertToBlob()
    await phone.files.write('cache/large.png', new Uint8Array(await picture.arrayBuffer()))
  })

test('banner and truck map show what the carrier sends, and run none of it', async ({ page }) => {
  test.slow()
  await startApp(page)
  await signIn(page)
  // The second banner of the simulated carrier comes first, with the first job list.
  const picture = page.getByRole('img', { name: 'Where it is' })
  await expect(async () => {
    // A banner out of sight doesn't change, and the next one may take its place under the finger.
    await page.locator('main').evaluate((home) => home.scrollTo(0, home.scrollHeight))
    await page.getByRole('button', { name: 'Drivers’ picnic' }).click({ timeout: 50_000 })
    await expect(picture).toHaveAttribute('src', /^data:image/, { timeout: 5_000 })
  }).toPass({ timeout: 150_000 })
  await closePage(page)
  await keepLargePicture(page)
  const bannerBody = `Half price${HARMFUL}<img id="1" alt="Tires">`
  const fileList = [{ name: 'large.png', itemid: '1' }]
  await openPage(page, 'banner', { banner: { bannerPageTitle: 'Sale', bannerBody, fileList } })
  await expect(page.getByText('Half price')).toBeVisible()
  await expect(page.getByRole('img', { name: 'Tires' })).toHaveJSProperty('naturalWidth', 200)
  await closePage(page)

  await addTruck(page, `${HARMFUL}Truck 300`)
  await openPage(page, 'map')
  const label = page.locator('.leaflet-popup-content', { hasText: 'Truck 300, yesterday' })
  await expect(async () => {
    // The map zooms until all trucks are in sight. A tap meanwhile goes beside the truck.
    await page.getByRole('button', { name: 'Truck 300' }).click()
    await expect(label).toBeVisible({ timeout: 2_000 })
  }).toPass()
  // The map's closing cross is a link to "#close", and the page's first one: it isn't there to skip anything.
  const seen = new AxeBuilder({ page }).include('.page:last-child').disableRules('skip-link')
  expect((await seen.analyze()).violations).toEqual([])
  await expect(page).not.toHaveTitle('taken')
})

/** The carrier's pages lead whatever holds them elsewhere, when the driver taps there. */
const GREEDY = `<button onclick="(opener ?? top).location = '/taken'">Play</button>`

test('no page of the carrier’s takes the log’s place', async ({ page, context }) => {
  test.slow()
  await context.route('https://www.vexaeld.example/**', (route) =>
    route.fulfill({ contentType: 'text/html', body: GREEDY }),
  )
  await startApp(page)
  await signIn(page)
  await openPage(page, 'trainingvideo')
  await page.frameLocator('iframe').first().getByText('Play').click()

  const opened = context.waitForEvent('page')
  await page.evaluate(async () => {
    const { openInside } = await import('/src/core/screen/markup/messageLink.ts' as string)
    openInside('https://www.vexaeld.example/account')
  })
  const tab = await opened
  await tab.getByText('Play').click()
  await expect(tab).toHaveURL(/taken/)
  await expect(page.getByRole('heading', { name: 'Videos' })).toBeVisible()
  expect(new URL(page.url()).host).not.toBe('www.vexaeld.example')
})
