/*
 * Takes the camera page from the file chooser to the stored picture and compares what the app
 * keeps with what the driver did. Both tests begin with photographs, which leaves the picture on
 * show for the helpers that press, draw and count pixels. At the end waiting reads the app's
 * database and files from inside the page, so the result is judged by stored bytes and not by the
 * screen alone. The first test then uploads and expects the store to be empty, while the second
 * ends with the photo still waiting.
 */
import { expect, type Page, test } from '@playwright/test'
import config from '../playwright.config.ts'
import { openPage, signIn, startApp } from './app.ts'
import { lookAt } from './lookAt.ts'
import { beginAt } from './workingDay.ts'

/**
 * The first flag answers the browser's permission prompt, the second puts a generated camera and
 * microphone in place of real ones. The note can then be recorded on a machine that has neither.
 */
const DEVICES = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
// launchOptions replaces the configured object as a whole, so the project's options are spread in
// first. Their args, if there are any, give way to DEVICES.
test.use({
  launchOptions: { ...config.use?.launchOptions, args: DEVICES },
  hasTouch: true,
  contextOptions: { reducedMotion: 'reduce' },
})

const look = (page: Page, name: string) => lookAt(page, `camera-${name}`)

/**
 * Without exact, a name also matches longer ones that contain it. The last match is taken because
 * a click on a locator with several matches fails.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

/** What the driver sees before him is what he photographs. */
async function photographs(page: Page, open: () => Promise<void>): Promise<void> {
  const buffer = await page.screenshot()
  // The wait for the chooser starts before open runs. Started afterwards, it could miss an event
  // that has already fired.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()])
  await chooser.setFiles({ name: 'photo.png', mimeType: 'image/png', buffer })
  await expect(photo(page)).toBeVisible()
}
const photo = (page: Page) => page.getByRole('img', { name: 'Your picture' })

async function drawOn(page: Page, canvas = photo(page)): Promise<void> {
  await canvas.hover()
  // The box is measured after the hover, which scrolls the canvas into view, because the mouse
  // works in viewport coordinates. On a canvas of 400 by 300 at the origin the stroke runs from
  // 120, 120 to 280, 180.
  const { x, y, width, height } = (await canvas.boundingBox())!
  await page.mouse.move(x + width * 0.3, y + height * 0.4)
  await page.mouse.down()
  // Eight steps send moves in between, as a finger would. Without them the page gets a single jump
  // to the end.
  await page.mouse.move(x + width * 0.7, y + height * 0.6, { steps: 8 })
  await page.mouse.up()
}

const redOn = (page: Page) =>
  photo(page).evaluate((canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
    let count = 0
    // Each pixel takes four bytes: red, green, blue and opacity. The limits leave out blended
    // edges: 255, 0, 0 counts, 250, 0, 0 does not.
    for (let at = 0; at < data.length; at += 4) {
      if (data[at] > 250 && data[at + 1] < 5 && data[at + 2] < 5) count++
    }
    return count
  })

/** What waits for the carrier, by the first bytes of each file. */
const waiting = (page: Page) =>
  page.evaluate(async () => {
    const { db } = await import('/src/config/db.ts' as string)
    const { phone } = await import('/src/platform/phone.ts' as string)
    const begins = async (file: string) => {
      // An empty file name is kept as it is and never read, so a picture without a drawing answers
      // with an empty string.
      const read = file && (await phone.files.readBytes(file))
      return read ? [...read.value.slice(0, 3)].map((byte: number) => byte.toString(16)).join(' ') : ''
    }
    const rows = await db.read('SELECT * FROM picture')
    const signatures = await db.read('SELECT * FROM signature')
    return {
      photos: await Promise.all(rows.map(({ mainpic }: { mainpic: string }) => begins(mainpic))),
      drawings: await Promise.all(
        rows.map(({ annotatepic }: { annotatepic: string }) => begins(annotatepic)),
      ),
      notes: rows.filter(({ audiofile }: { audiofile: string }) => audiofile).length,
      signatures: signatures.map(({ sigtype, sigx }: { sigtype: string; sigx: number }) => [
        sigtype,
        sigx > 0,
      ]),
    }
  })

test('the driver photographs a delivery, says a note, draws and has it signed; all of it reaches the carrier', async ({
  page,
}) => {
  test.slow()
  await beginAt(page, 8)
  await startApp(page)
  await signIn(page)
  await page.locator('.truck-strip').evaluate((strip) => strip.remove())
  await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
  const stop = page.getByRole('listitem').filter({ hasText: 'Ozark Grocers' })
  await stop.getByRole('button').first().click()
  await photographs(page, () => stop.getByRole('button', { name: 'Picture' }).click())

  await press(page, 'Record a note')
  await expect(page.getByText('00:01')).toBeVisible()
  await look(page, 'recording')
  await page.getByRole('button', { name: 'Stop' }).click()
  await page.getByRole('button', { name: 'Play' }).click()
  await press(page, 'Draw')
  await drawOn(page)
  await look(page, 'drawing')
  expect(await redOn(page)).toBeGreaterThan(200)
  await press(page, 'Done')

  // The position is counted from the top left corner of the picture. This tap comes before the
  // signer's name can be filled in.
  await photo(page).click({ position: { x: 60, y: 80 } })
  await page.getByLabel('Name of the signer').fill('Ann Lee')
  await drawOn(page, page.getByRole('img', { name: 'Signature' }))
  await press(page, 'Save')
  await expect(page.getByRole('img', { name: 'The signature' })).toBeVisible()
  await look(page, 'signed')
  await page.setViewportSize({ width: 915, height: 412 })
  await look(page, 'sideways')
  await page.setViewportSize({ width: 412, height: 915 })
  await press(page, 'Use this picture')
  await expect(stop).toBeVisible()
  // A JPEG begins with ff d8 ff and a PNG with 89 50 4e. The chooser was given a PNG, so the photo
  // must have been encoded anew, while the drawing is kept in a file of its own.
  expect(await waiting(page)).toEqual({
    photos: ['ff d8 ff'],
    drawings: ['89 50 4e'],
    notes: 1,
    signatures: [['1', true]],
  })

  // The upload is called and awaited here, so the next check need not guess when the app would
  // send by itself.
  await page.evaluate(async () => {
    const { uploadPics } = await import('/src/inspection/pictures/pictureUpload.ts' as string)
    await uploadPics()
  })
  expect(await waiting(page)).toEqual({ photos: [], drawings: [], notes: 0, signatures: [] })
})

test('a photo of a vehicle is drawn on at once, and one tap stores it', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await photographs(page, () => openPage(page, 'camera', { dVIRPic: true, picTime: 5 }))
  await look(page, 'vehicle')
  await press(page, 'Use this picture')
  await expect(photo(page)).toBeHidden()
  // Nothing was drawn, hence the empty entry. toMatchObject leaves the signatures out of the
  // comparison.
  expect(await waiting(page)).toMatchObject({ photos: ['ff d8 ff'], drawings: [''], notes: 0 })
})
