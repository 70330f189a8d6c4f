/*
 * Takes one phone from its first driver to the next: a duty change, the logout page with its
 * progress, the signed-out page, and another sign-in. The order matters, since the duty change
 * gives the first driver something of his own to send before he leaves.
 */
import { expect, test } from '@playwright/test'
import { ETIENNE, signIn, startApp } from '../app.ts'
import { makeCarrierSuffer } from '../workingDay.ts'

test('a driver signs out, sees what is sent, and the next one signs in', async ({ page }) => {
  // The wait for the signed-out page alone may take 90 seconds.
  test.setTimeout(240_000)
  await startApp(page)
  await signIn(page)
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByLabel('City').fill('Joplin')
  await page.getByLabel('State').fill('MO')
  await page.getByRole('button', { name: /^ON/ }).click()
  await expect(page.locator('.duty-now h2')).toHaveText('On Duty')

  // Slowed answers keep the logout page up long enough for its heading and progress to be seen.
  await makeCarrierSuffer(page, { kind: 'slow', ms: 2000 })
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await page.getByRole('button', { name: 'Go Off-Duty and LOG OUT' }).click()
  await expect(page.getByRole('heading', { name: 'Logout' })).toBeVisible()
  await expect(page.getByText('Days of your log')).toBeVisible()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/signOut.png` })
  // A phone that belongs to no truck closes the app.
  await expect(page.getByRole('heading', { name: 'You are signed out' })).toBeVisible({ timeout: 90_000 })
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/signedOut.png` })

  await page.getByRole('button', { name: 'Sign in' }).click()
  // The next driver must not find the former one's address in the field.
  await expect(page.getByLabel('Email address')).toHaveValue('')
  await signIn(page, ETIENNE)
  await expect(page.getByText('Off Duty').first()).toBeVisible()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/nextDriver.png` })
})
