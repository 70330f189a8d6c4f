import { randomUUID } from 'node:crypto'
import { expect, type Locator, type Page } from '@playwright/test'
import type { PageOptions } from '../src/core/screen/pages/pageStack.ts'

/** In ms, on a machine that may be busy. */
export const START = { timeout: 90_000 }

export async function startApp(page: Page, url = '/'): Promise<void> {
  await useOwnCarrier(page)
  await page.goto(url)
  await hasStarted(page)
}

/** Whatever the app was at is cut off. */
export async function restartApp(page: Page): Promise<void> {
  await page.reload()
  await hasStarted(page)
}

async function hasStarted(page: Page): Promise<void> {
  await expect(page.locator('.page h1').last()).toBeVisible(START)
  // The overlay is there from the first moment, its text a little later.
  await expect(page.locator('.pages')).not.toHaveAttribute('inert', START)
  // It looks like the home page, with the same buttons.
  await expect(page.locator('#first-sight')).toHaveCount(0, START)
}

/** The browser's own phone, without the app. */
export async function openPhone(page: Page): Promise<void> {
  await page.goto('/src/platform/browser/testing/phoneAlone.html')
  await page.waitForFunction(() => globalThis.phone)
}

/** As a service opens it. */
export const openPage = (page: Page, name: string, options: PageOptions = {}) =>
  page.evaluate(
    async ([name, options]) => {
      const { pushPage } = await import('/src/core/screen/pages/pageStack.ts' as string)
      await pushPage(name, options)
    },
    [name, options] as const,
  )

/** The page that shows every shared control can be opened as "trial". */
export const addTrialPage = (page: Page) =>
  page.evaluate(`import('/src/core/screen/pages/pageStack.ts').then(({ registerPages }) =>
    registerPages({ trial: () => import('/src/core/screen/testing/TrialPage.vue') }))`)

export const closePage = (page: Page) =>
  page.evaluate(async () => {
    const { popPage } = await import('/src/core/screen/pages/pageStack.ts' as string)
    await popPage()
  })

/** For what the phone asks of the carrier once a minute: until it shows, the app's minutes are six seconds long. */
export async function minutesPassUntil(page: Page, shown: Locator): Promise<void> {
  await page.evaluate(() => world.clock.runAt(10))
  await expect(shown).toBeVisible(START)
  await page.evaluate(() => world.clock.runAt(1))
}

const DALE = { email: 'dale.hutchins@springriver.example', password: 'bluejay7', zone: 'Central' }
/** From Ontario. */
export const ETIENNE = {
  email: 'etienne.gauthier@springriver.example',
  password: 'erable88',
  zone: 'Eastern',
}

/** Both drive for the simulated carrier. */
export async function signIn(page: Page, { email, password, zone } = DALE): Promise<void> {
  await page.getByLabel('Email address').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.getByText(zone).click()
  await page.getByRole('button', { name: 'Use this time zone' }).click()
  await expect(page.getByRole('button', { name: 'Use this time zone' })).toBeHidden(START)
  await expect(page.locator('.busy')).toBeHidden(START)
}

/** A driver who signs in on a second phone is signed out on the first: each test has a carrier to itself. */
async function useOwnCarrier(page: Page): Promise<void> {
  const context = page.context()
  if ((await context.cookies()).some(({ name }) => name === 'carrier')) return
  await context.addCookies([{ name: 'carrier', value: randomUUID(), domain: 'localhost', path: '/' }])
  await context.addInitScript(keepToasts)
}

/** A toast is gone after two seconds, and a busy machine may look too late. */
function keepToasts(): void {
  const keep = (node: Node) => {
    const { dataset } = document.documentElement
    if (node instanceof HTMLElement && node.matches('.toast'))
      dataset.toasts = `${dataset.toasts ?? ''}${node.textContent}\n`
  }
  new MutationObserver((changes) => {
    for (const { addedNodes } of changes) addedNodes.forEach(keep)
  }).observe(document, { childList: true, subtree: true })
}

/** It may be gone again by now. */
export const expectToast = (page: Page, message: string) =>
  expect(page.locator('html')).toHaveAttribute('data-toasts', new RegExp(`^${message}$`, 'm'))
