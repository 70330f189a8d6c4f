/*
 * Plays a driver's whole working day through the app's pages and then compares it with what the
 * simulated carrier holds. `driverOf` wraps the page in a few actions, from which the helpers
 * below build the longer chores; the order matters, since each chore starts from the page on which
 * the last one ended. The day runs once with the network on throughout and once with it off
 * between setup and the sending of the log, and both must leave the same records.
 */
import { expect, type Page } from '@playwright/test'
import type { Holdings } from '../sim/carrier/holdings.ts'
import { readEldFile } from '../sim/officer/readEldFile.ts'
import { KM_CONV, MINUTE } from '../src/core/text/units.ts'
import { setHomeTimeZone } from '../src/core/time/clock.ts'
import { timeOfDay } from '../src/core/time/dateTexts.ts'
import { CERTIFIED, DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../src/records/log/elogRow.ts'
import { signIn, startApp } from './app.ts'
import { test } from './builtApp.ts'
import { beginAt } from './workingDay.ts'

const DALE = 50211
const TRUCK_118 = 41
const TRAILER_5302 = 61
const PATIENT = { timeout: 2 * MINUTE }

// This sets the zone in the test's own process, not in the page, so that `timeOfDay` gives the
// same texts as the driver's log.
setHomeTimeZone(-6, false)

/** A driver and his truck: he taps and types, and never sees the code. */
function driverOf(page: Page, name: string) {
  // Pages lie on top of each other, and the last in the document is the one that the driver sees.
  // `press` and `type` take the last match for the same reason.
  const onTop = page.locator('.page').last()
  const strip = page.getByRole('complementary', { name: 'Simulated truck' })
  const status = (name: string) => page.locator('.duty-now h2', { hasText: name })
  const clock = () => page.evaluate(() => Date.now())
  // A plain text must match the whole name, so "Done" finds nothing longer. A pattern may match a
  // part, for names that change, such as "Currently Off Duty".
  const press = (name: string | RegExp) =>
    page
      .getByRole('button', { name, exact: typeof name === 'string' })
      .last()
      .click()

  /** What the strip's buttons do to his truck, his network and the time. */
  async function world(...buttons: string[]): Promise<void> {
    const tab = strip.getByRole('button', { name: 'Simulated truck' })
    // The first tap unfolds the strip and the last folds it again, so every call has to find it
    // folded and leave it so. The buttons are pressed in the order given.
    await tab.click()
    for (const name of buttons) await strip.getByRole('button', { name, exact: true }).click()
    await tab.click()
  }

  return {
    onTop,
    status,
    press,
    world,
    type: (label: string, text: string) => page.getByLabel(label, { exact: true }).last().fill(text),
    look: (what: string) =>
      page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/day-${what}, network ${name}.png` }),
    /** As the dashboard shows them. */
    miles: async () => Number.parseFloat((await strip.locator('dd').first().textContent()) ?? '') / KM_CONV,
    async passes(minutes: number, speed = '×60'): Promise<void> {
      // The goal is set before the clock speeds up. Three minutes at ×60 take about three real
      // seconds; the poll may notice late, so at least that much time passes, often somewhat more.
      const until = (await clock()) + minutes * MINUTE
      await world(speed)
      await expect.poll(clock, PATIENT).toBeGreaterThan(until)
      await world('×1')
    },
    async signs(): Promise<void> {
      // A page takes no stroke before it has come to rest.
      await page.locator('canvas').hover()
      await page.mouse.down()
      await page.mouse.move(300, 300, { steps: 8 })
      await page.mouse.up()
      await press('Save')
      // Waits until the signing page is gone, or the next press could land on it.
      await expect(page.locator('canvas')).toHaveCount(0)
    },
    async goes(duty: string): Promise<void> {
      await press('Change Duty Status')
      await page.getByRole('dialog').getByRole('button', { name: duty }).click()
      // Returns only when the new duty shows, so that time let pass afterwards counts for it.
      await expect(status(duty)).toBeVisible()
    },
  }
}

type Driver = ReturnType<typeof driverOf>

async function setsUp({ press, onTop, type }: Driver, page: Page): Promise<void> {
  await press('Menu')
  await page.getByText('Phone and Engine Device').click()
  await press('Quick Setup')
  await press('Special Options')
  await onTop.getByLabel('Clear the shipping document each day').check()
  await type('Code that ends the officer’s view', '2580')
  await press('Done')
  await press('Leave Setup')
}

/** Yesterday's log is certified on the way, and truck and trailer are inspected. */
async function startsHisDay({ press, onTop, signs, type, look }: Driver, page: Page): Promise<void> {
  const isAcceptable = () => onTop.getByRole('radio', { name: /^Acceptable/ }).check()
  await press('Menu')
  await press('Start My Day')
  await press('Next')
  await press('I Agree')
  await signs()
  await expect(page.getByText('Choose a Tractor')).toBeVisible()
  await press('Next')
  // The odometer is filled in by the app. Signing before that would sign an empty reading.
  await expect(onTop.getByLabel('Odometer')).not.toHaveValue('')
  await isAcceptable()
  await press('Sign')
  await signs()
  await look('inspection')
  await press('Save')
  await press('Yes')
  await expect(onTop.getByLabel('Trailer', { exact: true })).toHaveValue('Trailer 5302')
  await isAcceptable()
  await press('Save')
  await press('Yes')
  await type('Manifest/Shipping Document #', 'BL-2207')
  await press('Next')
  await press('Done')
  await press('Back')
}

async function deliversAndFuels({ press, onTop, signs, type }: Driver, page: Page): Promise<void> {
  const stop = page.getByRole('listitem').filter({ hasText: 'Ozark Grocers' })
  await stop.getByRole('button').first().click()
  await press('Details')
  await press('Sign')
  await type('Name of the signer', 'Ann Lee')
  await signs()
  await expect(onTop.getByText('✓ Signed')).toBeVisible()
  await press('Back')

  await press('Menu')
  await press('Fuel Stop')
  await type('Total Gallons Purchased', '120.5')
  await type('Total Fuel Purchase ($)', '480.25')
  await press('Save')
  await expect(page.getByRole('button', { name: 'Change Duty Status' })).toBeVisible()
}

/** He slept in his break, and says so. Then he signs for the day. Resolves with when each duty begins, as he reads it. */
async function correctsAndCertifies({ press, onTop, signs, type, look }: Driver, page: Page) {
  const rows = onTop.getByRole('listitem')
  await press('Log')
  // The first "Off Duty" row is the one that runs from midnight; the second, index 1, is the
  // break.
  await rows.filter({ hasText: 'Off Duty' }).nth(1).getByRole('button', { name: 'Edit' }).click()
  await type('Notes:', 'Slept in the berth')
  await press(/Sleeping/)
  await press('Back')
  await expect(rows.filter({ hasText: 'Sleeping' })).toBeVisible()
  await press(/Currently/)
  await page.getByRole('dialog').getByRole('button', { name: 'Off Duty' }).click()
  await expect(page.getByRole('button', { name: /Currently Off Duty/ })).toBeVisible()
  await press('Certify Log')
  await press('I Agree')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Certify Log' }).click()
  await signs()
  await expect(page.getByRole('button', { name: 'Certified', exact: true })).toBeVisible()
  await look('certified')
  const times = await rows.locator('.when .number').allTextContents()
  // A row's text holds more after " | "; only the part before it, the beginning, is kept.
  return times.map((time) => time.split(' | ')[0])
}

/** Of the log day that he certified last. */
async function heldByCarrier(page: Page, url: string) {
  const held: Holdings = await (await page.request.get(new URL('/carrier/holds', url).href)).json()
  const { vehicleRecords, signatures, sentLogs } = held.received
  // The certifying row carries the start of the day that it certifies, which serves below as the
  // key of that day.
  const day = held.logs[DALE].findLast(({ DUTYSTATUS }) => DUTYSTATUS === CERTIFIED)!.STARTTIME
  // Strictly later than the day's start, so the stretch from midnight is left out. The upper bound
  // drops rows that are no duty, such as certifications.
  return {
    duties: held.logs[DALE].filter((row) => row.STARTTIME > day && row.DUTYSTATUS <= ON_DUTY),
    vehicleRecords: vehicleRecords.toSorted((a, b) => Number(a.LOGTIME) - Number(b.LOGTIME)),
    signers: signatures.map(({ JOBCONTACT }) => JOBCONTACT),
    document: held.days[DALE][day].ROUTETRACKINGID,
    arrival: held.routes[DALE].findLast(({ JobName }) => JobName.startsWith('Ozark'))?.ItemArrive,
    file: readEldFile(atob(String(sentLogs.at(-1)!.BODY))),
    unlockCode: held.profiles[DALE].unlockCode,
    isSignedIn: held.devices[DALE].isSignedIn,
  }
}

for (const network of ['all day', 'only at both ends'])
  test(`the carrier holds what the driver did, with a network ${network}`, async ({
    page,
    publishSimulated,
  }) => {
    test.setTimeout(10 * MINUTE)
    const driver = driverOf(page, network)
    const { press, type, world, passes, status, miles, look } = driver
    // One and the same button turns the network off and on again, so this must be called exactly
    // twice: before setup and before the log is sent.
    const switchNetwork = () => (network === 'all day' ? undefined : world('Network off'))

    const url = await publishSimulated()
    // Must come before the app starts, because the clock is put ahead by a script that runs as a
    // page loads.
    await beginAt(page, 6)
    await startApp(page, url)
    await signIn(page)
    await expect(page.getByText('Restoring Log Data.')).toHaveCount(0, PATIENT)
    await switchNetwork()
    await setsUp(driver, page)
    await startsHisDay(driver, page)
    await passes(3)

    await world('Start the engine')
    await expect(page.getByText('Engine connected')).toBeVisible(PATIENT)
    // Read while the truck still stands, to be compared with the odometer in the driving row.
    const milesBefore = await miles()
    await world('Drive', '×10')
    await expect(status('Driving')).toBeVisible(PATIENT)
    // Past the carrier's own yard.
    await passes(6)
    await world('Next stop', '×300')
    await look('drives')
    await expect(page.getByRole('listitem').filter({ hasText: 'Ozark Grocers' })).toContainText('●', PATIENT)
    // Slower again near the stop, so that the arrival and the change to On Duty aren't far apart
    // on the clock.
    await world('×60')
    await expect(status('On Duty')).toBeVisible(PATIENT)
    const milesAfter = await miles()
    await world('×1', 'Stop the engine')
    await deliversAndFuels(driver, page)
    await look('delivered')

    await passes(3)
    await driver.goes('Off Duty')
    // Two minutes more than the half hour that the rest must exceed at the end.
    await passes(32, '×300')
    await driver.goes('On Duty')
    await passes(3)
    const signed = await correctsAndCertifies(driver, page)

    await press('More')
    await press('Inspect Logs')
    await press('Use Lock Code')
    await expect(page.getByText('BL-2207').last()).toBeVisible()
    await look('officer')
    await switchNetwork()
    await press('Send Log')
    await type('Comment or Phrase', 'Scale 7')
    await press('Send')
    // The request disappears once the log is sent. Going on sooner could read the carrier's copy
    // too early.
    await expect(page.getByText('UPLOAD REQUESTED')).toHaveCount(0, PATIENT)
    await press('Back')
    await press('Done')
    // The code that was typed in the setup at the start of the day.
    await type('Code', '2580')
    await press('Unlock')
    await press('Back')
    await press('Menu')
    await press('Log Out')
    // Logging out has to finish first, as the carrier is asked below whether the driver is still
    // signed in.
    await page.waitForURL(/\?closed$/, PATIENT)
    await look('closed')

    const { duties, ...held } = await heldByCarrier(page, url)
    // The break appears as sleeper time with its note, which shows that the correction replaced
    // the Off Duty row instead of adding one beside it.
    expect(duties.map(({ DUTYSTATUS, REASON }) => [DUTYSTATUS, REASON])).toEqual([
      [ON_DUTY, ''],
      [DRIVING, ''],
      [ON_DUTY, ''],
      [SLEEPER, 'Slept in the berth'],
      [ON_DUTY, ''],
      [OFF_DUTY, ''],
    ])
    // "Midnight" stands for the stretch that `duties` leaves out. With it, both lists have seven
    // entries, and the carrier's times must read as the driver saw them when he signed.
    expect(['Midnight', ...duties.map(({ STARTTIME }) => timeOfDay(STARTTIME))]).toEqual(signed)
    const [, drive, delivery, rest, work] = duties
    expect(work.STARTTIME - rest.STARTTIME).toBeGreaterThan(30 * MINUTE)
    // Two miles of leeway, since the truck may move between the reading on the strip and the
    // recorded change of duty.
    expect(Math.abs(Number(drive.ODOMETER) - milesBefore)).toBeLessThan(2)
    expect(Math.abs(Number(delivery.ODOMETER) - milesAfter)).toBeLessThan(2)

    // The list must have exactly these three, in order of time: truck inspection, trailer
    // inspection, fuel stop.
    expect(held.vehicleRecords).toMatchObject([
      { TYPE: 2, ASSETID: TRUCK_118 },
      { TYPE: 2, ASSETID: TRAILER_5302 },
      { TYPE: 1, ASSETID: TRUCK_118, FUELGALLONS: 120.5, FUELCOST: 480.25 },
    ])
    expect(held).toMatchObject({ document: 'BL-2207', unlockCode: '2580', isSignedIn: false })
    expect(held.signers).toContain('Ann Lee')
    expect(held.arrival).not.toBe('')
    expect(held.file.faults).toEqual([])
    const statusCodes = held.file.segments['ELD Event List:'].filter(([, , , type]) => type === '1')
    // The file counts duties from 1, for off duty, to 4, for on duty. So the last six codes are
    // the six duties above: on duty, driving, on duty, sleeper, on duty, off duty.
    expect(statusCodes.slice(-6).map(([, , , , code]) => code)).toEqual(['4', '3', '4', '2', '4', '1'])
  })
