/*
 * Tests the stops and sources that a driver sets for himself. The first test adds a stop without a
 * network and compares the app's list with what the carrier holds, before and after the connection
 * returns. The second starts a dev server for the agriculture edition, assigns sources by wizard,
 * reads the exemption and then creates a source on the map. It has to use that server's own
 * address, and closes the server at the end.
 */
import { join } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { createServer } from 'vite'
import { signIn, startApp } from '../app.ts'
import { beginAt } from '../workingDay.ts'

const stops = (page: Page) => page.locator('.stops li')

async function openStopPage(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Unscheduled Stop' }).click()
}

/** Of the driver who is signed in. */
async function stopsAtCarrier(page: Page): Promise<string[]> {
  // Sent from Node and not by the page, so it gets an answer even while the page's simulated
  // network is off.
  const { drivers, routes } = await (await page.request.get('/carrier/holds')).json()
  const { id } = drivers.find(({ name }: { name: string }) => name.startsWith('Dale'))
  return routes[id].map(({ JobName }: { JobName: string }) => JobName)
}

test('a driver adds a stop of his own, also without a network, and the carrier has it afterwards', async ({
  page,
}) => {
  await beginAt(page, 9)
  await startApp(page)
  await signIn(page)
  // What lies below the hours comes a moment after them.
  await expect(stops(page)).not.toHaveCount(0)
  // count reads once and doesn't wait, so the list has to be there before it.
  const before = await stops(page).count()
  await page.evaluate(() => world.network.switchTo('none'))

  await openStopPage(page)
  await expect(page.getByRole('button', { name: 'Add Stop' })).toBeDisabled()
  await page.getByLabel('Find').fill('tulsa')
  await page.getByRole('button', { name: 'Arkansas River Steel' }).click()
  await page.getByRole('button', { name: 'Add Stop' }).click()
  await expect(stops(page)).toHaveCount(before + 1)
  // Must hold while the phone is still offline: the stop is in the app's list but not yet at the
  // carrier. Once the network is back, the check is repeated until it arrives.
  expect(await stopsAtCarrier(page)).not.toContain('Arkansas River Steel')

  await page.evaluate(() => world.network.switchTo('wifi'))
  await expect.poll(() => stopsAtCarrier(page)).toContain('Arkansas River Steel')
})

/** A dev server of its own, with a carrier of that edition. */
async function serveEdition(edition: string, cacheDir: string) {
  // Set for the start of this server and deleted right after, so that a later one in the same
  // process doesn't take the edition over.
  process.env.EDITION = edition
  // A test before this in the same process may have served a finished build, which knows no simulated world.
  process.env.NODE_ENV = 'development'
  // Port 0 lets the system pick a free port, so the address is known after listening. The separate
  // cache folder keeps it from sharing files with another dev server.
  const dev = await createServer({ logLevel: 'error', cacheDir, server: { port: 0 } })
  delete process.env.EDITION
  return dev.listen()
}

test('a farm driver sets the day’s sources by wizard and by map, and sees his exemption', async ({ page }, {
  outputDir,
}) => {
  // Three minutes, as the test also has to start a server.
  test.setTimeout(180_000)
  const dev = await serveEdition('agriculture', join(outputDir, 'vite'))
  await beginAt(page, 9)
  await startApp(page, dev.resolvedUrls!.local[0])
  await signIn(page)
  await page.getByRole('button', { name: 'Not Now' }).click()

  await openStopPage(page)
  await page.getByRole('button', { name: 'Wizard' }).click()
  await page.getByRole('button', { name: 'Choose Route' }).first().click()
  for (const [stop, name] of Object.entries({ A: 'Center Creek Feeder Cattle', B: 'Gateway Cold Storage' })) {
    await page
      .locator('figure')
      .getByRole('button', { name: `${stop}: unassigned` })
      .click()
    // Seven letters are enough to filter by: "Center " for A and "Gateway" for B. The button is
    // then found by the full name.
    await page.getByRole('dialog').getByLabel('Source Filter').fill(name.slice(0, 7))
    await page.getByRole('dialog').getByRole('button', { name }).click()
    await page.getByRole('button', { name: 'Yes' }).click()
  }
  await page.getByRole('button', { name: 'Save' }).click()
  // The miles may be any whole number; the test holds just the wording around them.
  await expect(page.getByText(/^Agriculture Exemption - \d+ Air Miles/)).toBeVisible()

  await page.getByRole('button', { name: 'Map' }).click()
  await page.getByRole('button', { name: 'New Source' }).click()
  await page.getByLabel('Name').fill('Hill Farm')
  // A click without a position lands in the middle of the map, and the source is created there.
  await page.locator('.tile-map').last().click()
  await page.getByRole('button', { name: 'Create a source here' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByRole('button', { name: 'Hill Farm' }).click()
  await page.getByRole('button', { name: 'As Commodity Origin Source' }).click()
  await expect(stops(page).filter({ hasText: 'Hill Farm' })).toBeVisible()
  await dev.close()
})
