import { spawnSync } from 'node:child_process'
import { type BrowserContext, chromium, expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from './app.ts'

const KILLS = 50
/** So many times faster than the clock on the wall: a minute of the log every third of a second. */
const SPEED = 180
const CLOCK_AHEAD = 'simulated clock is ahead by'
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/** One or two in the morning at Dale's home terminal, after midnight in UTC. */
const EARLY = 7 * 60 * MINUTE

type Acknowledged = { at: number; duty: number }
type Duty = { status: number; starttime: number; endtime: number }

test('a browser that is killed 50 times in a working day loses no acknowledged entry and doubles none', async ({
  baseURL,
  launchOptions,
}, { outputDir }) => {
  test.setTimeout(20 * MINUTE)
  const acknowledged: Acknowledged[] = []
  /** The phone's clock when it went off. It begins early: a phone that is off at midnight has a question. */
  let shown = Math.ceil((Date.now() - EARLY) / DAY) * DAY + EARLY

  /** The same phone each time, some minutes later: its files, its database and its clock. */
  async function switchOn(): Promise<{ context: BrowserContext; page: Page }> {
    const context = await chromium.launchPersistentContext(outputDir, { ...launchOptions, baseURL })
    const [page] = context.pages()
    const ahead = shown + 2 * MINUTE - Date.now()
    await context.addInitScript(([name, ahead]) => localStorage.setItem(name, ahead), [
      CLOCK_AHEAD,
      String(ahead),
    ] as const)
    await context.exposeFunction('acknowledge', (change: Acknowledged) => void acknowledged.push(change))
    await startApp(page)
    return { context, page }
  }

  let { context, page } = await switchOn()
  await signIn(page)
  for (let kill = 0; kill < KILLS; kill++) {
    const processes = await processesOf(context)
    const began = Date.now()
    shown = await page.evaluate(work, SPEED)
    await page.waitForTimeout(Math.random() * 1500)
    spawnSync('kill', ['-9', ...processes])
    shown += (Date.now() - began) * SPEED
    await context.close().catch(() => undefined)
    ;({ context, page } = await switchOn())
    // A browser that was killed so soon may show the login page until the log is open.
    await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true, timeout: MINUTE })
  }
  const duties = await page.evaluate(readDuties)
  await context.close()

  expect(acknowledged.length).toBeGreaterThan(KILLS)
  const found = acknowledged.map(({ at, duty }) => {
    const minute = Math.floor(at / MINUTE) * MINUTE
    const there = duties.filter(({ starttime, endtime }) => starttime <= minute && minute < endtime)
    return { at, duty, there: there.map(({ status }) => status) }
  })
  expect(found.filter(({ duty, there }) => there.join() !== String(duty))).toEqual([])
  expect(
    duties.filter(({ starttime }, index) => index > 0 && duties[index - 1].endtime !== starttime),
  ).toEqual([])
})

async function processesOf(context: BrowserContext): Promise<string[]> {
  const session = await context.browser()!.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  return processInfo.map(({ id }) => String(id))
}

/** In the page: one duty after the other, each some minutes long. Tells when it began. */
async function work(speed: number): Promise<number> {
  const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
  const { duty } = await import('/src/records/log/duty.ts' as string)
  const { acknowledge } = globalThis as unknown as { acknowledge: (change: Acknowledged) => Promise<void> }
  globalThis.world.clock.runAt(speed)
  const goOn = async (): Promise<void> => {
    const change = { at: Date.now(), duty: (duty.currentDuty + 1) % 4 }
    const stored = setCurrentDuty(change.duty)
    // Where the minute ended during the call, it isn't known in which of the two the duty began.
    const isMinuteSure = Math.floor(Date.now() / 60_000) === Math.floor(change.at / 60_000)
    if ((await stored) === 'changed' && isMinuteSure) await acknowledge(change)
    setTimeout(goOn, 60_000 + Math.random() * 60_000)
  }
  void goOn()
  return Date.now()
}

async function readDuties(): Promise<Duty[]> {
  const { db } = await import('/src/config/db.ts' as string)
  return db.read('SELECT status, starttime, endtime FROM elog WHERE status <= 3 ORDER BY starttime')
}
