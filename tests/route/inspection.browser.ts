/*
 * Playwright test that files two vehicle inspections through the app's own pages, one without a
 * defect and one with, and checks what the log then holds. openInspection leads to the form both
 * times, and inspectionsInLog reads the result out of the running page rather than off the screen.
 * The second round builds on the first, whose form has to be saved and gone before the menu is
 * opened again.
 */
import { expect, type Page, test } from '@playwright/test'
import { expectToast, signIn, startApp } from '../app.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

async function openInspection(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Inspection', exact: true }).click()
}

/** What the log's pages read. */
const inspectionsInLog = (page: Page) =>
  page.evaluate(async () => {
    // The import runs in the browser, not in the test. The cast to string keeps TypeScript from
    // looking the path up beside this test.
    const { eLogData } = await import('/src/records/log/eLogData.ts' as string)
    // Only the first line of a remark is compared, without a colon at its end: "Brakes:\nworn"
    // becomes "Brakes".
    return (eLogData.elogInspItems as { status: number; defects: number; comment: string }[]).map(
      ({ status, defects, comment }) => [status, defects, comment.split(/:?\n/)[0]],
    )
  })

test('a truck in order takes a few taps, one with a defect a remark and a signature', async ({ page }) => {
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await workSinceMorning(page)

  await openInspection(page)
  await page.getByText('Tractor', { exact: true }).click()
  await page.getByText('Pre-Trip', { exact: true }).click()
  // The engine tells it.
  await expect(page.getByLabel('Odometer')).not.toHaveValue('')
  await page.getByText('Acceptable').click()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/inspection-filled.png` })
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expectToast(page, 'Your inspection was saved.')
  await expect(page.getByRole('button', { name: 'Save' })).toBeHidden()
  // Exactly one row may be there now. The check at the end asks only that its row is among them,
  // wherever it stands.
  expect(await inspectionsInLog(page)).toEqual([[6, 0, 'Vehicle Condition Post Inspection']])

  await openInspection(page)
  await page.getByText('Trailer/Chassis', { exact: true }).click()
  await page.getByText('Post-Trip', { exact: true }).click()
  await page.getByText('Requires Attention').click()
  await page.getByRole('switch', { name: 'Landing Gear' }).click()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/inspection-defect.png` })
  // With a defect marked and no remark, this save is refused and the form stays open to be
  // completed.
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByText('Missing or invalid Comment size')).toBeVisible()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/inspection-missing.png` })
  await page.getByLabel('Comments').fill('Crank handle is bent')
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Sign It' }).click()
  // A page takes no stroke before it has come to rest.
  await page.locator('canvas').hover()
  // The press lands where hover left the pointer, in the middle of the canvas. The eight steps
  // give the stroke moves in between.
  await page.mouse.down()
  await page.mouse.move(300, 300, { steps: 8 })
  await page.mouse.up()
  await page.getByRole('button', { name: 'Save' }).last().click()
  await expect(page.getByRole('button', { name: 'Save' })).toBeHidden()
  expect(await inspectionsInLog(page)).toContainEqual([9, 1, 'Crank handle is bent'])
})
