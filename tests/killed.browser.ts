import { randomUUID } from 'node:crypto'
import { appendFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { build, preview } from 'vite'
import type { Holdings } from '../sim/carrier/holdings.ts'
import { faultsOfEntries } from '../sim/weeks/papers/atCarrier.ts'
import type { Entry } from '../sim/weeks/papers/entries.ts'
import { signIn, startApp } from './app.ts'
import type { Choice, Stretch, Witness } from './driverAtWork.ts'
import { inTime, switchOn } from './killablePhone.ts'

const DALE = 50211
/** In one working day. `--repeat-each=34 --workers=4` makes a thousand of them. */
const KILLS = 30
/** So many times faster than the clock on the wall: a minute of the log every third of a second. */
const SPEED = 180
const CLOCK_AHEAD = 'simulated clock is ahead by'
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/** Between two kills, on a busy machine. */
const LONGEST_WORK = MINUTE / 3
/** One or two in the morning at Dale's home terminal, after midnight in UTC. */
const EARLY = 7 * 60 * MINUTE

test('a browser that is killed 30 times in a working day loses nothing that it has stored, and doubles nothing', async ({
  launchOptions,
}, { outputDir }) => {
  // Each of its waits has an end of its own.
  test.setTimeout(60 * MINUTE)
  const url = await serveBuiltApp(join(outputDir, 'app'))
  const cookies = [{ name: 'carrier', value: randomUUID(), domain: 'localhost', path: '/' }]
  /** The phone's clock. It begins early: a phone that is off at midnight has a question. */
  let clock = Math.ceil((Date.now() - EARLY) / DAY) * DAY + EARLY

  // What the app has answered lies here, and outlives it.
  const duties: Choice[] = []
  const papers = new Map<number, Entry>()
  const diary = (happened: unknown) =>
    appendFileSync(join(outputDir, 'diary.txt'), `${new Date().toISOString()} ${JSON.stringify(happened)}\n`)
  const witness: Witness = {
    hearsOfDuty(choice) {
      diary(choice)
      duties.push(choice)
    },
    hearsOfPaper(paper) {
      diary(paper)
      papers.set(paper.number, paper)
    },
  }
  const storedPapers = () => [...papers.values()].filter(({ outcome }) => outcome === 'stored')
  const countStored = () => duties.length + storedPapers().length

  /** The same phone each time, two minutes later. */
  async function takePhone() {
    const phone = await switchOn(join(outputDir, 'phone'), { ...launchOptions, baseURL: url })
    await phone.context.addCookies(cookies)
    for (const [name, hears] of Object.entries(witness)) await phone.context.exposeFunction(name, hears)
    clock += 2 * MINUTE
    await phone.page.addInitScript(([name, ahead]) => localStorage.setItem(name, ahead), [
      CLOCK_AHEAD,
      String(clock - Date.now()),
    ] as const)
    return phone
  }

  async function openApp(page: Page): Promise<void> {
    await startApp(page)
    // An app that was killed so soon may show the login page until the log is open.
    await page.getByRole('button', { name: 'Change duty status' }).click({ trial: true })
  }

  /** Mostly the app has stored something by then, and is about to store more. */
  async function workForAWhile(page: Page): Promise<void> {
    const enough = countStored() + 1 + Math.floor(Math.random() * 8)
    const [began, shown] = [Date.now(), clock]
    const work = page.evaluate(
      async ([speed, papers]) => (await import('/driverAtWork.js' as string)).work(speed, papers),
      [SPEED, [...papers.values()]] as const,
    )
    await inTime('the driver at work', work)
    while (countStored() < enough && Date.now() - began < LONGEST_WORK) await page.waitForTimeout(20)
    await page.waitForTimeout(Math.random() * 300)
    clock = shown + (Date.now() - began) * SPEED
  }

  async function startInVain(page: Page): Promise<void> {
    void page.goto('/').catch(() => undefined)
    await page.waitForTimeout(Math.random() * 2000)
  }

  const first = await takePhone()
  await startApp(first.page)
  await signIn(first.page)
  await first.kill()

  for (let kills = 2; kills <= KILLS; kills++) {
    const { page, kill } = await takePhone()
    if (kills % 5 === 0) await startInVain(page)
    else {
      await openApp(page)
      await workForAWhile(page)
    }
    await kill()
    diary(`kill ${kills}`)
  }

  const { context, page } = await takePhone()
  await openApp(page)
  const readLog = () =>
    page.evaluate(
      async (speed) => (await import('/driverAtWork.js' as string)).endWork(speed) as Promise<Stretch[]>,
      SPEED,
    )
  // The first minute after a start fills what a kill has left open.
  await expect.poll(async () => holesIn(await readLog()), { timeout: MINUTE }).toEqual([])
  const log = await readLog()
  const unsent = () =>
    page.evaluate(async () => (await import('/driverAtWork.js' as string)).unsentWork() as Promise<string[]>)
  await expect.poll(unsent, { timeout: 3 * MINUTE }).toEqual([])
  // Only the log may still be on its way.
  const faults = async () => {
    const held: Holdings = await (await context.request.get('/carrier/holds')).json()
    return faultsOfEntries([...papers.values()], held, DALE)
  }
  await expect.poll(faults, { timeout: MINUTE }).toEqual([])
  await inTime('the end', context.close())

  expect(duties.length).toBeGreaterThan(KILLS / 2)
  expect(storedPapers().length).toBeGreaterThan(KILLS / 2)
  const found = duties.map(({ at, duty }) => {
    const minute = Math.floor(at / MINUTE) * MINUTE
    const there = log.filter(({ starttime, endtime }) => starttime <= minute && minute < endtime)
    return { at, duty, there: there.map(({ status }) => status) }
  })
  expect(found.filter(({ duty, there }) => there.join() !== String(duty))).toEqual([])
})

/** Or where two duties overlap. */
const holesIn = (log: Stretch[]) =>
  log.filter(({ starttime }, index) => index > 0 && log[index - 1].endtime !== starttime)

/** With the driver beside it, who uses the app's own parts. Until the test's process ends. */
async function serveBuiltApp(outDir: string): Promise<string> {
  const input = { app: 'index.html', driverAtWork: 'tests/driverAtWork.ts' }
  const output = { entryFileNames: '[name].js' }
  const rolldownOptions = { input, preserveEntrySignatures: 'allow-extension', output } as const
  await build({ mode: 'simulated', logLevel: 'error', build: { outDir, rolldownOptions } })
  const server = await preview({ build: { outDir }, preview: { port: 0 } })
  return server.resolvedUrls!.local[0]
}
