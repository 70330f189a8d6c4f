import { expect, test } from '@playwright/test'
import { ETIENNE, expectToast, signIn, startApp } from '../app.ts'
import { beginAt } from '../workingDay.ts'

test('a rented truck is inspected in Ontario, and the carrier has it and its defect', async ({ page }) => {
  const shows = (name: string) =>
    page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/canadian-${name}.png` })
  await beginAt(page, 9)
  await startApp(page)
  await signIn(page, ETIENNE)

  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Inspection', exact: true }).click()
  await page.getByRole('button', { name: 'Tractor' }).click()
  await page.getByText('< Add New >').click()
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByLabel('Name').fill('Rental 9')
  await shows('new-truck')
  await page.getByRole('button', { name: 'Save' }).last().click()
  await expect(page.getByRole('button', { name: 'Tractor' })).toContainText('Rental 9')

  await page.getByText('Pre-Trip', { exact: true }).click()
  await page.getByLabel('Odometer').fill('184200')
  await page.getByRole('button', { name: 'Defects' }).click()
  await page.getByRole('switch', { name: 'Exhaust leak' }).click()
  await shows('defects')
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByText('Minor Defects Found').click()
  await page.getByLabel('Comments').fill('Hisses at the muffler')
  await shows('inspection')
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expectToast(page, 'Your inspection was saved.')

  const records = async () => {
    const { assets, received } = await (await page.request.get('/carrier/holds')).json()
    const { ID } = assets.find(({ AN }: { AN: string }) => AN === 'Rental 9') ?? {}
    const found = received.vehicleRecords ?? []
    return found.map(({ TYPE, ASSETID }: Record<string, unknown>) => [TYPE, ASSETID === ID])
  }
  await expect.poll(records, { timeout: 70_000 }).toEqual([[101, true]])
})
