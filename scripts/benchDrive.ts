// What a drive costs the driver: his battery, and taps that wait. The built app is linked to the simulated truck, hears a position and the
// engine each second, keeps its log on disk and talks to the simulated carrier. All processes of its browser count, the carrier's don't.
import { type BrowserContext, chromium, type LaunchOptions, type Page } from '@playwright/test'
import type { Plugin } from 'vite'
import { signIn, startApp } from '../tests/app.ts'
import { addressOf, serve } from './benchBuild.ts'

const MINUTES = Number(process.env.DRIVE_MINUTES ?? 60)
/** How many times faster than real time the page's clock runs. The network keeps its pace. */
const SPEED = 10
/** The work of the start and the sign-in isn't counted. */
const FIRST_MINUTES = 3

const inTruck: Plugin = {
  name: 'in the simulated truck, without its strip',
  enforce: 'pre',
  load: (id) => (id.endsWith('/TruckStrip.vue') ? '<template><i hidden /></template>' : undefined),
  transform: (code, id) =>
    id.endsWith('/src/start/main.ts') ? code.replace('import.meta.env.DEV', 'true') : undefined,
}

type Cost = {
  /** How much of a core the drive takes. */
  corePercent: number
  /** In ms; 0 for less than 50. */
  longestTask: number
}

export async function timeDrive(folder: string, launchOptions: LaunchOptions): Promise<Cost> {
  const server = await serve(`${folder}/driving`, undefined, [inTruck])
  const context = await chromium.launchPersistentContext(`${folder}/on the road`, {
    ...launchOptions,
    viewport: { width: 412, height: 915 },
  })
  const [page] = context.pages()
  const driving = page.locator('.duty-now h2', { hasText: 'Driving' })
  try {
    await startApp(page, addressOf(server))
    await signIn(page)
    await goOnDuty(page)
    await page.waitForFunction(() => globalThis.world?.cab.device.isHeard(), undefined, { polling: 500 })
    await page.evaluate(() => world.truck.drive())
    await driving.waitFor({ timeout: 60_000 })
    await page.evaluate((speed) => world.clock.runAt(speed), SPEED)
    await drive(page, FIRST_MINUTES)
    const before = await cpuSeconds(context)
    const longestTask = await drive(page, MINUTES)
    const seconds = (await cpuSeconds(context)) - before
    // An app that has lost its link or its driver would be cheap.
    const isLinked = await page.evaluate(() => world.cab.device.isHeard())
    if (!isLinked || !(await driving.isVisible())) throw new Error('The app recorded no drive')
    return { corePercent: (100 * seconds) / (MINUTES * 60), longestTask }
  } finally {
    await Promise.all([context.close(), server.close()])
  }
}

async function goOnDuty(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Change Duty Status' }).click()
  // The choices take no tap in their first moment.
  await page.waitForTimeout(1000)
  await page.locator('button.duty', { hasText: 'On Duty' }).first().click()
}

async function cpuSeconds(context: BrowserContext): Promise<number> {
  const control = await context.browser()!.newBrowserCDPSession()
  const { processInfo } = await control.send('SystemInfo.getProcessInfo')
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0)
}

/** Answers with the longest task. Counted in the truck's own seconds: a busy machine makes the drive no shorter. */
const drive = (page: Page, minutes: number) =>
  page.evaluate(
    (seconds) =>
      new Promise<number>((done) => {
        let longest = 0
        const observer = new PerformanceObserver((news) => {
          for (const { duration } of news.getEntries()) longest = Math.max(longest, duration)
        })
        observer.observe({ type: 'longtask' })
        let driven = 0
        const stop = world.truck.secondPassed.on(() => {
          if (++driven < seconds) return
          stop()
          observer.disconnect()
          done(longest)
        })
      }),
    minutes * 60,
  )
