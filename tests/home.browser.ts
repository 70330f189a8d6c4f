/*
 * Checks that a tapped duty is shown without waiting for anything slower than the next frame.
 */
import { expect, test } from '@playwright/test'
import { signIn, startApp } from './app.ts'

test('a duty that the driver taps is on the page with the next frame', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByLabel('City').fill('Joplin')
  await page.getByLabel('State').fill('MO')

  // Click, frame and reading stay in one call, as a trip back to the test would let more frames
  // pass.
  const shown = await page.getByRole('button', { name: /^ON/ }).evaluate(async (button: HTMLElement) => {
    button.click()
    await new Promise(requestAnimationFrame)
    return document.querySelector('.duty-now h2')?.textContent?.trim()
  })
  expect(shown).toBe('On Duty')
})
