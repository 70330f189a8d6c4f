/*
 * Lets a simulated truck drive, brake and stand, and follows how the log changes its status
 * without the driver's hand. The page is checked at each turn, and in the end the carrier's rows
 * are compared with the odometer and clock noted on the way. The order matters: the state of the
 * parked truck has to be taken before it rolls, and the time before it brakes.
 */
import { expect, type Page, test } from '@playwright/test'
import type { Holdings } from '../../sim/carrier/holdings.ts'
import { MINUTE } from '../../src/core/text/units.ts'
import { DRIVING, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { signIn, startApp } from '../app.ts'
import { beginAt } from '../workingDay.ts'

const DALE = 50211
const TRUCK_118 = 41
const KM_A_MILE = 1.609344
const PATIENT = { timeout: 3 * MINUTE }

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/drive-${name}.png` })

test.use({ viewport: { width: 1280, height: 800 } })

test('the engine drives the log, and the carrier hears of it', async ({ page }) => {
  // Several waits may take three minutes each, so the usual limit would end the test too early.
  test.setTimeout(10 * MINUTE)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const status = (name: string) => page.getByRole('heading', { name, exact: true })
  const popup = page.getByRole('dialog', { name: 'Change Duty Status' })
  const clock = () => page.evaluate(() => Date.now())

  await beginAt(page, 8)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('of driving left')).toBeVisible(PATIENT)
  await press('Change Duty Status')
  await popup.getByRole('button', { name: 'On Duty' }).click()
  await expect(status('On Duty')).toBeVisible()
  await press('Start the engine')
  await expect(page.getByText('Engine connected')).toBeVisible(PATIENT)
  // A copy, so the odometer reading stays that of the parked truck while the real state moves on.
  const parked = await page.evaluate(() => ({ ...world.truck.state }))
  await press('Manifest')
  // With the engine connected, the driver can't enter the odometer by hand.
  await expect(page.getByLabel('Ending Odometer')).toBeDisabled()
  await press('Done')

  // He rolls off with the pop-up open, which keeps taps from the strip.
  await press('Change Duty Status')
  await expect(popup).toBeVisible()
  await page.evaluate(() => world.truck.drive())
  // Nobody closes the pop-up; it has to give way by itself once the truck drives.
  await expect(popup).toBeHidden(PATIENT)
  await expect(status('Driving')).toBeVisible()
  await press('×10')
  await expect.poll(() => page.evaluate(() => world.truck.state.speedKmh), PATIENT).toBeGreaterThan(80)
  // It goes by itself within ten seconds.
  await press('×1')
  await press('Menu')
  const barred = page.getByText('VEHICLE IN MOTION', { exact: true })
  await expect(barred).toBeVisible()
  await picture(page, 'barred')
  await expect(barred).toBeHidden()

  // Read before the brake, so that the time until the new row includes the slowing down.
  const brakedAt = await clock()
  await press('Brake')
  await press('×60')
  await expect(status('On Duty')).toBeVisible(PATIENT)
  await picture(page, 'stopped')

  const holds = async (): Promise<Holdings> => (await page.request.get('/carrier/holds')).json()
  // Rows with a status above ON_DUTY are left out, so the last two are the drive and the stop
  // after it, even if other events lie between.
  const lastRows = async () =>
    (await holds()).logs[DALE].filter(({ DUTYSTATUS }) => DUTYSTATUS <= ON_DUTY).slice(-2)
  await expect
    .poll(lastRows, PATIENT)
    .toMatchObject([
      { DUTYSTATUS: DRIVING, EVENT_STATUS: 0, AUTHORITY: expect.stringMatching(/\|9874\.\d\|/) },
      { DUTYSTATUS: ON_DUTY },
    ])
  const [driving, stopped] = await lastRows()
  // The truck counts kilometres and the log miles: 160.9344 km are 100 miles. The row for driving
  // has to lie within two miles of where the truck was parked.
  expect(Math.abs(Number(driving.ODOMETER) - parked.odometerKm / KM_A_MILE)).toBeLessThan(2)
  // Rows begin on the full minute.
  expect(stopped.STARTTIME - brakedAt).toBeGreaterThan(5 * MINUTE)

  const kinds = async () => Object.keys((await holds()).received)
  // These three kinds have to be among those received, in whatever order; others may be there too.
  await expect
    .poll(kinds, PATIENT)
    .toEqual(expect.arrayContaining(['events', 'engineEvents', 'engineRecords']))
  expect([driving.ASSETID, stopped.ASSETID]).toEqual([TRUCK_118, TRUCK_118])
})
