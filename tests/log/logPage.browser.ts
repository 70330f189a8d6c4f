/*
 * Shows the log page in the states that a driver may meet, from an ordinary day to one full of
 * warnings, and then tries its touch and Back handling. Each test enters through `openLog`, which
 * lays the work into the log before it opens the page. States that would take long to reach by
 * hand are written straight into the app's own modules inside the page, and the open page has to
 * follow them.
 */
import { expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'
import { beginTodayAt, driveTooLong, workSinceMorning } from '../workingDay.ts'

const PHONE = { width: 412, height: 915 }
const SIDEWAYS = { width: 915, height: 412 }

const look = (page: Page, name: string) => lookAt(page, `log-${name}`)

/**
 * `work` fills the day and must be done before the page opens; the test with warnings passes
 * `driveTooLong` instead of the usual morning.
 */
async function openLog(page: Page, work = workSinceMorning): Promise<void> {
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await page.request.post('/carrier/sets', { data: { UsePulseV1: 1 } })
  // Only possible after the start, when the strip exists. A reload would bring it back into the
  // pictures.
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await work(page)
  await page.getByRole('button', { name: 'Log', exact: true }).click()
  await expect(page.getByText('Currently')).toBeVisible()
}

/**
 * Puts a row of status 4 over the whole shown day, which the page takes as certified, without
 * going through the signature. `NO_CHANGE` leaves the other rows alone.
 */
const certifyShownDay = (page: Page) =>
  page.evaluate(async () => {
    const { changeDay, NO_CHANGE } = await import('/src/elog/changeDay.ts' as string)
    const { newRow } = await import('/src/elog/rows/newRow.ts' as string)
    const { eLogData } = await import('/src/records/log/eLogData.ts' as string)
    const { dayDelta } = await import('/src/core/time/clock.ts' as string)
    const day = eLogData.currentLogDate
    const row = newRow({ status: 4, starttime: day, endtime: dayDelta(day, 1) })
    await changeDay(day, () => ({ ...NO_CHANGE, inserts: [row] }))
  })

/** The phone holds the day, and the week that it is judged by. */
const showDayOfLongAgo = (page: Page) =>
  page.evaluate(async () => {
    const { showPastDay } = await import('/src/editor/page/days/pastDay.ts' as string)
    const { changeDay, NO_CHANGE } = await import('/src/elog/changeDay.ts' as string)
    const { newRow } = await import('/src/elog/rows/newRow.ts' as string)
    const { dayDelta, todayMidnight } = await import('/src/core/time/clock.ts' as string)
    // Eight midnights, oldest first: `days[0]` is 37 days back and `days[7]` is 30 days back. The
    // last is the day to show, the seven before it are its week. The order counts, as the change
    // is made from the first to the last.
    const days = [37, 36, 35, 34, 33, 32, 31, 30].map((back) => dayDelta(todayMidnight(), -back))
    // One row of status 3 fills each day from midnight to midnight, so the stretch has no holes.
    const inserts = days.map((day) => newRow({ status: 3, starttime: day, endtime: dayDelta(day, 1) }))
    await changeDay(days[0], () => ({ ...NO_CHANGE, inserts }), { lastDay: days[7] })
    await showPastDay(days[7])
  })

/**
 * Raises many warnings at once by writing to the records that the page reads. It changes the
 * objects in place, since the page holds on to these and wouldn't see a replacement.
 */
const getIntoTrouble = (page: Page) =>
  page.evaluate(async () => {
    // The path is a plain `string` here, so these imports need no cast.
    const load = (path: string) => import(path)
    const { malfunctions } = await load('/src/records/engine/malfunctions.ts')
    const { motion } = await load('/src/records/engine/motion.ts')
    const { duty } = await load('/src/records/log/duty.ts')
    const { uploads } = await load('/src/records/carrier/uploads.ts')
    const { getPeopleID } = await load('/src/config/signIn.ts')
    const { checkForOfficeRequests } = await load('/src/jobs/sync/reply/officeNews.ts')
    const { phone } = await load('/src/platform/phone.ts')
    const { routeData } = await load('/src/records/route/routeData.ts')
    const { missingData } = await load('/src/records/log/missingData.ts')
    // The device's next good record would end this one.
    Object.defineProperty(malfunctions, 'synchronizeError', { get: () => 4, set: () => undefined })
    malfunctions.pluginTimingErr = true
    Object.assign(routeData, { routeCoDriverID: 12, CoDriverName: 'Noah Tate' })
    motion.hardBrakingEvent = true
    duty.currentDuty = 2
    uploads.sendQItems = 3
    // The app counts the files, again and again.
    const request = `officeelogs-${getPeopleID()}-20260101-7-1767247200000.txt`
    // The file must be there before `checkForOfficeRequests` runs. Its name contains the driver's
    // ID, so this works only after the sign-in.
    await phone.files.write(`storage/hosbackupdata/${request}`, 'A change')
    await checkForOfficeRequests()
    missingData.inspectionIssues = [{ title: 'Missing VIN', msg: '' }]
    // Only with this one the header tells of the link.
    world.cab.device.setUp.firmware = '109'
  })

test('the driver reads his log upright, sideways and at night, and certified days as such', async ({
  page,
}) => {
  await page.setViewportSize(PHONE)
  await openLog(page)
  await look(page, 'upright')
  await page.setViewportSize(SIDEWAYS)
  await look(page, 'sideways')
  // Switches the open page without a reload, so the app has to follow the colour scheme while it
  // runs.
  await page.emulateMedia({ colorScheme: 'dark' })
  await look(page, 'sideways-night')
  await page.setViewportSize(PHONE)
  await look(page, 'night')
  await page.emulateMedia({ colorScheme: 'light' })

  await page.getByRole('button', { name: 'More', exact: true }).click()
  await page.getByText('More for the Day').click()
  await expect(page.getByRole('button', { name: 'Missing Info' })).toBeVisible()
  await look(page, 'tools')
  await page.getByRole('button', { name: 'Close' }).click()

  await page.getByRole('button', { name: 'Previous day' }).click()
  // `certifyShownDay` writes to whatever day is shown. Without this wait it could certify today.
  await expect(page.getByRole('button', { name: 'Today', exact: true })).toBeVisible()
  await look(page, 'yesterday')
  await certifyShownDay(page)
  await expect(page.getByRole('button', { name: 'Certified' })).toBeVisible()
  // A certified day must not offer editing.
  await expect(page.getByRole('button', { name: 'Edit', exact: true })).toHaveCount(0)
  await look(page, 'certified')

  await showDayOfLongAgo(page)
  // The long past day opens in a mode of its own, and closing it must lead back to today.
  await expect(page.getByText('PAST DAY EDIT MODE')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Manifest' })).toBeVisible()
  await look(page, 'past')
  await page.getByRole('button', { name: 'Close' }).click()
  await expect(page.getByText('Currently')).toBeVisible()
})

test('a day full of warnings still shows its graph', async ({ page }) => {
  await page.setViewportSize(PHONE)
  await openLog(page, driveTooLong)
  await getIntoTrouble(page)
  await expect(page.getByText('Log Change Request')).toBeVisible()
  await expect(page.getByRole('img', { name: 'Engine connected' })).toBeVisible()
  await expect(page.getByRole('button', { name: /Currently Driving/ })).toBeVisible()
  await look(page, 'warnings')
  // However many warnings stand above it, nine tenths of the graph must be on the screen without
  // scrolling.
  await expect(page.locator('.day-graph')).toBeInViewport({ ratio: 0.9 })
})

test('a finger that rests on the graph opens the duty under it; one that passes over it scrolls', async ({
  page,
}) => {
  await openLog(page)
  const touch = page.locator('.day-graph .touch')
  const { x, y, width } = (await touch.boundingBox())!
  // Nine of the graph's 24 hours, and one pixel more so that rounding can't fall short of nine. On
  // a graph 480 wide that starts at 10, this is 191.
  const nine = { clientX: x + (width * 9) / 24 + 1, clientY: y + 40 }

  // In one go, as the machine may need longer than the finger.
  const shown = await touch.evaluate(async (element, nine) => {
    // The `clientY` given here replaces the one from `nine`, so the finger moves up and down only.
    const say = (type: string, clientY: number) =>
      element.dispatchEvent(
        new PointerEvent(type, { ...nine, clientY, isPrimary: true, bubbles: true, pointerType: 'touch' }),
      )
    say('pointerdown', nine.clientY)
    // Gives the page one turn to write the time under the finger before it is read.
    await Promise.resolve()
    const time = element.textContent?.trim()
    say('pointermove', nine.clientY + 30)
    return time
  }, nine)
  expect(shown).toBe('9:00 AM')
  // Time for a resting finger to open the duty. That the page still shows `Currently` proves that
  // the move of 30 pixels called the press off.
  await page.waitForTimeout(700)
  await expect(page.getByText('Currently')).toBeVisible()

  // Now the pointer stays still. The duty must open while the button is down, so the release comes
  // only after the check.
  await page.mouse.move(nine.clientX, nine.clientY)
  await page.mouse.down()
  await expect(page.getByText('Currently')).toBeHidden()
  await page.mouse.up()
  await look(page, 'held')
})

test('a panel greys the page, and the device’s back button closes the panel before the page', async ({
  page,
}) => {
  await openLog(page)
  await page.getByRole('button', { name: 'More', exact: true }).click()
  await page.getByRole('button', { name: 'Move Type' }).click()
  await expect(page.getByRole('dialog', { name: 'Move Type' })).toBeVisible()
  await look(page, 'panel')
  // This Back may close the panel only; the log must still be there for the next tap.
  await page.evaluate(() => history.back())
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.getByText('Currently').click()
  await expect(page.getByRole('dialog', { name: 'Change Duty Status' })).toBeVisible()
  // A click goes to the middle by default, where the panel may lie, so it is aimed near the top
  // edge.
  await page.locator('.backdrop').click({ position: { x: 200, y: 20 } })
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByText('Currently')).toBeVisible()
  // The backdrop has closed the second panel, so a single Back must now leave the log. A history
  // entry left behind by that panel would swallow it.
  await page.evaluate(() => history.back())
  await expect(page.getByRole('button', { name: 'Change duty status' })).toBeVisible()
})
