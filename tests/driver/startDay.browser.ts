/*
 * Walks the whole start of a day in the browser, from the menu to the log, and counts the driver's
 * taps on the way. Before that it signs in at a set hour and imports the app's own modules inside
 * the page, to lay down yesterday's drive and one setting. The limit is on taps times seconds, so
 * a slow machine can't fail it.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'
import { beginAt } from '../workingDay.ts'

/** A driver reads, finds the button and taps: so long for each, in seconds. */
const FOR_A_TAP = 3

/** The night at home, and yesterday's work without a signature. Each day has a shipping document of its own. */
const restSinceYesterday = (page: Page) =>
  page.evaluate(async () => {
    // With `as string` the compiler doesn't try to resolve a path that only the page's server
    // knows.
    const { layDutyOver } = await import('/src/elog/layDutyOver.ts' as string)
    const { dayDelta, todayMidnight } = await import('/src/core/time/clock.ts' as string)
    const { removeLogSignOff } = await import('/src/elog/certification.ts' as string)
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    const yesterday = dayDelta(todayMidnight(), -1)
    await removeLogSignOff(yesterday)
    // Milliseconds since yesterday's midnight: `hours(8)` adds 28,800,000.
    const hours = (hour: number) => yesterday + hour * 3_600_000
    await layDutyOver({ status: 2, starttime: hours(8), endtime: hours(11), city: 'Joplin', state: 'MO' })
    await setCurrentDuty(0)
    const { storeSettings } = await import('/src/config/settings.ts' as string)
    await storeSettings({ CLEAR_MANIFEST_ON_ENTER_START_DAY: 1 })
  })

test('a driver who is set up starts his day within a minute', async ({ page }) => {
  test.slow()
  page.setDefaultTimeout(60_000)
  await beginAt(page, 7)
  await startApp(page)
  await signIn(page)
  await restSinceYesterday(page)

  let taps = 0
  // Strokes and typing don't pass through here, so the test adds one to `taps` by hand for each.
  const tap = async (target: Locator) => {
    await target.click()
    taps++
  }
  // Where a page below still holds a button of the same name, `last` takes the one further down
  // the document.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last()
  const look = (name: string) =>
    page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/startDay-${name}.png` })

  await tap(button('Menu'))
  await tap(button('Start My Day'))
  await expect(page.getByText('Before you drive')).toBeVisible()
  await look('begins')
  await tap(button('Next'))
  await tap(button('I Agree'))
  // A page takes no stroke before it has come to rest.
  await page.locator('canvas').hover()
  await page.mouse.down()
  await page.mouse.move(300, 300, { steps: 8 })
  await page.mouse.up()
  taps++
  await tap(button('Save'))
  await expect(page.getByText('Choose a Tractor')).toBeVisible()
  await look('truck')
  await tap(button('Next'))
  // The driver types no odometer in this count, so the app must have filled it in by itself.
  await expect(page.getByLabel('Odometer')).not.toHaveValue('')
  await tap(page.getByText('Acceptable'))
  await look('inspection')
  await tap(button('Save'))
  await tap(button('Yes'))
  await tap(button('No'))
  await page.getByLabel('Manifest/Shipping Document #').fill('BL-2207')
  taps++
  await look('document')
  await tap(button('Next'))
  await expect(page.getByText('You are ready to start your day')).toBeVisible()
  await look('ready')
  await tap(button('Done'))
  await expect(page.getByRole('button', { name: 'Previous day' })).toBeVisible()
  await look('log')
  // The path above makes 14 taps, thus 42 seconds. With 19 it would still pass at 57; the
  // twentieth makes 60 and fails.
  expect(taps * FOR_A_TAP).toBeLessThan(60)
})
