/*
 * Pairs a simulated additive tank over Bluetooth, doses it once and changes its settings. A dose
 * without its details is tried first and has to be refused. What the page shows is checked against
 * the state of the simulated tank, so a dose counts only if the tank itself began it.
 */
import { expect, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'
import { lookAt } from '../lookAt.ts'

test.use({ viewport: { width: 412, height: 915 } })

test('a driver pairs his additive tank, and doses it', async ({ page }) => {
  const look = (name: string) => lookAt(page, `doser-${name}`)
  // The button may carry either name, and the pattern takes no longer one.
  const accept = () => page.getByRole('button', { name: /^(Close|Ok)$/ }).click()
  await startApp(page)
  await signIn(page)
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  await page.getByText('Phone and Engine Device').click()
  await page.getByRole('button', { name: 'Additive Tank' }).click()
  await accept()
  await expect(page.getByText('No additive tank is paired')).toBeVisible()
  await look('none')

  // The tank joins only now, after the page was seen without one. At ten times the speed, 110,000
  // milliseconds pass in 11 real seconds, well within the 30 allowed below.
  await page.evaluate(() => {
    const tank = world.accessories['Additive tank']
    tank.joins(world.bluetoothSerial)
    tank.state.doseMs = 110_000
    world.clock.runAt(10)
  })
  await page.getByRole('button', { name: 'Pair a tank' }).click()
  await expect(page.getByText('80 oz, 45%')).toBeVisible({ timeout: 20_000 })
  const dose = page.getByRole('button', { name: 'Dose the tank' })
  await dose.click()
  await expect(page.getByText('Choose what the fuel is measured in.')).toBeVisible()
  await look('refused')

  await page.getByText('Gallons', { exact: true }).click()
  await page.getByLabel('Fuel taken on').fill('85')
  await dose.click()
  await expect(page.getByText(/^\s*Dosing \d/)).toBeVisible({ timeout: 30_000 })
  await look('dosing')
  await expect(page.getByText('80 oz, 44%')).toBeVisible({ timeout: 30_000 })
  await expect(dose).toBeEnabled()
  // A single entry, with the 85 gallons entered, shows that the refused try never reached the
  // tank.
  expect(await page.evaluate(() => world.accessories['Additive tank'].state.begun)).toEqual(['85,1'])
  await page.getByText('Set-up').click()
  await page.getByLabel('Treat ratio').scrollIntoViewIfNeeded()
  await page.getByLabel('Treat ratio').fill('1500')
  await page.getByLabel('Additive filled in').fill('64')
  await page.getByRole('button', { name: 'Send to the tank' }).click()
  await expect(page.getByText('The tank has taken it over.')).toBeVisible()
  // The amount filled in goes back to 0 once sent, so a second sending wouldn't add the same 64
  // again.
  await expect(page.getByLabel('Additive filled in')).toHaveValue('0')
  await look('done')
})
