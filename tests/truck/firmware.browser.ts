/*
 * Takes one firmware update from "Nothing to update" to its end, by the driver's own taps. The
 * carrier is told over HTTP which version it wants, the page is given simulated minutes until the
 * offer arrives, and the result is read both from the screen and from the simulated device. On the
 * way the test tries to leave the page and chooses to keep updating.
 */
import { expect, type Page, test } from '@playwright/test'
import { minutesPassUntil, signIn, startApp } from '../app.ts'

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/firmware-${name}.png` })

test('a driver gives the engine device its new firmware by hand', async ({ page }) => {
  await startApp(page)
  // At work: then the app doesn't begin by itself.
  await page.request.post('/carrier/sets', { data: { UpdateFwAnyDuty: 0, UseBLEFWUpdate: 1 } })
  await signIn(page)
  await expect(page.getByText('Engine connected')).toBeVisible({ timeout: 30_000 })
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByRole('button', { name: 'On Duty (Not Driving)' }).click()

  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByText('Phone and Engine Device').click()
  await page.getByRole('button', { name: 'Update Firmware' }).click()
  const update = page.getByRole('button', { name: 'Update now' })
  await expect(page.getByText('Nothing to update')).toBeVisible()
  await picture(page, 'nothing')

  await page.request.post('/carrier/wantsFirmware', { data: { version: '325' } })
  // The button has to become enabled before the tap, which takes the app some simulated minutes
  // after the carrier's request.
  await minutesPassUntil(page, page.getByRole('button', { name: 'Update now', disabled: false }))
  await update.click()
  await page.getByRole('button', { name: 'Yes' }).click()
  // Matches 1% to 99%, but neither 0% nor 100%: the update must be seen under way, not merely
  // begun or finished.
  await expect(page.getByText(/Updating Plugin [1-9]\d?% Complete/)).toBeVisible({ timeout: 40_000 })
  await picture(page, 'updating')
  await page.setViewportSize({ width: 915, height: 412 })
  await page.emulateMedia({ colorScheme: 'dark' })
  await picture(page, 'updating-sideways')
  await page.getByRole('button', { name: 'Back' }).last().click()
  await page.getByRole('button', { name: 'Keep Updating' }).click()
  await minutesPassUntil(page, page.getByText('Nothing to update'))
  await expect(page.getByText('325').first()).toBeVisible()
  // The screen could show a version that the device never took, so the device itself is asked as
  // well.
  expect(await page.evaluate(() => world.cab.device.setUp.firmware)).toBe('325')
})
