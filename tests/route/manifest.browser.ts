/*
 * Fills in a manifest while the phone has no network, then switches it on and waits until the
 * simulated carrier holds the same truck, trailer, co-driver and document. The document number
 * comes from a fake camera given to the browser at launch. The page is checked first and the
 * carrier last, since nothing can reach it before the network is back.
 */
import { expect, type Page, test } from '@playwright/test'
import type { Holdings } from '../../sim/carrier/holdings.ts'
import { signIn, startApp } from '../app.ts'
import { cameraThatSees } from '../fakeCamera.ts'
import { beginAt } from '../workingDay.ts'

const DALE = 50211

test.use({
  // The configured launch options are kept, and those of the camera win where both set the same
  // key.
  launchOptions: async ({ launchOptions }, use) =>
    use({ ...launchOptions, ...(await cameraThatSees('BOL 77120-4')) }),
})

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/manifest-${name}.png` })

test('a driver takes another truck, with trailer, co-driver and document, and the office knows it', async ({
  page,
}) => {
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  const pick = async (name: string) => {
    await page.getByRole('dialog').getByText(name).click()
    await press('Done')
  }
  // Takes the last of the driver's days. A driver without any gives undefined, which the poll
  // takes as not yet.
  const declared = async () => {
    const { days }: Holdings = await (await page.request.get('/carrier/holds')).json()
    return Object.values(days[DALE] ?? {}).at(-1)
  }

  await beginAt(page, 9)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Truck 118, ')).toBeVisible()
  await page.evaluate(() => world.network.switchTo('none'))
  await press('Manifest')
  await press(/^Tractor /)
  await pick('Truck 207')
  await press('Choose')
  await pick('Trailer 5311')
  await expect(page.getByLabel('Trailer License Plate')).toHaveValue('24T 911X')
  await press(/^Co-Driver/)
  await pick('Renee Castellano')
  await press('Scan')
  await expect(page.getByLabel('Manifest/Shipping Document #')).toHaveValue('BOL 77120-4')
  await picture(page, 'filled')
  await press('Done')

  await expect(page.getByText('Truck 207').first()).toBeVisible()
  await expect(page.getByText('BOL 77120-4')).toBeVisible()
  await page.evaluate(() => world.network.switchTo('wifi'))
  // Only these four fields are compared; the carrier's entry may hold more.
  await expect
    .poll(declared, { timeout: 80_000 })
    .toMatchObject({ TRACTORID: 43, TRAILERID: 62, CODRIVERID: '50224', ROUTETRACKINGID: 'BOL 77120-4' })
})
