// How long after the finger the line comes, on the pad for signatures and on a photo, and the caret on the log's graph.
import type { Locator, Page } from '@playwright/test'
import type { PageName } from '../src/core/screen/pages/pageNames.ts'
import type { PageOptions } from '../src/core/screen/pages/pageStack.ts'

declare global {
  /** In ms, from each of the finger's moves until the driver sees it. */
  var waits: number[]
}

/**
 * Each figure is a median in ms. The pages are pushed one after another in the same tab, so the
 * order here is also their order on the stack.
 */
export async function timeStrokes(page: Page) {
  await open(page, 'signature')
  const signature = await timeMoves(page)
  // Listens before the camera page opens, so that its request for a file can't come unanswered.
  page.once('filechooser', async (chooser) =>
    chooser.setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await largePhoto(page) }),
  )
  await open(page, 'camera', { dVIRPic: true })
  await page.getByText('Draw on the picture').waitFor()
  const photo = await timeMoves(page)
  return { signature, photo, caret: await timeCaret(page) }
}

async function timeCaret(page: Page) {
  await page.evaluate(async () => (await import('/src/core/screen/pages/pageStack.ts')).pushPage('editduty'))
  const caret = page.locator('.caret.end')
  return timeMoves(page, caret, page.locator('.carets'))
}

async function open(page: Page, name: PageName, options: PageOptions = {}) {
  await page.evaluate(
    async ([name, options]) => (await import('/src/core/screen/pages/pageStack.ts')).pushPage(name, options),
    [name, options] as const,
  )
  await page.locator('canvas').last().waitFor()
}

async function largePhoto(page: Page) {
  const url = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 })
    canvas.getContext('2d')!.fillRect(0, 0, 2000, 3000)
    return canvas.toDataURL('image/jpeg')
  })
  // Only what follows the comma of a data URL is base64.
  return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')
}

/** The finger takes hold of `target`, and moves about `area`. */
async function timeMoves(page: Page, target = page.locator('canvas').last(), area: Locator = target) {
  // Comes before the listener, so this first move onto the target isn't counted.
  await target.hover()
  await target.evaluate((target) => {
    globalThis.waits = []
    // A frame's callback runs before the frame is painted, and the timeout set in it runs after
    // that callback, so the wait takes in the frame's work. Both times count from the page's time
    // origin.
    target.addEventListener('pointermove', ({ timeStamp }) =>
      requestAnimationFrame(() => setTimeout(() => globalThis.waits.push(performance.now() - timeStamp))),
    )
  })
  const { x, y, width, height } = (await area.boundingBox())!
  await page.mouse.down()
  // Goes from 20% to 79% of the width, while the height climbs from 30% to 52.5% and falls back
  // every ten moves.
  for (let step = 0; step < 60; step++)
    await page.mouse.move(x + width * (0.2 + step / 100), y + height * (0.3 + (step % 10) / 40))
  await page.mouse.up()
  // The median, so a few slow frames don't count: of 60 sorted waits, the one at index 30.
  return page.evaluate(
    () => globalThis.waits.toSorted((one, other) => one - other)[globalThis.waits.length >> 1],
  )
}
