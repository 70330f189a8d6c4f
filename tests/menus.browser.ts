import { execFile, spawn } from 'node:child_process'
import { rm } from 'node:fs/promises'
import { createInterface } from 'node:readline'
import { promisify, stripVTControlCharacters } from 'node:util'
import { type ElementHandle, expect, type Locator, type Page, test } from '@playwright/test'
import { signIn, startApp } from './app.ts'

/** What a carrier writes into `EDITION` to build each. Those that differ by their gauges or their server alone stand together. */
const EDITIONS = {
  standard: '',
  lite: 'liteVer,vexaeld=0,drav=0',
  'white label': 'vexaeld=1,drav=0',
  'other brands': 'brisoleld,halveld,vexaeld=0,drav=0',
  partner: 'pellow,pacificTrackEnabled,vorlDemo',
  Canadian: 'canadaSpecific',
  agriculture: 'agriculture,vexaeld=0',
  'oil field': 'ogm',
  'short haul': 'shortHaulDriver',
  construction: 'construction',
  waste: 'waste',
  limousine: 'passenger,limo',
  'commercial vehicles and teams': 'cmv,teamDriver',
}

const PAGE = '.page:nth-child(n + 2):last-child'
const MENU = 'nav:has(> .page-header)'
/** What can lie over the home page, the topmost first, and the buttons that lead back from it. */
const LAYERS = {
  'dialog[open]': 'footer button',
  'div[role=alertdialog]': 'footer button',
  'section[role=dialog]': 'button[aria-label=Close]',
  [MENU]: 'button[aria-label=Close]',
  [PAGE]: '.page-header button[aria-label=Back], .page-action button:text-is("Cancel")',
}

const VITE = 'node_modules/vite/bin/vite.js'

/** Builds the edition, and serves it beside a carrier that works with it. */
async function serve(EDITION: string, outDir: string) {
  const env = { ...process.env, NODE_ENV: 'production', EDITION }
  const options = ['--bypass-lock', '--outDir', outDir]
  await promisify(execFile)(process.execPath, [VITE, 'build', '--mode', 'simulated', ...options], { env })
  const server = spawn(process.execPath, [VITE, 'preview', '--port', '0', ...options], { env })
  for await (const line of createInterface(server.stdout)) {
    const port = /localhost:(\d+)/.exec(stripVTControlCharacters(line))?.[1]
    if (port) return { url: `http://localhost:${port}/`, stop: () => server.kill() }
  }
  throw new Error('The app is not served')
}

/** By taps, as the driver. To a question he says no, unless it is whether he wants to leave. */
async function goHome(page: Page): Promise<void> {
  let isLeaving = false
  await expect(async () => {
    for (const [layer, waysBack] of Object.entries(LAYERS)) {
      const shown = page.locator(layer)
      if (!(await shown.isVisible())) continue
      const buttons = shown.locator(waysBack)
      await (isLeaving && layer !== PAGE ? buttons.first() : buttons.last()).click({ timeout: 1000 })
      isLeaving ||= layer === PAGE
      throw new Error(`There is no way back from ${layer}`)
    }
  }).toPass({ timeout: 30_000, intervals: [50] })
}

async function open(page: Page, menu: 'Menu' | 'Tools'): Promise<Locator> {
  await goHome(page)
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  if (menu === 'Tools') await page.getByRole('button', { name: 'Tools', exact: true }).click()
  const entries = page.locator(MENU).locator('li')
  await expect(entries.first()).toBeVisible()
  return entries
}

/** What the driver reads after his tap: nothing while it is on its way, and on a page without a title or content. */
async function answer(page: Page, tappedMenu: ElementHandle): Promise<string> {
  // The carrier's own pages come in a window over the app.
  if (page.context().pages().length > 1) return 'another window'
  if ((await tappedMenu.isVisible()) || (await page.locator('#app > .busy').isVisible())) return ''
  for (const layer of ['.toast', ...Object.keys(LAYERS)]) {
    const shown = page.locator(layer).last()
    if (!(await shown.isVisible())) continue
    // A text may be gone by now, and is not waited for.
    const textOf = async (part: Locator) => (await part.allInnerTexts()).join(' ')
    if (layer !== PAGE) return textOf(shown)
    return (await textOf(shown.locator('h1'))) && textOf(shown.locator('.page-content'))
  }
  return ''
}

test.use({ contextOptions: { reducedMotion: 'reduce' } })

for (const [edition, flags] of Object.entries(EDITIONS)) {
  test(`${edition}: each entry of the menus opens its page or says why not`, async ({ page }, info) => {
    test.setTimeout(600_000)
    const picture = (name: string) =>
      page.screenshot({ path: `${process.env.RUN_FOLDER}/editions/${edition}-${name}.png` })
    const errors: string[] = []
    page.on('pageerror', ({ stack }) => errors.push(String(stack)))

    const app = `${info.outputDir}/app`
    const { url, stop } = await serve(flags, app)
    try {
      await startApp(page, url)
      await signIn(page)
      await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
      for (const menu of ['Tools', 'Menu'] as const) {
        const names = await (await open(page, menu)).locator('.row > span:first-child').allTextContents()
        expect(names.length).toBeGreaterThan(8)
        await picture(menu)
        // By its place: what a name says may change with what the driver has just done.
        for (const [place, name] of names.entries()) {
          const entry = (await open(page, menu)).nth(place)
          if (!(await entry.isVisible())) await entry.locator('xpath=ancestor::details/summary').click()
          await page.evaluate(() => {
            for (const toast of document.querySelectorAll('.toast')) toast.remove()
          })
          const tappedMenu = (await page.locator(MENU).elementHandle())!
          await entry.getByRole('button').click()
          await expect.soft.poll(() => answer(page, tappedMenu), name).toMatch(/\S/)
          expect.soft(errors.splice(0), name).toEqual([])
          for (const window of page.context().pages().slice(1)) await window.close()
        }
        await goHome(page)
        await picture('home')
      }
    } finally {
      stop()
      await rm(app, { recursive: true })
    }
  })
}
