/*
 * Checks what stands between a driver and a new duty status when data is missing. Both tests work
 * through a morning, cut the network, spoil one value in the app's records and then set duty 0
 * from inside the page. After that they use the screen: one tries to switch the warnings off and
 * declines, the other enters the missing document and gets through.
 */
import { expect, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'
import { beginTodayAt, workSinceMorning } from '../workingDay.ts'

test('a driver is shown what keeps him off duty, and the warnings stay on unless he says yes', async ({
  page,
}) => {
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await workSinceMorning(page)
  await page.evaluate(async () => {
    const { carrier } = await import('/src/records/carrier/carrier.ts' as string)
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    world.network.switchTo('none')
    // Spoiled before the duty is set, so that the change already meets the bad number.
    carrier.DOTNum = ''
    await setCurrentDuty(0)
  })

  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  await expect(page.getByText('Invalid DOT Number')).toBeVisible()
  await page.getByRole('switch').click()
  // Switching off asks first, and No has to leave the switch on.
  await page.getByRole('button', { name: 'No', exact: true }).click()
  await expect(page.getByRole('switch')).toBeChecked()
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(page.getByRole('button', { name: 'Change duty status' })).toBeVisible()
})

test('who has driven without a document enters it, and can go on duty again', async ({ page }) => {
  // Takes the last match in the document, as an earlier one may belong to a page or panel
  // underneath. Without exact, part of the name is enough.
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  await beginTodayAt(page, 14.4)
  await startApp(page)
  await signIn(page)
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  await workSinceMorning(page)
  await page.evaluate(async () => {
    const { routeData } = await import('/src/records/route/routeData.ts' as string)
    const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
    world.network.switchTo('none')
    Object.assign(routeData, { routeTrackingID: '' })
    await setCurrentDuty(0)
  })

  await press('Change duty status')
  await press('Ok')
  await press('Missing Manifest Documents')
  await page.getByLabel('Manifest/Shipping Document #').fill('BOL 5')
  await press('Done')
  await expect(page.getByText('All issues are resolved')).toBeVisible()
  await press('Done')
  // The same button as before, but with nothing left to resolve it has to open the dialog for the
  // duty status.
  await press('Change duty status')
  await expect(page.getByRole('dialog', { name: 'Change Duty Status' })).toBeVisible()
})
