import AxeBuilder from '@axe-core/playwright'
import { expect, type Page } from '@playwright/test'

/** A picture for whoever changes the page, and what nobody could read on it. */
export async function lookAt(page: Page, name: string): Promise<void> {
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png`, animations: 'disabled' })
  // The simulated truck is no part of the app. The newer mode takes three times as long, as it opens a page each time
  // to hear of frames from other servers.
  const axe = new AxeBuilder({ page }).exclude('.truck-strip').setLegacyMode()
  const { violations } = await axe.analyze()
  const found = violations.map(({ help, nodes }) => [help, ...nodes.map(({ html }) => html)])
  expect.soft(found, name).toEqual([])
}
