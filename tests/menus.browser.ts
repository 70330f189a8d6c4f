import { type ElementHandle, expect, type Locator, type Page } from '@playwright/test'
import { signIn, startApp } from './app.ts'
import { test } from './builtApp.ts'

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
const LAYERS: Record<string, string> = {
  'dialog[open]': 'footer button',
  'div[role=alertdialog]': 'footer button',
  'section[role=dialog]': 'button[aria-label=Close]',
  [MENU]: 'button[aria-label=Close]',
  [PAGE]: '.page-header button[aria-label=Back], .page-action button:text-is("Cancel")',
}

/** For a tap on what may be gone or covered by then: the app can ask something at any time. */
const SOON = { timeout: 5000 }
const AGAIN = { timeout: 60_000, intervals: [20] }

const topLayer = (page: Page) =>
  page.evaluate(
    (layers) => layers.find((layer) => document.querySelector(layer)?.checkVisibility()),
    Object.keys(LAYERS),
  )

/** By taps, as the driver. To a question he says no, unless it is whether he wants to leave. */
async function goHome(page: Page): Promise<void> {
  let isLeaving = false
  for (let layer = await topLayer(page); layer; layer = await topLayer(page)) {
    const buttons = page.locator(layer).locator(LAYERS[layer])
    const wayBack = isLeaving && layer !== PAGE ? buttons.first() : buttons.last()
    const tapped = (await wayBack.elementHandle(SOON))!
    await tapped.click(SOON)
    isLeaving ||= layer === PAGE
    await page.waitForFunction(isNoLongerThere, tapped, SOON)
  }
}

function isNoLongerThere(tapped: Element): boolean {
  const { x, y, width, height } = tapped.getBoundingClientRect()
  return !tapped.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}

type MenuName = 'Menu' | 'Tools'

async function open(page: Page, menu: MenuName): Promise<Locator> {
  await goHome(page)
  await page.getByRole('button', { name: 'Menu', exact: true }).click(SOON)
  if (menu === 'Tools') await page.getByRole('button', { name: 'Tools', exact: true }).click(SOON)
  const entries = page.locator(MENU).locator('li')
  await expect(entries.first()).toBeVisible(SOON)
  return entries
}

/** Resolves with the menu that he has tapped on. */
async function tap(page: Page, menu: MenuName, place: number): Promise<ElementHandle> {
  const entry = (await open(page, menu)).nth(place)
  if (!(await entry.isVisible())) await entry.locator('xpath=ancestor::details/summary').click(SOON)
  await page.evaluate(() => delete document.documentElement.dataset.toasts)
  const tappedMenu = await page.locator(MENU).elementHandle(SOON)
  await entry.getByRole('button').click(SOON)
  return tappedMenu!
}

/** What the driver reads after his tap: nothing while it is on its way, and on a page without a title or content. */
async function answer(page: Page, tappedMenu: ElementHandle): Promise<string> {
  // The carrier's own pages come in a window over the app.
  if (page.context().pages().length > 1) return 'another window'
  if ((await tappedMenu.isVisible()) || (await page.locator('#app > .busy').isVisible())) return ''
  const layer = await topLayer(page)
  if (!layer) return (await page.locator('html').getAttribute('data-toasts')) ?? ''
  // A text may be gone by now, and is not waited for.
  const textOf = async (part: Locator) => (await part.allInnerTexts()).join(' ')
  const shown = page.locator(layer).last()
  if (layer !== PAGE) return textOf(shown)
  return (await textOf(shown.locator('h1'))) && textOf(shown.locator('.page-content'))
}

/** Whatever comes up takes no tap for a moment, as long as an animation runs. Here that passes twenty times faster. */
async function tapFast(page: Page): Promise<void> {
  const screen = await page.context().newCDPSession(page)
  await screen.send('Animation.enable')
  await screen.send('Animation.setPlaybackRate', { playbackRate: 20 })
}

test.use({ contextOptions: { reducedMotion: 'reduce' } })

for (const [edition, flags] of Object.entries(EDITIONS)) {
  test(`${edition}: each entry of the menus opens its page or says why not`, async ({
    page,
    publishSimulated,
  }) => {
    test.setTimeout(600_000)
    const picture = (name: string) =>
      page.screenshot({ path: `${process.env.RUN_FOLDER}/editions/${edition}-${name}.png` })
    const errors: string[] = []
    page.on('pageerror', ({ stack }) => errors.push(String(stack)))

    await startApp(page, await publishSimulated(flags))
    await tapFast(page)
    await signIn(page)
    await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
    for (const menu of ['Tools', 'Menu'] as const) {
      let names: string[] = []
      await expect(async () => {
        names = await (await open(page, menu)).locator('.row > span:first-child').allTextContents()
      }).toPass(AGAIN)
      expect(names.length).toBeGreaterThan(8)
      await picture(menu)
      // By its place: what a name says may change with what the driver has just done.
      for (const [place, name] of names.entries()) {
        let tappedMenu: ElementHandle
        await expect(async () => {
          tappedMenu = await tap(page, menu, place)
        }).toPass(AGAIN)
        await expect.soft
          .poll(() => answer(page, tappedMenu), { message: name, intervals: [20] })
          .toMatch(/\S/)
        expect.soft(errors.splice(0), name).toEqual([])
        for (const window of page.context().pages().slice(1)) await window.close()
      }
      await expect(() => goHome(page)).toPass(AGAIN)
      await picture('home')
    }
  })
}
