/*
 * Checks in a browser how the app answers a step back in the history. With a driver signed in it
 * must ask first, on the login page it must not. Both tests go back twice: the first time the app
 * stays open, the second time it ends.
 */
import { expect, test } from '@playwright/test'
import { START, signIn, startApp } from '../../tests/app.ts'

test('after a login the back button asks before it closes the app', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await page.evaluate(() => history.back())
  await page.getByText('Are you sure you want to close the app?').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Change duty status' })).toBeVisible()

  // After Cancel the question must come again, so the same step is repeated and now answered with
  // OK.
  await page.evaluate(() => history.back())
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page.getByText('The app is closed')).toBeVisible(START)
})

test('on the login page the back button closes the app without a question about logs', async ({ page }) => {
  await startApp(page)
  // When the server answers, the start is over.
  await page.getByLabel('Email address').fill('dale.hutchins@springriver.example')
  await page.getByLabel('Password', { exact: true }).fill('bluejay7')
  await page.getByRole('button', { name: 'Sign in' }).click()
  // Going back before this text is there would already leave the login page.
  await page.getByText('Central').waitFor()
  await page.evaluate(() => history.back())
  await expect(page.getByText('Central')).toBeHidden()

  await page.evaluate(() => history.back())
  await expect(page.getByText('You are signed out')).toBeVisible(START)
})
