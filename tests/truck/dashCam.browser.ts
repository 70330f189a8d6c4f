/*
 * Films with the browser's fake camera and checks that a recording can be played, archived and
 * deleted, and that it survives the app being ended in the middle of it. openDashCam switches the
 * feature on in the running app and opens its page, which is why it is called again after the
 * restart. playsFilm then needs a recording in the list.
 */
import { expect, type Page, test } from '@playwright/test'
import config from '../../playwright.config.ts'
import { closePage, openPage, restartApp, signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'

const DEVICES = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
test.use({
  launchOptions: { ...config.use?.launchOptions, args: DEVICES },
  contextOptions: { reducedMotion: 'reduce' },
})

const look = (page: Page, name: string) => lookAt(page, `dashcam-${name}`)

/**
 * Where pages lie over one another the same name can occur twice; the last in the document is
 * taken.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

async function openDashCam(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const { setConfigID } = await import('/src/config/settings.ts' as string)
    setConfigID('ENABLE_DASH_CAM', 1)
  })
  await openPage(page, 'dashcam')
}

async function playsFilm(page: Page): Promise<void> {
  await press(page, 'Play')
  const video = page.locator('video')
  // A width above 0 means the file could be read as a film, not only that a player opened.
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.videoWidth)).toBeGreaterThan(0)
  await press(page, 'Close')
}

test('an accident ends the app while it films: the film is there when it starts again', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await openDashCam(page)
  await press(page, 'Record')
  const bytesStored = () =>
    page.evaluate(async () => {
      const { phone } = await import('/src/platform/phone.ts' as string)
      // A listing without a value counts as an empty one, so the sum is 0 and the poll goes on.
      const { value = [] } = await phone.files.list('temporary/')
      return value.reduce((sum: number, { size }: { size: number }) => sum + size, 0)
    })
  // Film has to be on the disk before the app is cut off, or there would be nothing to find again.
  // Recording is not stopped by hand here.
  await expect.poll(bytesStored).toBeGreaterThan(10_000)
  await restartApp(page)
  await openDashCam(page)
  await playsFilm(page)
})

test('the driver films the road, looks at the film and keeps it', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await openDashCam(page)
  await press(page, 'Record')
  await expect(page.getByRole('button', { name: 'Recording' })).toBeVisible()
  await page.waitForTimeout(3000)
  await look(page, 'recording')
  // The button that began the film carries this name while it runs, and pressing it again ends the
  // film.
  await press(page, 'Recording')
  await expect(page.getByText(/Length: 00:\d\d/)).toBeVisible()
  await look(page, 'recordings')
  await playsFilm(page)

  // Archiving takes the film out of the first list, which is then empty, and puts it into the
  // other.
  await press(page, 'Archive')
  await expect(page.getByText('Nothing has been recorded yet.')).toBeVisible()
  await press(page, 'Archive List')
  await expect(page.getByText(/Length: 00:\d\d/)).toBeVisible()
  await look(page, 'archive')
  await press(page, 'Delete')
  await press(page, 'Yes')
  await expect(page.getByText('No recording has been archived yet.')).toBeVisible()
  await closePage(page)
  await press(page, 'Settings')
  await expect(page.getByLabel('Number of past hours to keep')).toHaveValue('20')
  await look(page, 'settings')
})
