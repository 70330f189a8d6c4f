import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { PAGES } from '../src/start/pageNames.ts'
import { openPage, startApp } from './app.ts'

const SIZES = {
  phone: { width: 412, height: 915 },
  tablet: { width: 1024, height: 768 },
}

for (const [size, viewport] of Object.entries(SIZES)) {
  for (const colorScheme of ['light', 'dark'] as const) {
    test.describe(`${size}, ${colorScheme}`, () => {
      test.use({ viewport, colorScheme, contextOptions: { reducedMotion: 'reduce' } })

      for (const name of Object.keys(PAGES)) {
        test(name, async ({ page }) => {
          await startApp(page)
          await openPage(page, name)
          await page.screenshot({
            path: `${process.env.RUN_FOLDER}/pages/${name}-${size}-${colorScheme}.png`,
          })
          const { violations } = await new AxeBuilder({ page }).analyze()
          expect(violations.map(({ help, nodes }) => [help, ...nodes.map(({ html }) => html)])).toEqual([])
        })
      }
    })
  }
}
