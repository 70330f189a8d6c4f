/*
 * Runs a video call and a map in a built app that is served under its content policy. The carrier
 * is asked to call, the page's time is moved on until the call can be answered, and both parts
 * count as working only once real picture data has arrived.
 */
import { expect } from '@playwright/test'
import config from '../playwright.config.ts'
import { minutesPassUntil, signIn, startApp } from './app.ts'
import { test } from './builtApp.ts'

/**
 * Chromium then grants camera and microphone without asking, and feeds them a made-up picture and
 * sound.
 */
const DEVICES = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
test.use({
  permissions: ['camera', 'microphone'],
  launchOptions: {
    ...config.use?.launchOptions,
    args: [...DEVICES, '--autoplay-policy=no-user-gesture-required'],
  },
})

// Every built app is served under that policy, and what it bars fails the test.
test('calls and maps need nothing that the policy for carriers bars', async ({ page, publishSimulated }) => {
  test.setTimeout(600_000)
  const url = await publishSimulated()
  await startApp(page, url)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)

  // The address is joined without a slash, so url has to end in one.
  await page.request.post(`${url}carrier/calls`, { data: {} })
  const answer = page.getByRole('button', { name: 'Answer' })
  await minutesPassUntil(page, answer)
  await answer.click()
  const video = page.getByRole('region', { name: 'Video call' }).locator('video').last()
  // The width stays 0 until the video knows the size of its picture, so a bare element isn't
  // enough.
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.videoWidth)).toBeGreaterThan(0)
  await page.getByRole('button', { name: 'End Chat' }).click()

  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Map', exact: true }).click()
  // Leaflet sets this class on a tile once its image has loaded.
  await expect(page.locator('.leaflet-tile-loaded').first()).toBeVisible()
})
