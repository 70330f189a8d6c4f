/*
 * Checks the set-up steps that concern rules and personal details. The first test picks another
 * cycle and another zone, refuses both questions, and expects the former choice to be marked
 * still. The second switches the running app to its lite setting and opens the detail steps one
 * after another.
 */
import { expect, type Page, test } from '@playwright/test'
import { closePage, ETIENNE, openPage, signIn, startApp } from '../app.ts'

const onTop = (page: Page) => page.locator('.page').last()
const picture = (page: Page, name: string) =>
  page.screenshot({ path: `${process.env.RUN_FOLDER}/setUp/${name}.png` })

/**
 * This changes the module that the page has loaded, so it must come before the set-up opens, and a
 * reload would undo it.
 */
const asLite = (page: Page) =>
  page.evaluate(async () => {
    const { build } = await import('/src/core/build.ts' as string)
    build.liteVer = 1
  })

test('a cycle or a zone that the driver doesn’t confirm isn’t shown as his', async ({ page }) => {
  await startApp(page)
  await signIn(page, ETIENNE)
  await openPage(page, 'quicksetup')
  await onTop(page)
    .getByRole('button', { name: /^Rules/ })
    .click()
  const cycle = (name: RegExp) => onTop(page).getByRole('radio', { name })
  await expect(cycle(/Cycle 1/)).toBeChecked()
  await picture(page, 'rules')
  await onTop(page)
    .getByText(/Cycle 2/)
    .click()
  await expect(page.getByText('CHANGE THE CYCLE')).toBeVisible()
  await picture(page, 'cycle-question')
  await page.getByRole('button', { name: 'No', exact: true }).click()
  await expect(cycle(/Cycle 1/)).toBeChecked()

  await onTop(page).getByText('Exemptions', { exact: true }).click()
  await onTop(page).getByText('SCRA').click()
  await picture(page, 'rules-end')
  await onTop(page).getByRole('button', { name: 'Done' }).click()
  await onTop(page).getByRole('button', { name: 'Operating Zone' }).click()
  const south = onTop(page).getByRole('radio', { name: /South/ })
  // The test does not assume a zone. If the checked value is 1, it taps North and expects South to
  // be checked still; otherwise it taps South and expects it unchecked.
  const before = await onTop(page).getByRole('radio', { checked: true }).getAttribute('value')
  await onTop(page)
    .getByText(before === '1' ? /North/ : /South/)
    .click()
  await expect(page.getByText('CHANGE OPERATING ZONE')).toBeVisible()
  await picture(page, 'zone-question')
  await page.getByRole('button', { name: 'No', exact: true }).click()
  await expect(south).toBeChecked({ checked: before === '1' })
  await picture(page, 'zone')
})

test('where no office keeps them, the driver enters his details', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await asLite(page)
  await openPage(page, 'quicksetup')
  for (const step of ['Account Details', 'Address Information', 'DOT Number/Driver License']) {
    await onTop(page).getByRole('button', { name: step }).click()
    await expect(onTop(page).getByRole('button', { name: 'Done' })).toBeVisible()
    // Seven letters make the names Account, Address and DOT Num. The full third title holds a
    // slash, which would turn into a folder in the path.
    await picture(page, step.slice(0, 7))
    await closePage(page)
  }
})
