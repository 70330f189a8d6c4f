/*
 * Takes a Canadian driver through two choices on his log: deferring off-duty hours and using the
 * truck for himself. Both are reached by buttons on the log page itself, and each choice is read
 * back from the name of its button. Pictures are taken on the way.
 */
import { expect, type Page, test } from '@playwright/test'
import { ETIENNE, signIn, startApp } from './app.ts'
import { beginAt } from './workingDay.ts'

/**
 * Takes the picture and nothing more; the caller has to bring the page into the right state.
 */
const look = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/log-${name}.png` })

test('a Canadian driver defers two hours off duty, and goes home on his own account', async ({ page }) => {
  await beginAt(page, 14.4)
  await startApp(page)
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await signIn(page, ETIENNE)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.getByRole('button', { name: 'Log', exact: true }).click()

  await page.getByRole('button', { name: 'Defer Off-Duty' }).click()
  // Over the limit on purpose: the refusal must come before 2 is accepted.
  await page.getByLabel('Enter Number of Off-Duty hours to defer (1 or 2):').fill('3')
  await look(page, 'defer')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByText('Must be 2 or less')).toBeVisible()
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  await page.getByLabel('Enter Number of Off-Duty hours to defer (1 or 2):').fill('2')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByRole('button', { name: 'Deferred Off-Duty 2 hours' })).toBeVisible()

  // The button bears the current move type, so it is found as Normal first and as Personal after
  // the choice.
  await page.getByRole('button', { name: 'Normal' }).click()
  await look(page, 'moves')
  await page.getByRole('button', { name: 'Authorized Personal Use of CMV' }).click()
  await expect(page.getByRole('button', { name: 'Personal', exact: true })).toBeVisible()
  await page.setViewportSize({ width: 915, height: 412 })
  await page.getByRole('button', { name: 'Personal', exact: true }).click()
  await look(page, 'moves-sideways')
})
