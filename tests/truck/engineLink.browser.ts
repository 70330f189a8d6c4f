/*
 * Checks that the app links with a simulated engine device in three ways: by itself, after a tap
 * in a browser's chooser, and after the device has been exchanged for another make. The tests act
 * through the page as a driver would, and reach into the page's `world` object for what happens
 * outside the app, such as an engine starting or a link dropping. A link counts as made when
 * "Engine connected" shows, or when the device reports that it is heard.
 */
import { expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../app.ts'

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/link-${name}.png` })

test("a new driver's phone finds the truck's device by itself", async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await page.evaluate(() => world.truck.startEngine())
  await expect(page.getByText('Engine connected')).toBeVisible({ timeout: 30_000 })
  await picture(page, 'connected')
})

test('a browser links the device that the driver picks after a tap', async ({ page }) => {
  await startApp(page)
  // As a browser's radio: it hears nothing by itself, and tells no serial.
  await page.evaluate(() => {
    // The original functions are taken out first, because the replacements below still call them
    // with a translated id.
    const radio = world.bluetoothLe
    const { connect, subscribe, write } = radio
    const { address } = world.cab.device
    const picked = { id: 'opaque==', name: 'IOSiX ELD', signal: 0, advertised: new Uint8Array() }
    // The app only ever gets the opaque id. Here it turns back into the device's real address, and
    // any other id turns into an empty one.
    const reach = (id: string) => (id === picked.id ? address : '')
    radio.scan = async () => undefined
    // Without a fresh tap the chooser yields nothing, so a link attempted at page load can't pass
    // for one that the driver asked for.
    radio.choose = async () => (navigator.userActivation.isActive ? picked : undefined)
    radio.connect = (id, lost) => connect(reach(id), lost)
    radio.subscribe = (id, ...rest) => subscribe(reach(id), ...rest)
    radio.write = (id, ...rest) => write(reach(id), ...rest)
  })
  await signIn(page)
  const connect = page.getByRole('button', { name: 'Connect', exact: true })
  await expect(connect).toBeVisible()
  await picture(page, 'chooser')
  await page.setViewportSize({ width: 915, height: 412 })
  await page.emulateMedia({ colorScheme: 'dark' })
  await picture(page, 'chooser-sideways')

  await connect.click()
  await expect(page.getByText('Engine connected')).toBeVisible({ timeout: 30_000 })
  // Nobody taps after the drop, so the device can only be heard again if the app renews the link
  // by itself.
  await page.evaluate(() => world.cab.device.dropsLink())
  await expect.poll(() => page.evaluate(() => world.cab.device.isHeard()), { timeout: 30_000 }).toBe(true)
})

for (const make of ['OBD-II', 'J1939', 'IOSiX Wi-Fi', 'Wi-Fi Direct', 'USB'])
  test(`the truck gets a device for ${make} in place of its own`, async ({ page }) => {
    await startApp(page)
    await signIn(page)
    await page.evaluate(() => world.truck.startEngine())
    await expect(page.getByText('Engine connected')).toBeVisible({ timeout: 30_000 })
    const strip = page.getByRole('complementary', { name: 'Simulated truck' })
    const tab = strip.getByRole('button', { name: 'Simulated truck' })
    // Where the strip is folded behind its tab, the buttons are reached by a tap. Otherwise there
    // is no tab to press.
    if (await tab.isVisible()) await tab.click()
    await strip.getByRole('button', { name: make, exact: true }).click()
    await strip.getByRole('button', { name: '×10', exact: true }).click()
    // The phone's Wi-Fi is the device's from the moment the truck sets off.
    if (make === 'IOSiX Wi-Fi') await page.evaluate(() => world.truck.drive())
    // The make is compared too, since the first device, still linked, would satisfy `isHeard`
    // alone.
    const isHeard = () =>
      page.evaluate((wanted) => world.cab.device.make === wanted && world.cab.device.isHeard(), make)
    await expect.poll(isHeard, { timeout: 40_000 }).toBe(true)
    await expect(page.getByText('Engine connected')).toBeVisible({ timeout: 30_000 })
    await picture(page, make)
  })
