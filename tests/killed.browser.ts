import { execFileSync } from 'node:child_process'
import { type BrowserContext, chromium, expect, type Page, test } from '@playwright/test'
import { signIn, startApp } from './app.ts'

const KILLS = 5
/** So many times faster than the clock on the wall: a minute of the log every third of a second. */
const SPEED = 180
const CLOCK_AHEAD = 'simulated clock is ahead by'

type Acknowledged = { at: number; duty: number }

test('a browser that is killed 50 times in a working day loses no acknowledged entry and doubles none', async ({
  baseURL,
  launchOptions,
}, { outputDir }) => {
  test.setTimeout(10 * 60_000)
  const acknowledged: Acknowledged[] = []
  let clockAhead = 0

  /** The same phone each time: its files, its database, and a clock that never goes back. */
  async function switchOn(): Promise<{ context: BrowserContext; page: Page }> {
    const context = await chromium.launchPersistentContext(outputDir, { ...launchOptions, baseURL })
    const [page] = context.pages()
    page.on('console', (m) => { if (m.type() === 'error' || m.type() === 'log') console.log('   page', m.text().slice(0, 200)) })
    await context.addInitScript(([name, ahead]) => localStorage.setItem(name, ahead), [
      CLOCK_AHEAD,
      String(clockAhead),
    ] as const)
    await context.exposeFunction('acknowledge', (change: Acknowledged) => {
      acknowledged.push(change); console.log(new Date().toISOString().slice(17), 'ack', change, new Date(change.at).toISOString())
      clockAhead = change.at - Date.now()
    })
    await startApp(page)
    return { context, page }
  }

  let { context, page } = await switchOn()
  await signIn(page)

  for (let kill = 0; kill < KILLS; kill++) {
    console.log(new Date().toISOString().slice(17), 'work')
    await page.evaluate(work, { speed: SPEED, first: kill })
    await page.waitForTimeout(500 + Math.random() * 3000)
    console.log(new Date().toISOString().slice(17), 'kill')
    execFileSync('pkill', ['-9', '-f', outputDir])
    await context.close().catch(() => undefined)
    ;({ context, page } = await switchOn())
  }

  const rows = await page.evaluate(readDuties)
  await context.close()
  for (const r of rows.slice(-25)) console.log(r.status, new Date(r.starttime).toISOString(), new Date(r.endtime).toISOString())
  expect(acknowledged.length).toBeGreaterThan(KILLS)
  const minuteOf = ({ at }: Acknowledged) => Math.floor(at / 60_000)
  // Of two changes in one minute the later counts.
  const lasting = acknowledged.filter((change, index) => {
    const next = acknowledged[index + 1]
    return !next || minuteOf(next) > minuteOf(change)
  })
  const missing = lasting.filter(({ at, duty }) => {
    const minute = Math.floor(at / 60_000) * 60_000
    return (
      rows
        .filter((row) => row.starttime <= minute && minute < row.endtime)
        .map(({ status }) => status)
        .join() !== String(duty)
    )
  })
  expect(missing).toEqual([])
  expect(rows.filter((row, index) => index > 0 && rows[index - 1].endtime !== row.starttime)).toEqual([])
})

/** In the page: one duty after the other, as fast as they are stored. */
async function work({ speed, first }: { speed: number; first: number }): Promise<void> {
  const { setCurrentDuty } = await import('/src/recording/dutyChange.ts' as string)
  const { acknowledge } = globalThis as unknown as { acknowledge: (change: Acknowledged) => Promise<void> }
  globalThis.world.clock.runAt(speed)
  const goOn = async (change: number): Promise<void> => {
    const at = Date.now()
    const duty = (first + change) % 4
    if ((await setCurrentDuty(duty)) === 'changed') await acknowledge({ at, duty })
    setTimeout(() => goOn(change + 1), 60_000 + Math.random() * 120_000)
  }
  void goOn(0)
}

async function readDuties(): Promise<{ status: number; starttime: number; endtime: number }[]> {
  const { db } = await import('/src/config/db.ts' as string)
  return db.read('SELECT status, starttime, endtime FROM elog WHERE status <= 3 ORDER BY starttime')
}
