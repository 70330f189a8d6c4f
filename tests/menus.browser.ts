import { expect, type Locator, type Page, test } from '@playwright/test'
import { signIn, startApp } from './app.ts'

/** Whatever answers a tap: a page, a question, a note, the wait for one of them, or the other menu. */
const ANSWERS = '.page:nth-child(2), [role=alertdialog], dialog[open], .toast, .busy'
const OTHER_MENU = { side: ', nav[aria-label=Tools]', tools: '' }

const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/pages/${name}.png` })

const resetToHome = (page: Page) =>
  page.evaluate(async () => {
    const { resetToPages } = await import('/src/core/screen/pageStack.ts' as string)
    const { modalButton, prompt } = await import('/src/core/screen/prompt.ts' as string)
    const { modalHideTry } = await import('/src/core/screen/busy.ts' as string)
    const { closeMenus } = await import('/src/home/menus/menus.ts' as string)
    for (let asked = 0; prompt.shown && asked < 5; asked++) modalButton(0)
    for (const dialog of document.querySelectorAll('dialog')) dialog.dispatchEvent(new Event('cancel'))
    for (const toast of document.querySelectorAll('.toast')) toast.remove()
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

    for (const name of names.map((name) => name.trim())) {
      const panel = await open(page, menu)
      const row = panel.locator('li').filter({ has: page.getByText(name, { exact: true }) })
      const fold = panel.locator('details').filter({ has: row }).locator('summary')
      if ((await fold.count()) > 0) await fold.click()
      await row.getByRole('button').click()
      await expect.soft(page.locator(ANSWERS + OTHER_MENU[menu]).first(), name).toBeAttached()
    }
  })
}
