import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { PAGES } from '../src/start/pageNames.ts'
import { closePage, openPage, signIn, startApp } from './app.ts'
import { beginAt, workSinceMorning } from './workingDay.ts'

const SIZES = {
  phone: { width: 412, height: 915 },
  tablet: { width: 1280, height: 800 },
}

/** The keyboard scrolls every region of itself. */
const KEPT_BY_THE_BROWSER = 'scrollable-region-focusable'

/** What lies over the home page, by the button that opens it. */
const PANELS = { menu: 'Menu', duties: 'Change duty status' }

for (const [size, viewport] of Object.entries(SIZES)) {
  for (const colorScheme of ['light', 'dark'] as const) {
    test.describe(`${size}, ${colorScheme}`, () => {
      test.use({ viewport, colorScheme, contextOptions: { reducedMotion: 'reduce' } })

      test('every page can be read by everybody', async ({ page }) => {
        test.setTimeout(30_000 + 5_000 * Object.keys(PAGES).length)
        const look = async (name: string) => {
          await page.screenshot({
            path: `${process.env.RUN_FOLDER}/pages/${name}-${size}-${colorScheme}.png`,
          })
          const axe = new AxeBuilder({ page }).disableRules(KEPT_BY_THE_BROWSER)
          const { violations } = await axe.analyze()
          const found = violations.map(({ help, nodes }) => [help, ...nodes.map(({ html }) => html)])
          expect.soft(found, name).toEqual([])
        }

        await beginAt(page, 14.4)
        await startApp(page)
        await signIn(page)
        // The simulated truck is no part of the app.
        await page.locator('.truck-strip').evaluate((strip) => strip.remove())
        await workSinceMorning(page)
        await look('home')
        for (const [name, button] of Object.entries(PANELS)) {
          await page.getByRole('button', { name: button }).click()
          await expect(page.getByRole('button', { name: 'Close' })).toBeVisible()
          await look(name)
          await page.getByRole('button', { name: 'Close' }).click()
        }
        for (const name of Object.keys(PAGES).filter((name) => name !== 'home')) {
          await openPage(page, name)
          await look(name)
          await closePage(page)
        }
      })
    })
  }
}
