/*
 * Plays a failed load in a real browser. A driver signs in and goes to sleep, then the app's first
 * file is swapped for one that cannot be fetched. Each reload must show the stored picture with
 * the failure told in it, and at last the retry button must lead back to the home page.
 */
import { expect, test } from '@playwright/test'
import { START, signIn, startApp } from '../../../tests/app.ts'

const DAY = 86_400_000

// With a service worker the phone would have kept all files.
test.use({ serviceWorkers: 'block' })

test('without its first file a new version shows the duty, the hours left, a day later too, and a way on', async ({
  page,
}) => {
  // Runs before the page's own scripts at each load, so `ahead.js` reads the moved clock too.
  // While `later` is not stored, null becomes 0 and the clock stays true.
  await page.addInitScript(() => {
    const now = Date.now.bind(Date)
    Date.now = () => now() + Number(localStorage.getItem('later'))
  })
  const sight = page.locator('#first-sight')
  const home = page.locator('.pages')
  await startApp(page)
  await signIn(page)
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByRole('button', { name: /^SLP/ }).click()
  await expect(home.locator('.duty-now h2')).toHaveText('Sleeping')
  // The change of duty empties the store, and the new pictures come a second or more later. A
  // reload before that would find none.
  await page.waitForFunction(() => localStorage.getItem('glance'), undefined, START)
  const gauges = await home.locator('.gauges').boundingBox()

  await page.route('/', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('/app.js', '/newApp.js') })
  })
  await page.route('**/newApp.js', (route) => route.abort())
  await page.reload()
  await expect(sight).toContainText('The app did not load')
  expect((await sight.locator('.gauges').boundingBox())?.height).toBe(gauges?.height)

  // A rest is foretold until the end of tomorrow, so a day later still falls within the stored
  // steps.
  await page.evaluate((later) => localStorage.setItem('later', String(later)), DAY)
  await page.reload()
  await expect(sight).toContainText('The app did not load')
  await expect(sight.locator('.next')).toContainText('11:00')
  const begin = await sight.locator('.since').innerText()

  await page.unroute('/')
  await page.getByRole('button', { name: 'Try again' }).click()
  // A trial waits until the button could be clicked, but does not click. It fails if something
  // still covers the home page.
  await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
  await expect(home.locator('.since')).toHaveText(begin, { useInnerText: true })
})
