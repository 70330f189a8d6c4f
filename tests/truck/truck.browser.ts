/*
 * Works the simulated truck through the buttons of its strip and checks what a Bluetooth scan then
 * finds. Starting the app a second time on the same page acts as the reload: stored records,
 * running engine and lost range must all still be there.
 */
import { expect, test } from '@playwright/test'
import { startApp } from '../app.ts'

test('the strip works the engine device, which outlives a reload with its truck', async ({ page }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const picture = (name: string) =>
    page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/strip-${name}.png` })
  const found = () =>
    page.evaluate(async () => {
      const names: string[] = []
      await world.bluetoothLe.scan({ seconds: 0, services: [] }, ({ name }) => names.push(name))
      // The phone's printer is there whatever becomes of the truck.
      return names.filter((name) => name !== 'BlueTooth Printer')
    })
  const stored = () => page.evaluate(() => world.cab.device.history.held.map(({ kind }) => kind))

  await startApp(page)
  await picture('closed')
  await press('Simulated truck')
  await press('Start the engine')
  await expect(page.getByText('No phone listens, 3 stored')).toBeVisible()
  await picture('open')
  await press('Out of range')
  // The button is a switch: this press takes the device out of range, and the same press after the
  // reload brings it back.
  expect(await found()).toEqual([])

  await page.setViewportSize({ width: 1280, height: 800 })
  await startApp(page)
  // Only the first three are compared, as the running engine may have added more records by now.
  expect((await stored()).slice(0, 3)).toEqual(['power on', 'engine on', 'periodic'])
  await expect(page.getByRole('button', { name: 'Stop the engine' })).toBeVisible()
  await press('Out of range')
  expect(await found()).toEqual(['IOSiX ELD'])
  await press('PT30')
  expect(await found()).toEqual(['PT30_30F2'])
  await press('Unplugged')
  expect(await found()).toEqual([])
  await picture('desk')
})
