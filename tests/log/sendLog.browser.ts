/*
 * Follows a log out of the app in three ways: sent to an officer, printed for him and mailed by
 * the driver. The inspection is opened without a lock code, so Done alone leads back to the
 * driver's pages for the mail. What arrives is checked in the Officer region, which stands in the
 * same browser page as the app.
 */
import { expect, type Page, test } from '@playwright/test'
import { expectToast, signIn, startApp } from '../app.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

/**
 * Animations are stopped for the picture, so it doesn't catch a panel halfway.
 */
const look = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/send-${name}.png`, animations: 'disabled' })

test('an officer is sent the log and prints it; the driver mails a copy', async ({ page }) => {
  test.slow()
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await workSinceMorning(page)

  await page.getByRole('button', { name: 'Log', exact: true }).click()
  await press(page, 'More')
  await press(page, 'Inspect Logs')
  await press(page, 'Do Not Use Lock Code')
  await press(page, 'Send Log')
  await look(page, 'panel')
  // Chosen for the picture alone; the log goes out by web services, picked next.
  await page.getByRole('radio', { name: /^Email/ }).check()
  await look(page, 'panel-email')
  await page
    .getByRole('radio', { name: /^Web services/ })
    .first()
    .check()
  await page.getByLabel('Comment or Phrase').fill('Scale 7')
  await press(page, 'Send')
  await expect(page.getByText('UPLOAD REQUESTED')).toBeVisible()
  await look(page, 'waiting')
  // The message goes away when the request is through, which may take up to a minute.
  await expect(page.getByText('UPLOAD REQUESTED')).toHaveCount(0, { timeout: 60_000 })

  await press(page, 'Print Log')
  // Print stays disabled until a box is ticked.
  await expect(page.getByRole('button', { name: 'Print', exact: true })).toBeDisabled()
  await page.getByRole('checkbox').nth(0).check()
  await look(page, 'print')
  await press(page, 'Print')
  // Widened while the test looks at the officer's side, and set back to the phone's size before
  // the driver goes on.
  await page.setViewportSize({ width: 1280, height: 915 })
  const officer = page.getByRole('region', { name: 'Officer' })
  await expect(officer.getByText('END LOG')).toBeVisible({ timeout: 60_000 })
  await officer.getByRole('button', { name: 'Last log sent' }).click()
  await expect(officer.getByText('ELD File Header Segment')).toBeVisible()
  await officer.getByRole('button', { name: 'Last log sent' }).scrollIntoViewIfNeeded()
  await look(page, 'strip')
  await officer.screenshot({ path: `${process.env.RUN_FOLDER}/pages/send-paper.png` })
  await page.setViewportSize({ width: 412, height: 915 })

  await page.locator('.page').last().getByRole('button', { name: 'Back' }).click()
  await press(page, 'Done')
  await press(page, 'More')
  await press(page, 'Send Log')
  await page.getByLabel('Send Log To:').fill('dispatch@springriver.example')
  await look(page, 'mail')
  await press(page, 'Send')
  await expectToast(page, 'Your Log is being emailed.')

  await press(page, 'More')
  await press(page, 'Send Log')
  await page.getByLabel('Send Log To:').fill('safety@springriver.example')
  // Looking into the list and cancelling must leave the typed address as it was.
  await press(page, 'Choose From List')
  await press(page, 'Cancel')
  await expect(page.getByLabel('Send Log To:')).toHaveValue('safety@springriver.example')
})
