import { expect, test } from '@playwright/test'
import { signIn, startApp } from '../../tests/app.ts'

test('after a login the back button asks before it closes the app', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await page.evaluate(() => history.back())
  await page.getByText('Are you sure you want to close the app?').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Change duty status' })).toBeVisible()

  await page.evaluate(() => history.back())
  await page.getByRole('button', { name: 'OK' }).click()
  await page.waitForURL('about:blank')
})
