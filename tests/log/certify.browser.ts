/*
 * Certifies yesterday's log, with the information that it lacks, and then the remaining days in
 * one go. Importing the app's modules in the page prepares the case: a drive for yesterday, no
 * signature on older days, and a day summary without its vehicle. `driveYesterday` and
 * `forgetVehicle` both write to the day that the app is showing, so the test has to step back to
 * yesterday before it calls them.
 */
import { expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

const look = (page: Page, name: string) => lookAt(page, `certify-${name}`)

/** And he has certified nothing for more than a week. */
const driveYesterday = (page: Page) =>
  page.evaluate(async () => {
    const { layDutyOver } = await import('/src/elog/layDutyOver.ts' as string)
    const { dayDelta, todayMidnight } = await import('/src/core/time/clock.ts' as string)
    const { removeLogSignOff } = await import('/src/elog/certification.ts' as string)
    // Starts at two days back, so yesterday is left for the test to certify by itself. The eight
    // removals run one after the other.
    for (const back of [2, 3, 4, 5, 6, 7, 8, 9]) await removeLogSignOff(dayDelta(todayMidnight(), -back))
    const { eLogData } = await import('/src/records/log/eLogData.ts' as string)
    // Counted from the shown day and not from today: if the page still showed today, the drive
    // would land there.
    const hours = (hour: number) => eLogData.currentLogDate + hour * 3_600_000
    await layDutyOver({ status: 2, starttime: hours(8), endtime: hours(11), city: 'Joplin', state: 'MO' })
  })

/** The phone's next question to the carrier would tell it all of that. */
const forgetVehicle = (page: Page) =>
  page.evaluate(async () => {
    const { storeELDSummary } = await import('/src/records/log/eldSummaryObj.ts' as string)
    const { eLogData } = await import('/src/records/log/eLogData.ts' as string)
    const nothing = { RouteODEnd: 0, RouteTractorID: 0, RouteTrackingID: '' }
    storeELDSummary(eLogData.currentLogDate, nothing)
  })

/**
 * Draws a line from the middle of the canvas, where `hover` leaves the pointer, and saves it. The
 * moves in between give the canvas a stroke instead of a single point. Both signatures of the test
 * go through here.
 */
async function sign(page: Page): Promise<void> {
  // A page takes no stroke before it has come to rest.
  await page.locator('canvas').hover()
  await page.mouse.down()
  await page.mouse.move(300, 300, { steps: 8 })
  await page.mouse.up()
  await page.getByRole('button', { name: 'Save' }).last().click()
}

test('the driver completes and certifies yesterday, then all other days at once', async ({ page }) => {
  test.slow()
  page.setDefaultTimeout(60_000)
  await beginTodayAt(page, 14.4)
  await startApp(page)
  // The strip isn't the app's, and would stand in the pictures.
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  const settings = { DaysBackCertifyRequired: 0, RequireShippingDocOnCertify: 1 }
  // Sent before the sign-in, so that the app finds these rules from the start: without the
  // shipping document rule, nothing would make it ask for the number filled in below.
  await page.request.post('/carrier/sets', { data: settings })
  await signIn(page)
  await workSinceMorning(page)
  // The app reminds him of them as well.
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  await page.getByRole('button', { name: 'Log', exact: true }).click()
  await page.getByRole('button', { name: 'Previous day' }).click()
  // The page has left today once this button is there; only then may the helpers write to the
  // shown day.
  await expect(page.getByRole('button', { name: 'Today', exact: true })).toBeVisible()

  await driveYesterday(page)
  await expect(page.getByRole('button', { name: /Driving 8:00 AM/ })).toBeVisible()
  // Opens the odometer panel through the app's own function, for the second duty of the shown day.
  await page.evaluate(async () => {
    const { editDutyOdometer } = await import('/src/editor/duty/odometer.ts' as string)
    const { eLogData } = await import('/src/records/log/eLogData.ts' as string)
    await editDutyOdometer(eLogData.items[1])
  })
  await expect(page.getByText('Change Odometer')).toBeVisible()
  await look(page, 'odometer')
  await page.getByRole('button', { name: 'Close' }).click()

  const document = page.getByLabel('Tracking/Shipping Document #')
  // What the carrier sends can fill in the vehicle again between forgetting and certifying. So the
  // whole block is repeated until the document field can be filled, and its short timeouts end a
  // failed try soon.
  await expect(async () => {
    // Where the carrier has told all or some of it again, that isn't asked for.
    for (const name of ['Not Ready', 'Cancel']) {
      // A dialog left by the try before would cover the page. `isVisible` answers at once, so a
      // button that isn't there costs no waiting.
      const button = page.getByRole('button', { name, exact: true })
      if (await button.isVisible()) await button.click({ timeout: 2_000 })
    }
    await forgetVehicle(page)
    await page.getByRole('button', { name: 'Certify Log' }).click({ timeout: 2_000 })
    await document.fill('BL-2207', { timeout: 5_000 })
  }).toPass()
  await page.getByLabel('Ending Odometer').fill('256700')
  await look(page, 'information')
  await page.getByRole('button', { name: 'Tractor' }).click()
  await page.getByText('Truck 124').click()
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'I Agree' }).click()
  await sign(page)
  await expect(page.getByRole('button', { name: 'Certified', exact: true })).toBeVisible()

  await page.getByRole('button', { name: /uncertified logs/ }).click()
  // The list of days must be there before the picture is taken.
  await expect(page.getByRole('checkbox').first()).toBeVisible()
  await look(page, 'days')
  await page.getByRole('button', { name: 'Certify All' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByRole('button', { name: 'I Agree' }).click()
  await sign(page)
  await expect(page.getByText('All logs are certified')).toBeVisible()
})
