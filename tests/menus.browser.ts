import { expect, type Locator, type Page, test } from '@playwright/test'
import { signIn, startApp } from './app.ts'

/** Whatever answers a tap: a page, a question, a note, the wait for one of them, or the other menu. */
const ANSWERS = '.page:nth-child(2), [role=alertdialog], dialog[open], .toast, .busy'
const OTHER_MENU = { side: ', nav[aria-label=Tools]', tools: '' }

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png` })

const resetToHome = (page: Page) =>
  page.evaluate(async () => {
    const { resetToPages } = await import('/src/core/screen/pages/pageStack.ts' as string)
    const { modalButton, prompt } = await import('/src/core/screen/prompts/prompt.ts' as string)
    const { modalHideTry } = await import('/src/core/screen/prompts/busy.ts' as string)
    const { hideCurrentDutyPopup } = await import('/src/recording/popup/dutyPopup.ts' as string)
    const { closeMenus } = await import('/src/home/menus/menus.ts' as string)
    for (let asked = 0; prompt.shown && asked < 5; asked++) modalButton(0)
    for (const dialog of document.querySelectorAll('dialog')) dialog.close()
    for (const toast of document.querySelectorAll('.toast')) toast.remove()
    hideCurrentDutyPopup()
    closeMenus()
    await resetToPages('home')
    modalHideTry()
  })

/** What the last tap has asked for may still be on its way. */
async function open(page: Page, menu: 'side' | 'tools'): Promise<Locator> {
  const button = page.getByRole('button', { name: 'Menu', exact: true })
  await expect(async () => {
    await resetToHome(page)
    await button.click({ timeout: 1000 })
  }).toPass()
  if (menu === 'tools') await page.getByRole('button', { name: 'Tools', exact: true }).click()
  const panel = page.getByRole('navigation', { name: menu === 'tools' ? 'Tools' : 'Dale' })
  await expect(panel.locator('li').first()).toBeVisible()
  return panel
}

test.use({ contextOptions: { reducedMotion: 'reduce' } })

for (const menu of ['side', 'tools'] as const) {
  test(`each entry of the ${menu} menu opens its page or says why not`, async ({ page }) => {
    test.setTimeout(300_000)
    await startApp(page)
    await signIn(page)
    await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)

    const rows = (await open(page, menu)).locator('li .row > span:first-child')
    const names = await rows.allTextContents()
    expect(names.length).toBeGreaterThan(8)
    await picture(page, `menu-${menu}`)

    // By its place: what a name says may change with what the driver has just done.
    for (const [place, name] of names.entries()) {
      const row = (await open(page, menu)).locator('li').nth(place)
      if (!(await row.isVisible())) await row.locator('xpath=ancestor::details/summary').click()
      await row.getByRole('button').click({ timeout: 15_000 })
      const answers = page.locator(ANSWERS + OTHER_MENU[menu])
      // The carrier's own pages come in a window over the app.
      const isAnswered = async () => (await answers.count()) > 0 || page.context().pages().length > 1
      await expect.soft.poll(isAnswered, name).toBe(true)
      for (const window of page.context().pages().slice(1)) await window.close()
    }
  })
}
