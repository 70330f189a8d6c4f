// What the driver writes about his truck, by taps: the app may end amid it, and each receipt belongs to its own purchase.
import { expect, type Page, test } from '@playwright/test'
import { expectToast, openPage, restartApp, signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

async function photographs(page: Page): Promise<void> {
  const buffer = await page.screenshot()
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: 'Picture' }).last().click(),
  ])
  await chooser.setFiles({ name: 'photo.png', mimeType: 'image/png', buffer })
  await press(page, 'Use this picture')
  await expect(page.getByRole('img', { name: 'Your picture' })).toBeHidden()
}

test('an inspection and a purchase go on after the app has ended, each with its photo', async ({ page }) => {
  test.slow()
  await startApp(page)
  await signIn(page)
  await page.evaluate(async () => {
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    await setCurrentDuty(3)
  })

  await openPage(page, 'inspection')
  await page.getByText('Tractor', { exact: true }).last().click()
  await page.getByText('Pre-Trip').click()
  await page.getByLabel('Odometer (miles)').fill('184200')
  await page.getByLabel('Comments').fill('Left mirror is cracked')
  await photographs(page)
  // The camera opens once more, and the phone ends the app.
  await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: 'Picture' }).last().click(),
  ])
  await restartApp(page)
  await openPage(page, 'inspection')
  await expect(page.getByLabel('Comments')).toHaveValue('Left mirror is cracked')
  await expect(page.getByRole('button', { name: 'Picture' })).toContainText('1')
  await lookAt(page, 'inspection-after-restart')
  await page.getByText('Acceptable').click()
  await press(page, 'Save')
  await press(page, 'Yes')
  await expectToast(page, 'Your inspection was saved.')

  for (const gallons of ['90', '60']) {
    await openPage(page, 'assets')
    await expect(page.getByRole('button', { name: 'Picture' })).not.toContainText('1')
    await page.getByLabel('Total Gallons Purchased').fill(gallons)
    await photographs(page)
    if (gallons === '90') {
      await restartApp(page)
      await openPage(page, 'assets')
      await expect(page.getByLabel('Total Gallons Purchased')).toHaveValue(gallons)
    }
    await lookAt(page, `fuel-${gallons}`)
    await press(page, 'Save')
    await expect(page.getByLabel('Total Gallons Purchased')).toBeHidden()
  }
  await openPage(page, 'assets')
  await lookAt(page, 'fuel-anew')
})
