import { expect, type Page } from '@playwright/test'
import type { Trouble } from '../sim/carrier/trouble.ts'
import { HOUR } from '../src/core/text/units.ts'
import { homeZoneOf, offsetAt } from '../src/core/time/clock.ts'

const CENTRAL = homeZoneOf(-6)

const CLOCK_AHEAD = 'simulated clock is ahead by'

/** By the home terminal's clock. */
const hourNow = () => (Date.now() / HOUR + offsetAt(Date.now(), CENTRAL)) % 24

/** Puts the app's clock ahead, to the next time that the home terminal's clock shows this hour. */
export async function beginAt(page: Page, hour: number): Promise<void> {
  const ahead = ((hour - hourNow() + 24) % 24) * HOUR
  // Later pages of the test go on with the time that has passed.
  await page.addInitScript(
    ([name, ahead]) => localStorage.getItem(name) ?? localStorage.setItem(name, ahead),
    [CLOCK_AHEAD, String(ahead)] as const,
  )
}

/** The same, but today, and a minute from now if that hour has passed: tomorrow, the carrier's copy of the log would lack a day. */
export const beginTodayAt = (page: Page, hour: number) => beginAt(page, Math.max(hour, hourNow() + 1 / 60))

/** Status, from and to in hours of the home terminal's clock. */
type Stretch = [status: number, from: number, to: number]

const MORNING: Stretch[] = [
  [3, 6, 6.5],
  [2, 6.5, 10.25],
  [0, 10.25, 11],
  [2, 11, 13.5],
  [3, 13.5, 24],
]

/** A log that has something to show: the driver has driven twice and unloads now. */
export const workSinceMorning = (page: Page) => work(page, MORNING)

export async function driveTooLong(page: Page): Promise<void> {
  await work(page, [[2, 0.5, 6], ...MORNING])
  await expect(page.getByText('11 Hour Driving Violation at')).toBeVisible()
}

async function work(page: Page, day: Stretch[]): Promise<void> {
  await page.evaluate(async (day) => {
    const { layDutyOver } = await import('/src/elog/layDutyOver.ts' as string)
    const { todayMidnight } = await import('/src/core/time/clock.ts' as string)
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    const { getViolations } = await import('/src/hos/violations.ts' as string)
    const at = (hour: number) => todayMidnight() + hour * 3_600_000
    await setCurrentDuty(3)
    for (const [status, from, to] of day) {
      const endtime = Math.min(at(to), Date.now())
      await layDutyOver({ status, starttime: at(from), endtime, city: 'Joplin', state: 'MO' })
    }
    await getViolations(todayMidnight(), { force: true })
  }, day)
  await expect(page.locator('.hours dd').first()).toHaveText(/:/)
}

/** Without a trouble, the last one is over. */
export const makeCarrierSuffer = (page: Page, trouble?: Trouble) =>
  page.request.post('/carrier/suffer', { data: trouble ?? {} })
