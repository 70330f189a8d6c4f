/*
 * Opens the panels that belong to the log page in two browser tests, and has lookAt photograph
 * them and check them with axe. The first test defers off-duty hours and changes the move type;
 * the second writes notes, replaces an inspection and sets a reporting location and commodity
 * sources. Two helpers run inside the page and change the app's own records through its modules,
 * so that the next click meets the new state. The steps of a test share one page and build on one
 * another, so their order matters.
 */
import { expect, type Page, test } from '@playwright/test'
import { closePage, ETIENNE, signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'
import { beginTodayAt, driveTooLong } from '../workingDay.ts'

/**
 * The prefix keeps these pictures apart from those of other tests. What axe finds is a soft
 * failure: the test goes on to the end and is then marked as failed.
 */
const look = (page: Page, name: string) => lookAt(page, `log-${name}`)

/**
 * The first name must match exactly, or another button with "more" in its name would make the
 * click ambiguous. The second may be part of a longer name.
 */
async function more(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'More', exact: true }).click()
  await page.getByRole('button', { name }).click()
}

// Holds for both tests: pages are told that the user prefers reduced motion.
test.use({ contextOptions: { reducedMotion: 'reduce' } })

test('a Canadian driver defers two hours off duty, and goes home on his own account', async ({ page }) => {
  await beginTodayAt(page, 14.4)
  await startApp(page)
  // lookAt leaves the strip out of its axe check but not out of the picture, so it is taken off
  // the page.
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await signIn(page, ETIENNE)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await page.getByRole('button', { name: 'Log', exact: true }).click()

  await more(page, 'Defer Off-Duty')
  // One above the limit: 3 has to be refused, and the message closed with Ok, before 2 can be
  // entered and saved.
  await page.getByLabel('Enter Number of Off-Duty hours to defer (1 or 2):').fill('3')
  await look(page, 'defer')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByText('Must be 2 or less')).toBeVisible()
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  await page.getByLabel('Enter Number of Off-Duty hours to defer (1 or 2):').fill('2')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByRole('button', { name: 'Deferred Off-Duty 2 hours' })).toBeVisible()

  await more(page, 'Move Type')
  await look(page, 'moves')
  await page.getByRole('button', { name: 'Authorized Personal Use of CMV' }).click()
  // The chosen type becomes the name of the button, and the same button opens the list again for
  // the sideways picture.
  await expect(page.getByRole('button', { name: 'Personal', exact: true })).toBeVisible()
  await page.setViewportSize({ width: 915, height: 412 })
  await page.getByRole('button', { name: 'Personal', exact: true }).click()
  await look(page, 'moves-sideways')
})

/** In the last duty of the shown day, with defects. */
const inspectTruck = (page: Page) =>
  page.evaluate(async () => {
    // Defined in here because evaluate sends the callback to the browser as text, without the
    // scope around it. A module the page has already loaded from the same address comes back as
    // the same instance, so the changes below reach the running app.
    const load = (path: string) => import(path)
    const { changeDay, NO_CHANGE } = await load('/src/elog/changeDay.ts')
    const { newRow } = await load('/src/elog/rows/newRow.ts')
    const { eLogData } = await load('/src/records/log/eLogData.ts')
    const { storeELDSummary } = await load('/src/records/log/eldSummaryObj.ts')
    const { currentLogDate: day, items } = eLogData
    const { startTime, endTime } = items.at(-1)
    const Comment = 'Items that need attention:\nBrakes\nLights\n\nLeft rear lamp is out.'
    // The inspection is stored twice, in the day's summary and as a row of the log. Both carry the
    // same start time, status 6 and asset 41, but the row has its inspection time as a string.
    // Change them together.
    storeELDSummary(day, {
      Inspections: [{ InspTime: startTime, DutyStatus: 6, AssetID: 41, Comment, Location: 'Joplin, MO' }],
    })
    const row = newRow({
      status: 6,
      starttime: startTime,
      endtime: endTime,
      inspectiontime: String(startTime),
      inspectionassetid: 41,
      defects: '2',
    })
    // NO_CHANGE fills in the other parts of the change, so that the callback has to name just the
    // inserted row.
    await changeDay(day, () => ({ ...NO_CHANGE, inserts: [row] }))
  })

/**
 * Gives the running app another edition without a reload. The edition is handed over as an
 * argument, since the callback can't see the variables of the test.
 */
const takeEdition = (page: Page, edition: object) =>
  page.evaluate(async (edition) => {
    const load = (path: string) => import(path)
    const { build, buildOf } = await load('/src/core/build.ts')
    const { referenceLists } = await load('/src/records/carrier/referenceLists.ts')
    const { getActiveJobs } = await load('/src/server/lists/companyLists.ts')
    const { todayMidnight } = await load('/src/core/time/clock.ts')
    const { changeStops } = await load('/src/jobs/made/stops.ts')
    const { setRouteDays } = await load('/src/jobs/route/dayLists.ts')
    const { sourcesOf } = await load('/src/records/route/jobList.ts')
    // Written into the existing object, so modules that already hold build see the new values. The
    // calls after it then run under the new edition.
    Object.assign(build, buildOf(edition))
    setRouteDays()
    await getActiveJobs()
    const added = referenceLists.activejobs.slice(0, 2).map((place: object) => ({ place }))
    // Adds two places at most, and none if today already has sources, so a later change of edition
    // keeps the stops that are there.
    if (sourcesOf(todayMidnight()).length === 0) await changeStops(todayMidnight(), { added })
  }, edition)

/**
 * Ends in light again, so that the next picture starts from the same scheme. The name "note" gives
 * log-note.png and log-note-night.png.
 */
async function lookByDayAndNight(page: Page, name: string): Promise<void> {
  await look(page, name)
  await page.emulateMedia({ colorScheme: 'dark' })
  await look(page, `${name}-night`)
  await page.emulateMedia({ colorScheme: 'light' })
}

test('a driver explains a violation and a duty, replaces an inspection, and says where he reports', async ({
  page,
}) => {
  test.slow()
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await driveTooLong(page)
  await page.getByRole('button', { name: 'Log', exact: true }).click()

  await page.locator('.violations button').first().click()
  await page.getByPlaceholder('Enter Notes').fill('Road closed at Tulsa')
  await lookByDayAndNight(page, 'note')
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Note', exact: true }).click()
  await page.getByPlaceholder('Enter Notes').fill('Unloading')
  // There is no Save here: closing the panel has to be enough to keep the note.
  await page.getByRole('button', { name: 'Close' }).click()
  await expect(page.getByText('Unloading')).toBeVisible()

  await inspectTruck(page)
  await page.getByRole('button', { name: 'Pre-Trip Inspection' }).click()
  await expect(page.getByText('Left rear lamp is out.')).toBeVisible()
  await lookByDayAndNight(page, 'inspection')
  await page.getByRole('button', { name: 'Replace' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('heading', { name: 'DVIR' })).toBeVisible()
  // The replacement leads to the DVIR page, which has to be left before More can be pressed on the
  // log.
  await closePage(page)

  await takeEdition(page, { shortHaulDriver: 1 })
  await more(page, 'Reporting Location')
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(page.getByRole('button', { name: 'Del' })).toHaveCount(2)
  await lookByDayAndNight(page, 'reporting')
  await page.getByText('Non-CDL-Driver').click()
  await page.getByRole('button', { name: 'Close' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await takeEdition(page, { agriculture: 1 })
  await more(page, 'Commodity List')
  await expect(page.getByRole('button', { name: 'No Arrival' })).toBeVisible()
  await lookByDayAndNight(page, 'sources')
  await page.setViewportSize({ width: 915, height: 412 })
  await look(page, 'sources-sideways')
})
