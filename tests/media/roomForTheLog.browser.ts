// The dash camera fills the phone. The log goes on all the same.
import { type BrowserContext, expect, type Page, test } from '@playwright/test'
import config from '../../playwright.config.ts'
import { openPage, START, signIn, startApp } from '../app.ts'

const DEVICES = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
test.use({ launchOptions: { ...config.use?.launchOptions, args: DEVICES } })

const changes = (page: Page, duty: number) =>
  page.evaluate(async (duty) => {
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    return setCurrentDuty(duty)
  }, duty)

/** Films of the last hours, or photos, take all the room that there is. */
const fill = (page: Page, folder = 'videos/videofiles') =>
  page.evaluate(async (folder) => {
    const { phone } = await import('/src/platform/phone.ts' as string)
    let size = 5_000_000
    for (let n = 0; n < 60 && size > 0; n++) {
      const start = Date.now() - (60 - n) * 600_000
      const written = await phone.files.write(
        `${folder}/${start}-${start + 600_000}.mp4`,
        new Uint8Array(size),
      )
      if (!written.ok) size = Math.floor(size / 3)
    }
  }, folder)

/** The phone has only so many bytes left for the app. */
async function leaves(page: Page, context: BrowserContext, room: number): Promise<void> {
  const devtools = await context.newCDPSession(page)
  const used = await page.evaluate(async () => (await navigator.storage.estimate()).usage ?? 0)
  await devtools.send('Storage.overrideQuotaForOrigin', {
    origin: new URL(page.url()).origin,
    quotaSize: used + room,
  })
}

test('a phone that is full without any films opens its log', async ({ page, context }) => {
  await startApp(page)
  await signIn(page)
  await leaves(page, context, 10_000_000)
  await fill(page, 'cache/tempfiles')
  await page.reload()
  await page.waitForTimeout(15_000)
  await expect(page.locator('.pages')).not.toHaveAttribute('inert', START)
  await expect(page.getByText('Your log did not open')).toHaveCount(0)
})

test('a phone full of films opens its log, and stores a change of duty', async ({ page, context }) => {
  await startApp(page)
  await signIn(page)
  await changes(page, 3)
  await leaves(page, context, 60_000_000)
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
