import { expect, type Page, test } from '@playwright/test'
import { START, signIn, startApp } from '../app.ts'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

test('Back while the locked view comes back', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.getByRole('button', { name: 'Log', exact: true }).click()
  await press(page, 'Tools')
  await press(page, 'Inspect Logs')
  await press(page, 'Use Lock Code')
  const view = page.getByRole('banner').getByRole('heading', { name: 'Roadside Inspection' })
  await expect(view).toBeVisible()

  const file = '**/RecapPage-*.js'
  let go = () => undefined as unknown
  await page.route(file, async (route) => {
    await new Promise((resolve) => {
      go = () => resolve(undefined)
    })
    await route.continue()
  })
  const opens = page.waitForRequest(file, START)
  await page.reload()
  await opens
  await page.evaluate(() => history.back())
  await page.waitForTimeout(300)
  await page.evaluate(() => history.back())
  go()
  await page.waitForTimeout(5000)
  await page.unroute(file)
  await page.reload()
  await page.waitForTimeout(15000)
  await page.screenshot({ path: '/tmp/lock-back.png' })
  await expect(view).toBeVisible(START)
})
