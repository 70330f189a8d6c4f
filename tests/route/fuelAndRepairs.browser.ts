import { expect, type Page, test } from '@playwright/test'
import { expectToast, signIn, startApp } from '../app.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

async function recordsAtCarrier(page: Page): Promise<Record<string, unknown>[]> {
  const { received } = await (await page.request.get('/carrier/holds')).json()
  return received.vehicleRecords ?? []
}

/** The app does it every minute. */
const sendWaiting = (page: Page) =>
  page.evaluate(async () => {
    const { runBackgroundUpload } = await import('/src/upload/uploadCycle.ts' as string)
    await runBackgroundUpload({ force: true })
  })

test('a purchase of fuel and a signed repair reach the carrier', async ({ page }) => {
  const shows = (name: string) => page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png` })
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await workSinceMorning(page)

  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Fuel Stop', exact: true }).click()
  await page.getByLabel('Total Gallons Purchased').fill('120.5')
  await page.getByLabel('Total Fuel Purchase ($)').fill('480.25')
  await shows('fuel-filled')
  await page.getByRole('button', { name: 'Save' }).click()
  await expectToast(page, 'Your fuel stop was saved.')
  await expect
    .poll(() => recordsAtCarrier(page), { timeout: 70_000 })
    .toMatchObject([{ TYPE: 1, FUELGALLONS: 120.5, FUELCOST: 480.25 }])

  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Tools', exact: true }).click()
  await page.getByText('More for the Day').last().click()
  await page.getByRole('button', { name: 'Fleet Maintenance', exact: true }).click()
  await page.getByText('Trailer', { exact: true }).click()
  await page.getByLabel('Odometer').fill('91500')
  await page.getByLabel('Maintenance Notes').fill('New mud flap')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByText('Missing Mechanic Name')).toBeVisible()
  await page.getByLabel('Performed By').fill('Ann Lee')
  await page.getByRole('button', { name: 'Sign', exact: true }).click()
  await page.locator('canvas').hover()
  await page.mouse.down()
  await page.mouse.move(300, 300, { steps: 8 })
  await page.mouse.up()
  await page.getByRole('button', { name: 'Save' }).last().click()
  await expect(page.getByText('Signed')).toBeVisible()
  await shows('repair-filled')
  await page.getByRole('button', { name: 'Save' }).click()
  await expectToast(page, 'Maintenance was logged.')
  // It goes with the carrier's id of its signature, and so after that.
  const repair = async () => {
    await sendWaiting(page)
    return (await recordsAtCarrier(page))[1] ?? {}
  }
  await expect.poll(repair, { timeout: 30_000, intervals: [3000] }).toMatchObject({
    ...{ TYPE: 7, ODOMETER: 91500, RESOLVEDBY: 'Ann Lee' },
    PICTUREID: expect.any(Number),
  })
  expect((await repair()).PICTUREID).toBeGreaterThan(0)
})
