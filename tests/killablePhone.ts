import { rmSync } from 'node:fs'
import { setTimeout as passes } from 'node:timers/promises'
import { type BrowserContext, type BrowserType, chromium } from '@playwright/test'

const SECOND = 1000
const LONGEST = 60 * SECOND

/** No wait for a browser is endless: one that sticks must fail its test. */
export function inTime<Result>(what: string, waiting: Promise<Result>, ms = LONGEST): Promise<Result> {
  const over = passes(ms, undefined, { ref: false }).then(() => {
    throw new Error(`Still not there after ${ms / SECOND} s: ${what}`)
  })
  return Promise.race([waiting, over])
}

/** Finds the files and the database that the last browser in this folder has left. */
export async function switchOn(
  folder: string,
  options: Parameters<BrowserType['launchPersistentContext']>[1],
) {
  // The process number in it may be another program's by now, and the folder would seem to be in use.
  rmSync(`${folder}/SingletonLock`, { force: true })
  const context = await chromium.launchPersistentContext(folder, { timeout: LONGEST, ...options })
  const browser = await inTime('the number of its process', processOf(context))
  const [page] = context.pages()
  page.setDefaultTimeout(LONGEST)

  /** All of its processes are one group, and end at once. */
  async function kill(): Promise<void> {
    const closed = context.waitForEvent('close', { timeout: LONGEST })
    process.kill(-browser, 'SIGKILL')
    await closed
  }
  return { context, page, kill }
}

async function processOf(context: BrowserContext): Promise<number> {
  const session = await context.browser()!.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  return processInfo.find(({ type }) => type === 'browser')!.id
}
