/*
 * Takes one stop from its instructions to departure: a scanned check, a signature, clocking in and
 * out, arriving and leaving. The signed proof is read from the phone's database and file while the
 * network is off, before it could be sent. A second test gives the carrier's instructions hostile
 * markup and checks that its form shows while its scripts stay dead. The pad helpers draw with the
 * mouse and count the drawn pixels.
 */
import { expect, type Page, test } from '@playwright/test'
import config from '../../playwright.config.ts'
import { signIn, startApp } from '../app.ts'
import { cameraThatSees } from '../fakeCamera.ts'
import { beginAt } from '../workingDay.ts'

// Options set here replace the configured ones as a whole, so those are spread in first and the
// camera's added on top.
test.use({
  launchOptions: { ...config.use?.launchOptions, ...(await cameraThatSees('CHK-4471')) },
  hasTouch: true,
})

const look = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/stop-${name}.png` })

/** Two strokes of a finger. */
async function drawOn(page: Page): Promise<void> {
  // A page takes no touch while it comes in.
  await page.locator('canvas').hover()
  // The box is measured after the hover, when the canvas has stopped moving, because the mouse
  // works in coordinates of the viewport.
  const { x, y, width, height } = (await page.locator('canvas').boundingBox())!
  // Each pair holds the start and end of a stroke as shares of the width. On a pad 400 wide the
  // first goes from 80 over 120 to 200, rising to 0.3 of the height and falling back to 0.6.
  for (const [from, to] of [
    [0.2, 0.5],
    [0.4, 0.8],
  ]) {
    await page.mouse.move(x + width * from, y + height * 0.6)
    await page.mouse.down()
    await page.mouse.move(x + width * (from + 0.1), y + height * 0.3, { steps: 6 })
    await page.mouse.move(x + width * to, y + height * 0.6, { steps: 6 })
    await page.mouse.up()
  }
}

/** How much of the pad is black. */
const inkOn = (page: Page) =>
  page.locator('canvas').evaluate((canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
    // A pixel takes four bytes, the last being its opacity. Counting those above 0 gives the
    // number of pixels drawn on, whatever their colour.
    return data.filter((value, place) => place % 4 === 3 && value > 0).length
  })

/** The proof of delivery that waits for the carrier, and how its file begins. */
const proofOf = (page: Page) =>
  page.evaluate(async () => {
    const { db } = await import('/src/config/db.ts' as string)
    const { phone } = await import('/src/platform/phone.ts' as string)
    // Takes the first row; without a waiting proof this throws and the test fails.
    const [{ checknum, amountpaid, jobcontact, filepath }] = await db.read('SELECT * FROM signature')
    const file = await phone.files.readBytes(filepath)
    // Bytes 1 to 3 of a PNG file are the letters PNG. Byte 0 is no letter and is left out.
    return [checknum, amountpaid, jobcontact, String.fromCharCode(...file.value.slice(1, 4))]
  })

/** What somebody who got into the carrier's server would write. */
const HOSTILE = `Ring at <b>dock 4</b>. <img src="x" onerror="window.ran = true"><script>window.ran = true</script>
  <a href="javascript:window.ran = true">Map</a><form action="https://elsewhere.example"><input name="password"></form>`

test('the driver opens a stop, reads, scans a check, has it signed, and clocks in and out', async ({
  page,
}) => {
  // Triples the time limit for this long walk.
  test.slow()
  const press = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' }).click()
  await beginAt(page, 8)
  await startApp(page)
  await signIn(page)
  // With the strip out of the page it neither takes a tap nor shows in the pictures.
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  const stop = page.getByRole('listitem').filter({ hasText: 'Ozark Grocers' })
  await expect(stop).toBeVisible()
  await look(page, 'home')
  await stop.getByRole('button').first().click()
  await look(page, 'unfolded')

  await press('Details')
  await expect(page.getByRole('heading', { name: 'Instructions' })).toBeVisible()
  await look(page, 'details')
  await press('Scan')
  await expect(page.getByLabel('Check number')).toHaveValue('CHK-4471')
  await page.getByLabel('Amount paid').fill('120.50')
  // So that the proof still waits when it is looked at.
  await page.evaluate(() => world.network.switchTo('none'))
  await press('Sign')
  await look(page, 'pad')
  await page.getByLabel('Name of the signer').fill('Ann Lee')
  await drawOn(page)
  await look(page, 'signed')
  // Turning the phone changes the size of the pad, and a canvas loses its drawing when its size is
  // set anew. The ink has to be there in the sideways view too, before the phone is turned back
  // and the proof saved.
  await page.setViewportSize({ width: 915, height: 412 })
  await expect.poll(() => inkOn(page)).toBeGreaterThan(500)
  await page.setViewportSize({ width: 412, height: 915 })
  await press('Save')
  await expect(page.getByLabel('Contact name')).toHaveValue('Ann Lee')
  await look(page, 'details-signed')
  // The amount is stored as a number, so 120.50 comes back as 120.5, and the signer's name has
  // become the contact.
  expect(await proofOf(page)).toEqual(['CHK-4471', 120.5, 'Ann Lee', 'PNG'])
  await page.evaluate(() => world.network.switchTo('wifi'))
  await press('Back')
  await expect(page.getByRole('banner').getByText('CHK-4471')).toBeVisible()

  await press('Clock In')
  await press('Yes')
  await expect(stop).toContainText('Clocked in')
  await look(page, 'clocked-in')
  await press('Clock Out')
  await press('Yes')
  await expect(stop).not.toContainText('Clocked in')

  await press('Arrive')
  // While he stands there, what he needs is right below his hours.
  await expect(page.locator('.busy')).toBeHidden()
  // Scrolled to the top, each of the three buttons has to lie wholly on the screen, which is what
  // a ratio of 1 asks.
  await page.getByRole('main').evaluate((main) => main.scrollTo(0, 0))
  const here = page.getByRole('region', { name: 'Ozark Grocers' })
  for (const name of ['Depart', 'Details', 'Picture'])
    await expect(here.getByRole('button', { name })).toBeInViewport({ ratio: 1 })
  for (const [size, width, height] of [
    ['upright', 412, 915],
    ['sideways', 915, 412],
  ] as const) {
    await page.setViewportSize({ width, height })
    await page.emulateMedia({ colorScheme: size === 'upright' ? 'light' : 'dark' })
    await look(page, `here-${size}`)
  }
  await here.getByRole('button', { name: 'Depart' }).click()
  await expect(here).toHaveCount(0)
  await expect(stop.getByRole('button', { name: 'Depart' })).toHaveCount(0)
})

test("a carrier's instructions show their form, and nothing in them runs", async ({ page }) => {
  await startApp(page)
  // The text is put at the carrier before the driver signs in, so that it is there when his stops
  // are fetched.
  await page.request.post('/carrier/instructs', { data: { text: HOSTILE } })
  await signIn(page)
  const stop = page.getByRole('listitem').filter({ hasText: 'Ozark Grocers' })
  await stop.getByRole('button').first().click()
  // Finding a real b element shows that plain formatting is kept and not merely printed as text.
  await expect(stop.locator('b', { hasText: 'dock 4' })).toBeVisible()
  await stop.getByText('Map').click()
  await expect(stop.locator('input')).toHaveCount(0)
  // The image, the script and the link would each set this one name, so a single look covers all
  // three. It comes after the click on the link.
  expect(await page.evaluate(() => 'ran' in window)).toBe(false)
  // The stop is still shown, so the click has not led away from the app.
  await expect(stop).toBeVisible()
})
