/*
 * Hands the phone to an officer under a lock code and checks that he can read eight days of logs
 * but can't get out of the inspection without the code. The driver's part comes first, with the
 * network on; then the carrier and the network go down and stay out of the steps that follow. A
 * wrong code, a reload and at last the right code show when the lock holds and when it opens.
 */
import { expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'
import { beginTodayAt, makeCarrierSuffer, workSinceMorning } from '../workingDay.ts'

test.use({ contextOptions: { reducedMotion: 'reduce' } })

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

/**
 * A plain picture, without the axe check that lookAt makes.
 */
const look = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/roadside-${name}.png` })

/** The page below it says the same while it opens. */
const view = (page: Page) => page.getByRole('banner').getByRole('heading', { name: 'Roadside Inspection' })
const day = (page: Page) => page.locator('nav h2')

/**
 * Goes from the inspection to the code and enters it, but doesn't judge the result: the caller
 * expects a refusal for 0000 and the driver's page for 4471.
 */
async function unlocks(page: Page, code: string): Promise<void> {
  await page.locator('.page').last().getByRole('button', { name: 'Back' }).click()
  await expect(page.getByText('Please return the device to the driver')).toBeVisible()
  await press(page, 'Done')
  await page.getByLabel('Code').fill(code)
  await look(page, 'code')
  await press(page, 'Unlock')
}

test('an officer steps through the days without a network; only the code gives the phone back, also after a kill', async ({
  page,
}) => {
  test.slow()
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await workSinceMorning(page)

  await page.getByRole('button', { name: 'Log', exact: true }).click()
  await press(page, 'More')
  await press(page, 'Inspect Logs')
  // The page shows the code here, and the last unlock of the test enters the same one.
  await expect(page.getByText('4471')).toBeVisible()
  await look(page, 'lock')
  // Cut off before the inspection opens, so the days have to come from what the phone already
  // holds.
  await makeCarrierSuffer(page, { kind: 'down' })
  await page.evaluate(() => world.network.switchTo('none'))
  await press(page, 'Use Lock Code')
  await expect(view(page)).toBeVisible()
  await expect(page.getByText('Driving', { exact: true }).last()).toBeVisible()
  await look(page, 'today')
  await page.setViewportSize({ width: 915, height: 412 })
  await look(page, 'sideways')
  await page.setViewportSize({ width: 412, height: 915 })

  // Collects the headings: today and seven steps back make 8 different ones. A step that showed
  // the same day again would leave the set smaller.
  const shown = new Set([await day(page).innerText()])
  for (let back = 1; back <= 7; back++) {
    await press(page, 'Previous day')
    // Waits for the new heading before it is read, or the text of the day before the step could be
    // collected again.
    await expect(day(page)).toContainText(back === 1 ? 'yesterday' : `${back} days ago`)
    shown.add(await day(page).innerText())
  }
  expect(shown.size).toBe(8)
  // For a second after each step, both buttons are.
  await expect(page.getByRole('button', { name: 'Next day' })).toBeEnabled()
  // Seven days back is the end of what an officer may step to.
  await expect(page.getByRole('button', { name: 'Previous day' })).toBeDisabled()
  await look(page, 'week-ago')
  await page.getByText('Events', { exact: true }).scrollIntoViewIfNeeded()
  await look(page, 'lists')

  await press(page, 'Send Log')
  await look(page, 'send')
  await press(page, 'Close')
  await press(page, 'Print Log')
  await look(page, 'print')
  await press(page, 'Close')

  await unlocks(page, '0000')
  await expect(page.getByText('Incorrect Code!')).toBeVisible()
  await press(page, 'Ok')
  // A refused code must not stay in the field.
  await expect(page.getByLabel('Code')).toBeEmpty()
  await press(page, 'Continue Inspecting')
  await expect(view(page)).toBeVisible()

  // Stands for the kill: the app starts anew and has to come up locked, with the way back into the
  // inspection. It then opens at today, though the officer had left it a week back.
  await page.reload()
  const goesOn = page.getByRole('button', { name: 'Continue Inspecting' })
  await expect(goesOn).toBeVisible({ timeout: 60_000 })
  await look(page, 'killed')
  await goesOn.click()
  await expect(view(page)).toBeVisible({ timeout: 60_000 })
  await expect(day(page)).toContainText('today')
  await expect(page.getByText('Truck 118', { exact: true }).last()).toBeVisible()

  await unlocks(page, '4471')
  await expect(view(page)).toHaveCount(0)
  await expect(page.getByRole('button', { name: 'Change duty status' })).toBeVisible()
})
