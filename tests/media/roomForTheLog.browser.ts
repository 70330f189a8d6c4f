// The dash camera fills the phone. The log goes on all the same.
import { expect, type Page, test } from '@playwright/test'
import config from '../../playwright.config.ts'
import { openPage, START, signIn, startApp } from '../app.ts'

const DEVICES = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
test.use({ launchOptions: { ...config.use?.launchOptions, args: DEVICES } })

const changes = (page: Page, duty: number) =>
  page.evaluate(async (duty) => {
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    return setCurrentDuty(duty)
  }, duty)

/** Films of the last hours take all the room that there is. */
const fill = (page: Page) =>
  page.evaluate(async () => {
    const { phone } = await import('/src/platform/phone.ts' as string)
    let size = 5_000_000
    for (let n = 0; n < 60 && size > 1000; n++) {
      const start = Date.now() - (60 - n) * 600_000
      const written = await phone.files.write(
        `videos/videofiles/${start}-${start + 600_000}.mp4`,
        new Uint8Array(size),
      )
      if (!written.ok) size = Math.floor(size / 3)
    }
  })

test('a phone full of films opens its log, and stores a change of duty', async ({ page, context }) => {
  await startApp(page)
  await signIn(page)
  await changes(page, 3)
  const devtools = await context.newCDPSession(page)
  const quotaSize =
    (await page.evaluate(async () => (await navigator.storage.estimate()).usage ?? 0)) + 60_000_000
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: new URL(page.url()).origin, quotaSize })
  await fill(page)
  await page.reload()
  await page.waitForTimeout(15_000)
  await expect(page.locator('.pages')).not.toHaveAttribute('inert', START)
  expect(await changes(page, 0)).toBe('changed')

  await fill(page)
  await openPage(page, 'dashcam')
  await page.getByRole('button', { name: 'Record', exact: true }).last().click()
  await page.waitForTimeout(8000)
  await page.getByRole('button', { name: 'Recording', exact: true }).last().click()
  await page.waitForTimeout(5000)
  const outcomes = []
  for (let n = 0; n < 60; n++) outcomes.push(await changes(page, n % 2 ? 0 : 3))
  expect(new Set(outcomes)).toEqual(new Set(['changed']))
})
