import { expect, test } from '@playwright/test'
import { openPhone } from '../app.ts'

test('a file that is copied to the downloads is there, as one that is written there', async ({ page }) => {
  await openPhone(page)
  const download = page.waitForEvent('download', { timeout: 5000 })
  await page.evaluate(async () => {
    await phone.files.write('storage/log.txt', 'off duty')
    await phone.files.copy('storage/log.txt', 'downloads/log.txt')
  })
  expect((await download).suggestedFilename()).toBe('log.txt')
})
