/*
 * Tries out in a real browser what depends on layout, focus, animation, history and touch. Several
 * tests work on a trial page that is added after signing in; others import the app's modules
 * inside the page and call them there, so they act on the state of the running app.
 */
import { expect, type Page, test } from '@playwright/test'
import { addTrialPage, openPage, signIn, startApp } from '../../../tests/app.ts'

test.slow()
test.use({ hasTouch: true })

async function openTrial(page: Page): Promise<void> {
  await startApp(page)
  await signIn(page)
  await addTrialPage(page)
  await openPage(page, 'trial')
}

test('a full field refuses more and keeps what it has; one section is open at a time', async ({ page }) => {
  await openTrial(page)
  await page.getByLabel('Code').pressSequentially('123456')
  // From here the keys go to whichever field has the focus. The output shows that the first field
  // kept four of its six characters and the second took two of three.
  await page.keyboard.press('Tab')
  await page.keyboard.type('987')
  await expect(page.locator('main output')).toHaveText('1234 98')

  await page.locator('summary', { hasText: 'Driver' }).click()
  await expect(page.locator('details p').first()).toBeVisible()
  await page.locator('summary', { hasText: 'Truck' }).click()
  await expect(page.locator('details p').first()).toBeHidden()
  await expect(page.locator('details p').last()).toBeVisible()
  // A tap on the open section closes it, so that none may be left open.
  await page.locator('summary', { hasText: 'Truck' }).click()
  await expect(page.locator('details p').last()).toBeHidden()
})

test('a wizard shows a refusal at its field, keeps what was entered, and goes back by steps', async ({
  page,
}) => {
  // On so low a screen a field can lie out of sight. Being visible doesn't require being scrolled
  // into view, hence the separate check for the viewport below.
  await page.setViewportSize({ width: 640, height: 360 })
  await openTrial(page)
  await page.getByRole('spinbutton', { name: 'Hours', exact: true }).fill('7')
  await page.getByText('Post-Trip').click()
  await page.getByText('It is inspected, too').click()
  await page.getByLabel('Notes').fill('worn')
  await page.getByRole('button', { name: 'Next' }).click()
  await expect(page.getByLabel('Code')).toHaveAccessibleDescription('Enter the code.')
  await expect(page.getByText('Enter the code.')).toBeInViewport()

  await page.getByLabel('Code').fill('A1')
  await page.getByRole('button', { name: 'Next' }).click()
  // The 7, the note and the switch were entered before the refusal, so their presence here shows
  // that it cleared nothing.
  await expect(page.getByText('["A1",7,"worn",2,true]')).toBeVisible()
  // The first step back leads from the result to the form, still filled in; the second leaves the
  // trial page.
  await page.evaluate(() => history.back())
  await expect(page.getByRole('switch', { name: 'Trailer' })).toBeChecked()
  await page.evaluate(() => history.back())
  await expect(page.getByRole('heading', { name: 'Trial' })).toBeHidden()
})

test("a prompt shows line breaks and accents, and a stranger's markup as text", async ({ page }) => {
  await startApp(page)
  await page.evaluate(`import('/src/core/screen/prompts/prompt.ts').then(({ modalShowMessage }) => {
    modalShowMessage({ title: 'Note', msg: 'Aujourd&#39;hui<br><img src=x>', buttons: ['OK'] })
  })`)
  const prompt = page.getByRole('alertdialog')
  // The entity has become an apostrophe and the line break adds no character, while the image tag
  // is there to be read as plain text.
  await expect(prompt).toContainText("Aujourd'hui<img src=x>")
  await expect(prompt.locator('img')).toHaveCount(0)
})

test('a question that nobody has tapped for takes no answer in its first second', async ({ page }) => {
  await startApp(page)
  const takesTaps = page.evaluate(async () => {
    const { raisePrompt } = await import('/src/core/screen/prompts/prompt.ts' as string)
    raisePrompt({ title: 'Still driving?', buttons: ['Yes', 'No'] })
    // The dialog is drawn only after the state has changed, so the query has to wait for a frame.
    await new Promise(requestAnimationFrame)
    const question = document.querySelector('.question')!
    const comesIn = question.getAnimations()
    // Moves the animations to a given time instead of waiting for it: at 1000 ms the question
    // still ignores taps, at 1300 ms it takes them.
    return [1000, 1300].map((ms) => {
      for (const animation of comesIn) animation.currentTime = ms
      return getComputedStyle(question).pointerEvents
    })
  })
  expect(await takesTaps).toEqual(['none', 'auto'])
})

test('whoever opens a page goes on while the app is hidden and draws no frame', async ({ page }) => {
  await startApp(page)
  await signIn(page)
  // Frame callbacks are replaced by a function that never calls back, as in a hidden app. A page
  // change that waited for a frame would hang here until the test timed out.
  const wentOn = page.evaluate(`import('/src/core/screen/pages/pageStack.ts').then(async (stack) => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    window.requestAnimationFrame = () => 0
    document.dispatchEvent(new Event('visibilitychange'))
    await stack.resetToPages('home')
    await stack.pushPage('acknowledgments')
    await stack.popPage()
    return stack.topPage()
  })`)
  expect(await wentOn).toBe('home')
})

test('the app knows by any tap that somebody is there', async ({ page }) => {
  await startApp(page)
  // Each attempt taps again, so a tap that comes too early to be noted doesn't decide the result.
  const isNoted = async () => {
    await page.getByRole('heading').first().click()
    return page.evaluate(async () => {
      const { motion } = await import('/src/records/engine/motion.ts' as string)
      return motion.lastUserTap > 0
    })
  }
  await expect.poll(isNoted).toBe(true)
})

test('a question that the app raises waits until the driver has typed on', async ({ page }) => {
  await openTrial(page)
  // Not awaited yet, so that typing starts while the timer runs. Nine characters at 200 ms take
  // about 1.8 s, and the question is raised after 0.6 s, in the middle of the word.
  const raised = page.evaluate(`import('/src/core/screen/prompts/prompt.ts').then(({ raisePrompt }) => {
    setTimeout(() => raisePrompt({ title: 'Nearby', buttons: ['Yes', 'No'] }), 600)
  })`)
  await page.getByLabel('Notes').pressSequentially('worn tire', { delay: 200 })
  await raised
  // A dialog that opened too early would have taken the focus and with it the remaining letters.
  await expect(page.getByLabel('Notes')).toHaveValue('worn tire')
  // This check retries, which leaves time for the pause in typing that the question waits for.
  await expect(page.getByRole('alertdialog')).toContainText('Nearby')
})
