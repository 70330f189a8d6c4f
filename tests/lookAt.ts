import AxeBuilder from '@axe-core/playwright'
import { expect, type Page } from '@playwright/test'

/** A picture for whoever changes the page, and what nobody could read on it. */
export async function lookAt(page: Page, name: string): Promise<void> {
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png`, animations: 'disabled' })
  // The simulated truck is no part of the app. The newer mode takes three times as long, as it opens a page each time
  // to hear of frames from other servers.
  const axe = new AxeBuilder({ page, axeSource: await missingAxe(page) }).exclude('.truck-strip')
  const { violations } = await axe
    .options({ resultTypes: ['violations'] })
    .setLegacyMode()
    .analyze()
  const found = violations.map(({ help, nodes }) => [help, ...nodes.map(({ html }) => html)])
  expect.soft(found, name).toEqual([])
}

/** To bring it into a page takes longer than to use it, and it stays there. A frame in the page has none yet. */
async function missingAxe(page: Page): Promise<string | undefined> {
  const isThere = page.frames().length === 1 && (await page.evaluate(() => 'axe' in window))
  return isThere ? ';' : undefined
}
