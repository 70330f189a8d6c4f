/*
 * Follows an administrator from the hidden login to a paired tablet. The truck's device and engine
 * are set up in the page first, so that the finder has something to hear. Then he signs in, waits
 * for the truck's card to fill, pairs the tablet, and leaves admin mode for the driver's sign-in.
 */
import { expect, type Page, test } from '@playwright/test'
import { expectToast, minutesPassUntil, START, startApp } from '../app.ts'

const picture = async (page: Page, name: string) => {
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/finder-${name}.png` })
  await page.setViewportSize({ width: 915, height: 412 })
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/finder-${name}-sideways.png` })
  // Goes back to upright, so that the steps after a picture meet the same layout as those before
  // it.
  await page.setViewportSize({ width: 412, height: 915 })
}

test('an administrator pairs the tablet to the truck that he stands beside', async ({ page }) => {
  await startApp(page)
  await page.evaluate(() => {
    world.cab.fit('IOSiX')
    world.truck.startEngine()
    world.cab.neighbourParks()
  })
  const logo = page.locator('.entry a')
  await logo.hover()
  // The button stays down until the heading appears and is let go only then. An ordinary click
  // would release it at once.
  await page.mouse.down()
  await expect(page.getByRole('heading', { name: 'Administrator' })).toBeVisible()
  await page.mouse.up()
  await picture(page, 'login')
  await page.getByLabel('Email address').fill('dale.hutchins@springriver.example')
  await page.getByLabel('Password', { exact: true }).fill('bluejay7')
  await page.getByRole('button', { name: 'Sign in' }).click()

  await expect(page.getByRole('heading', { name: 'Truck Finder' })).toBeVisible(START)
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  // Chosen by its name, so cards of other trucks nearby can't be paired by mistake.
  const own = page.getByRole('article').filter({ hasText: 'Truck 118' })
  // The finder takes half a minute for each truck.
  await minutesPassUntil(page, own.filter({ hasText: 'Miles' }))
  await picture(page, 'trucks')
  await own.getByRole('button', { name: 'Pair this tablet' }).click()
  await expectToast(page, 'Tablet has been paired')
  await expect(page.locator('.row', { hasText: 'This tablet is paired with' })).toContainText('Truck 118')

  await page.getByRole('button', { name: 'Exit Admin Mode' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('heading', { name: 'Sign in' })).toBeVisible({ timeout: 60_000 })
})
