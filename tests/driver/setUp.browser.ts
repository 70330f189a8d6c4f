/*
 * Walks through the set-up pages in three ways: in a row as a new driver, one at a time from the
 * list, and in Spanish. Pages lie on top of each other in the document, so the helpers look at the
 * last one. tapThrough follows the Next buttons and gathers the headings, which lets a test
 * compare the whole order of steps at once.
 */
import { expect, type Page, test } from '@playwright/test'
import { openPage, signIn, startApp } from '../app.ts'

/**
 * A page beneath may hold a button of the same name, and a search of the whole document could then
 * find two.
 */
const onTop = (page: Page) => page.locator('.page').last()
const heading = (page: Page) => onTop(page).locator('h2').first()

/** Taps on until the set-up is done, and tells which steps he saw. */
async function tapThrough(page: Page): Promise<string[]> {
  const seen: string[] = []
  for (;;) {
    const title = await heading(page).innerText()
    seen.push(title)
    await page.screenshot({ path: `${process.env.RUN_FOLDER}/setUp/${seen.length}.png` })
    const on = onTop(page).getByRole('button', { name: /^(Next|Done)$/ })
    // The label is read before the tap, since the button may be gone afterwards. Done marks the
    // last step, and its title is already in the list by then.
    const isLast = (await on.innerText()) === 'Done'
    await on.click()
    if (isLast) return seen
    // Without this wait the next round could read the old title again and list a step twice. It
    // also means that two steps in a row must not share a heading.
    await expect(heading(page)).not.toHaveText(title)
  }
}

test('a new driver is led from the login page through the set-up, and goes on duty', async ({ page }) => {
  await startApp(page)
  await page.getByRole('button', { name: 'I need an account' }).click()
  await page.getByLabel('Email address').fill('noah.tate@springriver.example')
  await page.getByLabel('Password', { exact: true }).fill('cardinal3')
  await page.getByLabel('Password again').fill('cardinal3')
  await page.getByRole('button', { name: 'Create account' }).click()
  await page.getByRole('radio', { name: 'Central' }).click()
  await page.getByRole('button', { name: 'Use this time zone' }).click()
  await page.getByRole('button', { name: 'I agree' }).click()
  await expect(heading(page)).toHaveText('Welcome to the Quick Start Setup')

  // He looks back at his language on the way.
  const next = () => onTop(page).getByRole('button', { name: 'Next' }).click()
  await next()
  await expect(heading(page)).toHaveText('Your language')
  await next()
  await expect(heading(page)).toHaveText('Engine Connection')
  await onTop(page).getByRole('button', { name: 'Previous' }).click()
  // tapThrough reads the heading once, without retrying, so the page must have changed before it
  // starts. It begins here, which is why the welcome page is not in the expected list.
  await expect(heading(page)).toHaveText('Your language')

  expect(await tapThrough(page)).toEqual([
    'Your language',
    'Engine Connection',
    'Rules',
    'Special Movement',
    'Detect driving Off Duty',
    'Alert driving',
    'Prompt continue driving',
    'Remember Co-Driver',
    'Special Options',
    'Password',
  ])
  await page.getByRole('button', { name: 'Change duty status' }).click()
  await page.getByRole('button', { name: /^ON/ }).click()
  await expect(page.locator('.duty-now')).toContainText('On Duty')
})

test('a step that is opened alone leads back to the list, and that to the home page', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await openPage(page, 'quicksetup')
  await onTop(page).getByRole('button', { name: 'Special Options' }).click()
  await page.getByLabel('Dim the screen at night').check()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/setUp/single.png` })
  await onTop(page).getByRole('button', { name: 'Done' }).click()
  await page.screenshot({ path: `${process.env.RUN_FOLDER}/setUp/list.png` })

  await onTop(page).getByRole('button', { name: 'Special Options' }).click()
  // The step is opened afresh, so the tick comes from what Done has kept and not from the page
  // that was left.
  await expect(page.getByLabel('Dim the screen at night')).toBeChecked()
  await onTop(page).getByRole('button', { name: 'Back' }).click()

  // The button's name ends with the present answer. It is found by Off here and must read On once
  // the step is done.
  await onTop(page).getByRole('button', { name: 'Alert driving Off' }).click()
  await page.getByLabel('Ask me when driving begins').check()
  await onTop(page).getByRole('button', { name: 'Done' }).click()
  await expect(onTop(page).getByRole('button', { name: 'Alert driving On' })).toBeVisible()
  await onTop(page).getByRole('button', { name: 'Leave Setup' }).click()
  // A trial click makes the checks of a real one, such as whether something covers the button, but
  // does not press it. It passes when no set-up page is left on top.
  await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
})

test('a driver who reads Spanish finds his answers in Spanish, too', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  await openPage(page, 'qs_language')
  await page.getByRole('radio', { name: 'Español' }).click()
  // The button is already looked up by its Spanish name, so the choice must take effect on the
  // open page.
  await onTop(page).getByRole('button', { name: 'Listo' }).click()
  await openPage(page, 'elogedit')
  await onTop(page).getByRole('button', { name: 'Más', exact: true }).click()
  await page.getByRole('button', { name: 'Función Conductor' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sí' }).click()
  await expect(page.getByRole('button', { name: 'No conductor', exact: true })).toBeVisible()

  // The promise is kept without await because it settles when the question is answered. Awaited
  // here, the test would stand still before the tap that answers it.
  const answer = page.evaluate(async () => {
    const { modalShowMessage } = await import('/src/core/screen/prompts/prompt.ts' as string)
    return modalShowMessage({ title: 'STILL DRIVING', buttons: ['Yes', 'No'] })
  })
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sí' }).click()
  // Buttons are counted from 1, so Yes is 1 although the driver tapped Sí. The caller gets a
  // position and does not depend on the language.
  expect(await answer).toMatchObject({ button: 1 })
})
