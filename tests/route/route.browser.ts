/*
 * Drives a simulated truck along its route and compares what the driver sees with what the carrier
 * has stored. beginDay brings the app to an on-duty driver with a running engine, and each
 * driveToNextStop then needs the truck standing and leaves it standing at the next stop. One test
 * follows the times of a yard and a customer, the other a route changed by the office that leads
 * over a border.
 */
import { expect, type Page, test } from '@playwright/test'
import type { Holdings } from '../../sim/carrier/holdings.ts'
import type { RouteItem } from '../../sim/carrier/route/routeDays.ts'
import { MINUTE } from '../../src/core/text/units.ts'
import { signIn, startApp } from '../app.ts'
import { beginAt } from '../workingDay.ts'

const DALE = 50211
const PATIENT = { timeout: 4 * MINUTE }

test.use({ viewport: { width: 1280, height: 900 } })

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/route-${name}.png` })

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const stop = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name })

/** On duty at eight, the engine running. */
async function beginDay(page: Page): Promise<void> {
  // A single patient wait may take four minutes, so the whole test needs a limit well above that.
  test.setTimeout(12 * MINUTE)
  await beginAt(page, 8)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('of driving left')).toBeVisible(PATIENT)
  await press(page, 'Change Duty Status')
  await page.getByRole('dialog').getByRole('button', { name: 'On Duty' }).click()
  await expect(page.getByRole('heading', { name: 'On Duty', exact: true })).toBeVisible()
  await press(page, 'Start the engine')
  await expect(page.getByText('Engine connected')).toBeVisible(PATIENT)
}

const speed = (page: Page) => page.evaluate(() => world.truck.state.speedKmh)

/** Whoever drives on within half a minute wasn't there for work. The truck halts at the next door by itself. */
async function driveToNextStop(page: Page, timesFaster: string): Promise<void> {
  await press(page, timesFaster)
  // This is the page's clock, which runs faster with the truck's day. Two of its minutes last
  // about twelve real seconds at ×10.
  const clock = () => page.evaluate(() => Date.now())
  const halted = await clock()
  await expect.poll(clock, PATIENT).toBeGreaterThan(halted + 2 * MINUTE)
  await press(page, 'Next stop')
  // The truck has to be seen moving first. It stands at 0 before it leaves, so the next check
  // alone would pass at once.
  await expect.poll(() => speed(page), PATIENT).toBeGreaterThan(60)
  await expect.poll(() => speed(page), PATIENT).toBe(0)
  // Back to a slower pace, so that less of the day goes by while the test looks at the page.
  await press(page, '×10')
}

/** Today's stops as the carrier knows them. */
async function atCarrier(page: Page): Promise<Record<string, RouteItem>> {
  const { routes }: Holdings = await (await page.request.get('/carrier/holds')).json()
  // The last item tells which day is today, and items of other days are dropped. The ! relies on
  // the driver having at least one.
  const today = routes[DALE].at(-1)!.routeDay
  const items = routes[DALE].filter(({ routeDay }) => routeDay === today)
  return Object.fromEntries(items.map((item) => [item.JobName, item]))
}

test('a driver works his route: the yard, the road, a customer; the office sees when', async ({ page }) => {
  await beginDay(page)
  // A list of patterns asks for exactly these four stops in this order.
  await expect(page.locator('.stops li')).toHaveText([
    /Spring River Cross-Dock/,
    /Ozark Grocers/,
    /Rolla Building Supply/,
    /Gateway Cold Storage/,
  ])
  await driveToNextStop(page, '×10')
  await expect(stop(page, 'Cross-Dock')).toContainText('●', PATIENT)
  await expect(page.getByText('Yard Move').first()).toBeVisible(PATIENT)
  await picture(page, 'yard')

  await driveToNextStop(page, '×60')
  await expect(stop(page, 'Cross-Dock')).toContainText('✓')
  await expect(stop(page, 'Ozark Grocers')).toContainText('●', PATIENT)
  await expect(page.getByText('Yard Move')).toHaveCount(0)
  await picture(page, 'customer')

  // ItemArrive is an empty string until the carrier has heard of the arrival.
  const grocer = async () => (await atCarrier(page))['Ozark Grocers Distribution'].ItemArrive
  await expect.poll(grocer, PATIENT).not.toBe('')
  const { 'Spring River Cross-Dock': yard, 'Ozark Grocers Distribution': customer } = await atCarrier(page)
  const times = [yard.ItemStart, yard.ItemArrive, yard.ItemDepart, customer.ItemStart, customer.ItemArrive]
  // toSorted gives a sorted copy, so the two are equal only if no time comes before the one ahead
  // of it.
  expect(times).toEqual(times.toSorted())
  // Leaving the yard and setting out for the customer are one moment, and the customer's departure
  // is still empty.
  expect([customer.ItemStart, customer.ItemDepart]).toEqual([yard.ItemDepart, ''])
})

test('the office sends a driver over the border: his new route comes, and Canadian rules with the crossing', async ({
  page,
}) => {
  await beginDay(page)
  await press(page, 'Over the border')
  await expect(stop(page, 'Windsor border crossing')).toBeVisible(PATIENT)
  // Two drives bring the truck to the crossing; the third leaves it behind, which turns its mark
  // from ● to ✓.
  await driveToNextStop(page, '×60')
  await driveToNextStop(page, '×60')
  await expect(stop(page, 'border crossing')).toContainText('●', PATIENT)
  await driveToNextStop(page, '×60')
  await expect(stop(page, 'border crossing')).toContainText('✓')
  await picture(page, 'canada')

  const crossings = async () => {
    const { logs }: Holdings = await (await page.request.get('/carrier/holds')).json()
    // Both bounds are left out, so 201 to 207 remain. The check below wants a single row among
    // them, with 203.
    return logs[DALE].map(({ DUTYSTATUS }) => DUTYSTATUS).filter((status) => status > 200 && status < 208)
  }
  await expect.poll(crossings, PATIENT).toEqual([203])
})
