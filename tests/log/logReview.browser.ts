/*
 * Lets a driver settle two things on his log: driving that was recorded without a driver, and
 * changes that the office asks for. The first half stores truck records inside the page, opens the
 * log and accepts a drive. The second half uploads the log, posts two requests to the simulated
 * carrier and accepts one when it arrives. Both halves run in one page, so the second works on the
 * log that the first has left.
 */
import { expect, type Page, test } from '@playwright/test'
import { expectToast, minutesPassUntil, signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

const PHONE = { width: 412, height: 915 }
const SIDEWAYS = { width: 915, height: 412 }

/** A picture for whoever changes the page, by day, at night and sideways, and what nobody could read on it. */
async function look(page: Page, name: string): Promise<void> {
  // Night comes before sideways, so the last round is already light and just the size has to be
  // put back after the loop.
  for (const [light, colorScheme, size] of [
    ['day', 'light', PHONE],
    ['night', 'dark', PHONE],
    ['sideways', 'light', SIDEWAYS],
  ] as const) {
    await page.emulateMedia({ colorScheme })
    await page.setViewportSize(size)
    await lookAt(page, `review-${name}-${light}`)
  }
  await page.setViewportSize(PHONE)
}

/** His truck moved while his log says that he rested, and so did another one. */
const moveTrucks = (page: Page) =>
  page.evaluate(async () => {
    // The cast to string keeps TypeScript from looking up a path that means something to the dev
    // server alone.
    const { storeRecords, recordsOf } = await import('/src/engine/upkeep/testing/records.ts' as string)
    const { todayMidnight, dayDelta } = await import('/src/core/time/clock.ts' as string)
    const { routeData } = await import('/src/records/route/routeData.ts' as string)
    const { resetToPages } = await import('/src/core/screen/pages/pageStack.ts' as string)
    const { getAllManifest } = await import('/src/upload/manifestDownload.ts' as string)
    // They tell which truck is his, and come a second after the start.
    await getAllManifest()
    const [today, yesterday] = [todayMidnight(), dayDelta(todayMidnight(), -1)]
    // Without a manifest for today this would be NaN and the records would belong to no truck,
    // hence the download before it.
    const truck = Number(routeData.manifest[today]?.RouteTracktorID)
    // With both end minutes counted, 1:00 to 1:24 is 25 and 4:10 to 4:49 is 40, which makes the 65
    // minutes on the button. The drive of truck 124 must not be added to them.
    await storeRecords([
      ...recordsOf('1-1:24, 4:10-4:49', { assetid: truck }, today),
      ...recordsOf('22-22:34', { assetid: 124 }, yesterday),
    ])
    await resetToPages('home')
  })

const openLog = (page: Page) => page.getByRole('button', { name: 'Log', exact: true }).click()

test('the driver answers for driving without a driver, and for what the office asks of his log', async ({
  page,
}) => {
  test.slow()
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await signIn(page)
  await workSinceMorning(page)
  await moveTrucks(page)
  await openLog(page)
  await page.getByRole('button', { name: '65 minutes of unidentified driving' }).click()
  await expect(page.getByText('65 minutes', { exact: true })).toBeVisible()
  await expect(page.getByText('4:10 AM')).toBeVisible()
  await page.getByRole('checkbox').first().check()
  await look(page, 'drives')
  // nth counts from zero, so this is the second Accept on the page. The drive of 4:10 has to be
  // gone afterwards.
  await page.getByRole('button', { name: 'Accept', exact: true }).nth(1).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expectToast(page, 'Unidentified driving assigned.')
  await expect(page.getByText('4:10 AM')).toBeHidden()
  await page.getByRole('button', { name: 'Back' }).last().click()

  const hour = 3_600_000
  // Asked of the page and not of Node, so that the requests are placed by the clock the app goes
  // by.
  const time = await page.evaluate(() => Date.now())
  await page.evaluate(async () => {
    const { uploadELD } = await import('/src/upload/log/logUpload.ts' as string)
    await uploadELD('Test')
  })
  // Hours before now: 3.8 becomes 13,680,000 milliseconds, and 30 reaches back more than a day.
  for (const [hours, change] of [
    [3.8, { DUTYSTATUS: 3, REASON: 'Helped to load, says the dock' }],
    [30, { DUTYSTATUS: 1 }],
  ] as const)
    await page.request.post('/carrier/asksForChange', { data: { time: time - hours * hour, change } })
  // A pattern, so that the label may say more than these words.
  const request = page.getByRole('button', { name: /Log Change Request from the Office/ })
  await minutesPassUntil(page, request)
  await request.click()
  await page.getByRole('radio').first().check()
  await expect(page.getByText('Helped to load')).toBeVisible()
  await look(page, 'changes')
  await page.getByRole('button', { name: 'Accept' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByText('Your log is changed.')).toBeVisible()
})
