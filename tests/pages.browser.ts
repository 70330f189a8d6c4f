import { expect, type Page, test } from '@playwright/test'
import { PAGE_NAMES } from '../src/core/screen/pages/pageNames.ts'
import { addTrialPage, closePage, openPage, START, signIn, startApp } from './app.ts'
import { lookAt } from './lookAt.ts'
import { beginTodayAt, driveTooLong, workSinceMorning } from './workingDay.ts'

const SIZES = {
  phone: { width: 412, height: 915 },
  sideways: { width: 915, height: 412 },
  tablet: { width: 1280, height: 800 },
}

/** In the log, of Truck 118. */
const INSPECTION = { status: 6, starttime: 1_781_092_800_000, inspectionassetid: 41 }

/** What lies over the home page, by the button that opens it. */
const PANELS = { menu: 'Menu', duties: 'Change duty status' }

async function moveInYardOffline(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const { become } = await import('/src/recording/dutyChange.ts' as string)
    world.network.switchTo('none')
    await become({ move: 1 })
  })
  await expect(page.getByText('Yard Move')).toBeVisible()
  await expect(page.getByText('Offline')).toBeVisible()
}

async function hearFromCarrier(page: Page): Promise<void> {
  const notice = 'Call the office <b>before</b> you leave the yard.'
  await page.evaluate(async (notice) => {
    const { showNotice } = await import('/src/config/notices.ts' as string)
    showNotice(notice)
  }, notice)
  await expect(page.getByText(notice)).toBeVisible()
}

/** A page may ask something as it opens. Unanswered, that would lie over all pages after it. */
async function answerPrompts(page: Page): Promise<void> {
  const question = page.getByRole('alertdialog')
  await expect(async () => {
    if (await question.isVisible()) await question.getByRole('button').last().click({ timeout: 1000 })
    await expect(question).toHaveCount(0, { timeout: 1000 })
  }).toPass()
}

const showYesterday = (page: Page) =>
  page.evaluate(async () => {
    const { setCurrentLogDate } = await import('/src/elog/day/shownDay.ts' as string)
    const { dayDelta } = await import('/src/core/time/clock.ts' as string)
    await setCurrentLogDate(dayDelta(Date.now(), -1))
  })

/** Its page shows what is stored, as when the quick set-up opens it. */
const enterStep = (page: Page, name: string) =>
  page.evaluate(async (name) => {
    const { STEPS } = await import('/src/login/setUp/steps.ts' as string)
    await STEPS.find((step: { page: string }) => step.page === name)?.enter?.()
  }, name)

const coverWhileBusy = (page: Page) =>
  page.evaluate(async () => {
    const { modalShowTry } = await import('/src/core/screen/prompts/busy.ts' as string)
    modalShowTry('Starting up . . .')
  })

const ask = (page: Page) =>
  page.evaluate(async () => {
    const { modalHideTry } = await import('/src/core/screen/prompts/busy.ts' as string)
    const { logOut } = await import('/src/home/menus/sideMenu.ts' as string)
    modalHideTry()
    void logOut()
  })

for (const [size, viewport] of Object.entries(SIZES)) {
  test.describe(size, () => {
    test.use({ viewport, contextOptions: { reducedMotion: 'reduce' } })

    test('every page can be read by everybody, by day and at night', async ({ page }) => {
      const look = async (name: string) => {
        for (const colorScheme of ['dark', 'light'] as const) {
          await page.emulateMedia({ colorScheme })
          await lookAt(page, `${name}-${size}-${colorScheme}`)
        }
      }

      await beginTodayAt(page, 14.4)
      await startApp(page)
      // The simulated truck is no part of the app.
      await page.locator('.truck-strip').evaluate((strip) => strip.remove())
      await page.getByRole('button', { name: 'Sign in' }).click()
      // What is tapped while the app still loads waits for it.
      await expect(page.getByText('Enter your email address.')).toBeVisible(START)
      await look('sign-in-refused')
      await page.getByLabel('Email Address').fill('dale.hutchins@springriver.example')
      await page.getByRole('button', { name: 'Forgot your password?' }).click()
      await expect(page.getByRole('button', { name: 'Ok', exact: true })).toBeVisible(START)
      await look('alert')
      await page.getByRole('button', { name: 'Ok', exact: true }).click()

      await signIn(page)
      await addTrialPage(page)
      const names = [...PAGE_NAMES, 'trial']
      test.setTimeout(90_000 + 10_000 * names.length)
      await expect(page.getByText('Restoring Log Data.')).toHaveCount(0)
      await workSinceMorning(page)
      await look('home')
      await page.getByRole('button', { name: /Ozark Grocers/ }).click()
      await expect(page.getByText('receiving office')).toBeVisible()
      await look('home-with-stop')
      await page.getByRole('button', { name: 'Details', exact: true }).click()
      await expect(page.getByLabel('Check number')).toBeVisible()
      await look('stop')
      await closePage(page)
      for (const [name, button] of Object.entries(PANELS)) {
        await page.getByRole('button', { name: button }).click()
        await expect(page.getByRole('button', { name: 'Close' })).toBeVisible()
        await look(name)
        await page.getByRole('button', { name: 'Close' }).click()
      }

      await driveTooLong(page)
      await moveInYardOffline(page)
      await look('home-in-trouble')
      await hearFromCarrier(page)
      await look('home-with-notice')
      await coverWhileBusy(page)
      await look('busy')
      await ask(page)
      await look('prompt')
      await page.getByRole('button', { name: 'Cancel' }).click()

      page.on('filechooser', async (chooser) =>
        chooser.setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: await page.screenshot() }),
      )
      for (const name of names.filter((name) => name !== 'home')) {
        if (name === 'manifestupdate') await showYesterday(page)
        await enterStep(page, name)
        await openPage(page, name, name === 'fieldmaint' ? { mended: INSPECTION } : {})
        if (name === 'camera') await expect(page.getByRole('img', { name: 'Your picture' })).toBeVisible()
        await answerPrompts(page)
        await look(name)
        await answerPrompts(page)
        await closePage(page)
      }
    })
  })
}
