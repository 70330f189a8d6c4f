/*
 * Edits today's log in two ways: a rest dragged onto the graph by its two handles, and a change
 * that the app refuses. Both tests start from the same working morning, and both read the stored
 * rows through the app's `readDay`, so they judge what was kept and not what is drawn. The first
 * also counts changes inside the graph, to prove that dragging alone doesn't redraw it.
 */
import { expect, type Page, test } from '@playwright/test'
import { openPage, signIn, startApp } from '../app.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

async function openDutyEdit(page: Page): Promise<void> {
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await workSinceMorning(page)
  await openPage(page, 'editduty')
  await expect(page.getByRole('heading', { name: 'Edit Log for Today' })).toBeVisible()
}

/**
 * Gives each row of today as a short text with hours since midnight: status 1 from 2:00 to 5:45
 * reads `1 2-5.75`.
 */
const duties = (page: Page) =>
  page.evaluate(async () => {
    const { readDay } = await import('/src/elog/changeDay.ts' as string)
    const { todayMidnight } = await import('/src/core/time/clock.ts' as string)
    const hour = (time: number) => (time - todayMidnight()) / 3_600_000
    const rows: { status: number; starttime: number; endtime: number }[] = await readDay(todayMidnight())
    return rows.map(({ status, starttime, endtime }) => `${status} ${hour(starttime)}-${hour(endtime)}`)
  })

test('the driver drags a forgotten rest into his morning, and the graph is drawn again only once it is stored', async ({
  page,
}) => {
  await openDutyEdit(page)
  const grid = (await page.locator('.carets').boundingBox())!
  // Leaves the mouse button down, so the test can look at the page in the middle of a drag; the
  // caller must release it.
  const drag = async (caret: string, hour: number) => {
    const handle = (await page.locator(`.caret.${caret}`).boundingBox())!
    const [x, y] = [handle.x + handle.width / 2, handle.y + handle.height / 2]
    const at = await page.locator(`.chosen`).boundingBox()
    // A handle's middle needn't lie on the edge that it moves. Adding `x - from` keeps that gap,
    // so the edge and not the pointer lands on the hour. With the grid at 30 and 480 wide, 5.5
    // hours lie at 140; a handle 4 pixels right of its edge is then dragged to 144.
    const from = caret === 'start' ? at!.x : at!.x + at!.width
    await page.mouse.move(x, y)
    await page.mouse.down()
    await page.mouse.move(x - from + grid.x + (grid.width * hour) / 24, y + 90, { steps: 12 })
  }
  // The observer has to be in place before the first drag. It watches this one `svg` and what is
  // in it, so the later count relies on the app redrawing within the same element. `window` keeps
  // the count between calls into the page.
  await page.evaluate(() => {
    const graph = document.querySelector('.log-graph .grid > svg')!
    const changes = { count: 0 }
    new MutationObserver((found) => {
      changes.count += found.length
    }).observe(graph, { subtree: true, childList: true, attributes: true, characterData: true })
    Object.assign(window, { changes })
  })
  const drawn = () => page.evaluate(() => (window as unknown as { changes: { count: number } }).changes.count)

  await drag('end', 5.5)
  await page.mouse.up()
  await drag('start', 2)
  await expect(page.getByRole('group', { name: 'Start Time' })).toContainText('2:00 AM')
  await page.mouse.up()
  // Read after both handles are released: the times have changed, but nothing is stored yet.
  expect(await drawn()).toBe(0)

  // One tap adds a quarter of an hour to the dragged 5:30, which is why the stored row ends at
  // 5.75.
  await page.getByRole('group', { name: 'End Time' }).getByRole('button', { name: 'later' }).click()
  await expect(page.getByRole('group', { name: 'End Time' })).toContainText('5:45 AM')
  await page.getByLabel('Notes').fill("Dale's nap")
  // Choosing the duty is what stores the edit; the graph may change from here on.
  await page.getByRole('button', { name: /Sleeping/ }).click()
  await expect.poll(() => duties(page)).toContain('1 2-5.75')
  await expect.poll(drawn).toBeGreaterThan(0)
})

test('a refused edit says why, and keeps what was entered', async ({ page }) => {
  await openDutyEdit(page)
  await page.getByLabel('Notes').fill('Yard work')
  await page.getByRole('button', { name: /On Duty/ }).click()
  await expect(page.getByText('Cannot edit an ELD generated drive time.')).toBeVisible()
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  await expect(page.getByLabel('Notes')).toHaveValue('Yard work')
  // The drive from 6:30 to 10:15 must still be stored as it was.
  expect(await duties(page)).toContain('2 6.5-10.25')
})
