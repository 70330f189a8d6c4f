import { expect, test } from '@playwright/test'
import { closePage, openPage, signIn, startApp } from '../../tests/app.ts'

test('who comes back from a page stays where he was, and no passing word covers a question', async ({
  page,
}) => {
  await startApp(page)
  await signIn(page)
  const home = page.locator('main').first()
  const scrolled = () => home.evaluate((main) => main.scrollTop)
  await expect(async () => {
    await home.evaluate((main) => main.scrollTo(0, main.scrollHeight))
    expect(await scrolled()).toBeGreaterThan(100)
  }).toPass()
  const before = await scrolled()
  await openPage(page, 'about')
  await closePage(page)
  expect(await scrolled()).toBe(before)

  await page.getByRole('button', { name: 'Change Duty Status' }).click()
  const question = await page.locator('.question').boundingBox()
  await page.evaluate(async () => {
    const { showToast } = await import('/src/core/screen/prompts/messages.ts' as string)
    showToast('Your log has been sent.', 'long')
  })
  const toast = await page.locator('.toast', { hasText: 'Your log has been sent.' }).boundingBox()
  expect(toast!.y + toast!.height).toBeLessThan(question!.y)
})
