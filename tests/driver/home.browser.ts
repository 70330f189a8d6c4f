/*
 * Follows the driver on the home page: changing duty, reading the hours left, and being told when
 * location, past logs, clock or device are in trouble. The tests start the app and mostly sign in
 * through the shared helpers, then bring about one condition by changing the simulated carrier,
 * the page's world object or a module of the running app. What the driver reads is then checked
 * with assertions that retry, since the page catches up on its own time. Where a trouble can end,
 * the test ends it and expects the notice to go.
 */
import { expect, test } from '@playwright/test'
import { DOWNLOAD_ELD_TO_DEVICE } from '../../src/core/commands.ts'
import { START, signIn, startApp } from '../app.ts'
import { beginTodayAt, driveTooLong, makeCarrierSuffer, workSinceMorning } from '../workingDay.ts'

test('a duty that the driver taps is shown and stored without waiting for the carrier', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  // Longer than the test lasts.
  await makeCarrierSuffer(page, { kind: 'slow', ms: 3_600_000 })
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByLabel('City').fill('Joplin')
  await page.getByLabel('State').fill('MO')
  await page.getByRole('button', { name: /^ON/ }).click()
  await expect(page.locator('.duty-now h2')).toHaveText('On Duty')

  // The duty change is called directly to get its own answer. With the carrier slowed by 3,600,000
  // ms, which is one hour, a change that waited for it would run into the test's time limit
  // instead of answering.
  const stored = page.evaluate(async () => {
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    return setCurrentDuty(0)
  })
  expect(await stored).toBe('changed')
})

// The size is part of the title, so each viewport becomes a test of its own and can fail alone.
for (const viewport of [
  { width: 915, height: 412 },
  { width: 640, height: 360 },
]) {
  test(`sideways, ${viewport.height} high: duty, hours left and the four choices need no scrolling`, async ({
    page,
  }) => {
    await page.setViewportSize(viewport)
    await beginTodayAt(page, 14.4)
    await startApp(page)
    await signIn(page)
    await workSinceMorning(page)
    // The count is checked first because all() does not wait: on a page that is still empty the
    // loop would run over nothing and pass. The ratio of 0.99 forgives a fraction of a pixel at
    // the edge.
    const expectInSight = async (selector: string, count: number) => {
      await expect(page.locator(selector)).toHaveCount(count)
      for (const one of await page.locator(selector).all()) await expect(one).toBeInViewport({ ratio: 0.99 })
    }
    await expectInSight('.duty-now, .hours > p, .hours dl > div', 7)
    await page.getByRole('button', { name: 'Change duty status' }).click()
    await expectInSight('button.duty', 4)
  })
}

test('denied location is named where the place is missing, until it is allowed', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  // Object.assign adds the trouble and leaves the rest of the position as it was, so deleting that
  // one property later is enough to lift it.
  await page.evaluate(() => Object.assign(world.position, { trouble: 'not allowed' }))
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await expect(page.getByRole('dialog')).toContainText('Location is denied')
  await page.getByRole('button', { name: 'Close' }).click()
  // The dialog is closed by now, so this notice must stand on the home page itself.
  await expect(page.getByRole('main')).toContainText('Location is denied')

  await page.evaluate(() => delete world.position.trouble)
  await page.getByRole('button', { name: 'Change duty status' }).click()
  // The dialog is open again at this point, so a count of zero covers both places where the notice
  // stood.
  await expect(page.getByText('Location is denied')).toHaveCount(0)
})

test('a new driver chooses his home terminal, agrees, and can work', async ({ page }) => {
  await startApp(page)
  await page.getByRole('button', { name: 'I need an account' }).click()
  await page.getByLabel('Email address').fill('noah.tate@springriver.example')
  await page.getByLabel('Password', { exact: true }).fill('cardinal3')
  await page.getByLabel('Password again').fill('cardinal3')
  await page.getByRole('button', { name: 'Create account' }).click()

  const useZone = page.getByRole('button', { name: 'Use this time zone' })
  // START goes in as the assertion's options, which set how long it waits: the account has to be
  // created before this button appears. The button stays disabled until a zone is chosen.
  await expect(useZone).toBeDisabled(START)
  await page.getByRole('radio', { name: 'Pacific' }).click()
  await useZone.click()
  await page.getByRole('button', { name: 'I agree' }).click()
  // The set-up can wait.
  await expect(page.getByText('Welcome to the Quick Start Setup')).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).click()

  await expect(page.getByRole('heading', { name: 'Today (Pac)' })).toBeVisible()
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await expect(page.getByRole('button', { name: /^ON/ })).toBeVisible()
})

test('the home page names the driver, his truck and what the driver has broken', async ({ page }) => {
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await expect(page.getByRole('heading', { name: 'Dale Hutchins' })).toBeVisible()
  await expect(page.getByText('Truck 118, BOL 48213')).toBeVisible()
  await expect(page.locator('.hours dd')).toHaveCount(5)

  await driveTooLong(page)
  // The negated count retries until at least one band is drawn, however many the violations make.
  await expect(page.locator('.log-graph g[data-band="violation"]')).not.toHaveCount(0)
})

test('hours that are counted without the last weeks say so, until those have come', async ({ page }) => {
  test.slow()
  await startApp(page)
  // The download has to fail from the first attempt, so this comes before signing in. Set later,
  // the past logs might already be there and the warning would not show.
  await makeCarrierSuffer(page, { kind: 'down', command: DOWNLOAD_ELD_TO_DEVICE })
  await signIn(page)
  const warning = page.getByText('You may have fewer hours left than shown.')
  await expect(warning).toBeVisible()
  await expect(page.getByText('1 pending')).toBeVisible({ timeout: 40_000 })

  // Called without a trouble, this lets the download succeed again. Nothing is tapped afterwards:
  // the app gets 40 seconds to fetch the logs by itself.
  await makeCarrierSuffer(page)
  await expect(warning).toBeHidden({ timeout: 40_000 })
})

test('the home page says why it shows no hours while the clock is behind', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  // A figure with a colon shows that hours were counted while the clock was right, so their
  // absence later is due to the clock.
  await expect(page.locator('.hours dd').first()).toHaveText(/:/)
  // The script runs at the next load, before the app's own code, so the offset takes effect with
  // the reload below. It is minus 14,400,000 ms, four hours behind.
  await page.addInitScript(() => localStorage.setItem('simulated clock is ahead by', String(-4 * 3_600_000)))
  await page.reload()
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  await expect(page.getByText('clock is behind')).toBeVisible()
})

test('several errors of the device stand as their count, and a tap tells them', async ({ page }) => {
  await page.setViewportSize({ width: 915, height: 412 })
  await startApp(page)
  await signIn(page)
  await page.evaluate(async () => {
    const { malfunctions } = await import('/src/records/engine/malfunctions.ts' as string)
    // The device's next good record would end this one.
    Object.defineProperty(malfunctions, 'synchronizeError', { get: () => 4, set: () => undefined })
    // Together with the fixed synchronizeError this makes two errors, the number that the button
    // shows.
    malfunctions.pluginTimingErr = true
  })
  const count = page.getByRole('button', { name: '2 ELD errors' })
  const line = page.getByText('Plugin timing not working correctly')
  await expect(count).toBeInViewport()
  await expect(line).toHaveCount(0)
  await count.click()
  await expect(line).toBeVisible()
})
