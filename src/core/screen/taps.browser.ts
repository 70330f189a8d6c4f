/*
 * Runs the app in a browser with a touch screen and checks which quick taps count once the page
 * has changed under the finger. After the sign-in that precedes each test, `middleOf` measures a
 * spot, and the function from `fingerOn` touches it at chosen seconds. Between taps it waits for
 * the control that should lie there by then, so a slow page can't make a touch land too early.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { signIn, startApp } from '../../../tests/app.ts'

test.slow()
test.use({ hasTouch: true, viewport: { width: 390, height: 844 } })

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The middle of what he sees there, once it takes taps. */
async function middleOf(control: Locator) {
  await control.click({ trial: true })
  const { x, y, width, height } = (await control.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/**
 * A finger on one spot. The seconds are the phone's own word for when it was touched: a busy machine doesn't change them. `there` is what he
 * sees there by then.
 */
async function fingerOn(page: Page, spot: { x: number; y: number }) {
  const finger = await page.context().newCDPSession(page)
  let begin = 0
  return async (seconds: number, there: Locator) => {
    await there.click({ trial: true })
    // The first tap sets the origin, and later ones count from it: 0.7 is 700 ms after the first,
    // however long the page took in between.
    begin ||= Date.now() / 1000
    const timestamp = begin + seconds
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [spot], timestamp })
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
  }
}

test.beforeEach(async ({ page }) => {
  await startApp(page)
  await signIn(page)
})

test('whoever goes back to the home page and taps its menu at once gets it', async ({ page }) => {
  await page.getByRole('button', { name: /^Msg/ }).click()
  const back = button(page, 'Back')
  const taps = await fingerOn(page, await middleOf(back))
  await taps(0, back)
  // 0.7 s is within the second in which `hearTaps` drops a repeat, but it drops only taps on a
  // question or its shade.
  await taps(0.7, button(page, 'Menu'))
  await expect(button(page, 'Log Out')).toBeVisible()
})

test('whoever taps beside the menu to close it, and then the button that lies there, opens that', async ({
  page,
}) => {
  const open = button(page, 'Change Duty Status')
  const { y } = await middleOf(open)
  await button(page, 'Menu').click()
  const taps = await fingerOn(page, { x: 362, y })
  await taps(0, button(page, 'Log Out'))
  await taps(0.7, open)
  await expect(button(page, 'Take 30 Minute Break')).toBeVisible()
})

test('an impatient second tap answers no question that the first one has opened; a later one does', async ({
  page,
}) => {
  const duty = page.locator('.duty-now h2')
  const open = button(page, 'Change Duty Status')
  const takeBreak = button(page, 'Take 30 Minute Break')
  await open.click()
  await page.getByRole('button', { name: /^ON/ }).click()
  await expect(duty).toHaveText('On Duty')

  const taps = await fingerOn(page, await middleOf(open))
  await taps(0, open)
  await taps(0.9, takeBreak)
  // Gives a wrongly accepted answer time to close the question; without the wait, the next check
  // could pass too early.
  await page.waitForTimeout(300)
  await expect(takeBreak).toBeVisible()
  // A dropped tap doesn't become `last`, so this one is measured from the first, 1.8 s ago.
  // Measured from the dropped one, 0.9 s, it would be dropped as well.
  await taps(1.8, takeBreak)
  await expect(duty).toHaveText('Off Duty')
})
