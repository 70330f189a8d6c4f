// Times what a driver waits for, beside the least that it could take. Another line is another entry in LINES.
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { chromium } from '@playwright/test'
import { timeStarts } from './benchStart.mjs'

/**
 * RUN_FOLDER is set before `tests/app.ts` is loaded, which is why that module comes through a
 * dynamic import: a static one would be evaluated before this line.
 */
const folder = mkdtempSync(`${tmpdir()}/drivers-log-bench-`)
process.env.RUN_FOLDER = folder
const { createServer, runnerImport } = await import('vite')
const { signIn, startApp } = (await runnerImport('./tests/app.ts')).module

/**
 * Handed to the work as an argument, because Playwright sends a function to the page as source
 * text, where this constant doesn't exist.
 */
const CALLS = 20_000

/** What SQLite and a message cost without anything of ours around them. */
const BARE_WORKER = `
  import startSqlite from '@sqlite.org/sqlite-wasm'
  const sqlite = await startSqlite()
  const database = new sqlite.oo1.DB(':memory:')
  const statement = database.prepare('SELECT 1 AS one')
  onmessage = () => {
    statement.step()
    const rows = [statement.get({})]
    statement.reset()
    postMessage({ rows })
  }
  postMessage('ready')`

const LINES = [
  {
    what: 'A duty change, from the tap until the page shows it',
    ms: () =>
      inApp(async () => {
        const { setCurrentDuty } = await import('/src/recording/dutyChange.ts')
        // The observer is in place before the change begins, so the change can't slip past it. It
        // hears text that changes within an existing node; without `childList`, a heading whose
        // node is replaced would go unnoticed and the promise would stay open.
        const shown = new Promise((done) => {
          const observer = new MutationObserver(() => done(performance.now()))
          observer.observe(document.querySelector('.duty-now h2'), { subtree: true, characterData: true })
        })
        const begin = performance.now()
        // Not awaited, since the time ends when the heading changes, whether or not the call has
        // settled by then.
        void setCurrentDuty(3)
        return (await shown) - begin
      }),
    beside: { 'a frame': () => 1000 / 60 },
  },
  {
    what: 'A duty change, from the tap until the log holds it',
    ms: () =>
      inApp(async () => {
        const { medianTime } = await import('/src/hos/testing/bench.ts')
        const { setCurrentDuty } = await import('/src/recording/dutyChange.ts')
        let duty = 0
        return medianTime(() => {
          // Alternates between 3 and 0 (3 - 0 = 3, 3 - 3 = 0), so that no call sets the duty that
          // the call before it set.
          duty = 3 - duty
          return setCurrentDuty(duty)
        })
      }),
    beside: {
      'a row alone': () =>
        inApp(async () => {
          const { medianTime } = await import('/src/hos/testing/bench.ts')
          const { db } = await import('/src/config/db.ts')
          return medianTime(() => db.write('INSERT INTO elog (peopleid) VALUES (-2)'))
        }),
    },
  },
  {
    what: 'All rules for a day, with two weeks of log behind it',
    ms: () => inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfRules()),
    beside: {
      'reading that log': () =>
        inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfReading()),
    },
  },
  {
    what: 'The rules of each minute, stored',
    ms: () => inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfMinute()),
    beside: {
      'reading that log': () =>
        inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfReading()),
    },
  },
  {
    what: 'The graph of a log day',
    ms: () => inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfDrawing()),
    beside: { 'a frame': () => 1000 / 60 },
  },
  {
    what: "The longest that a loop over half a year of the engine's records holds the screen",
    ms: () => inApp(async () => (await import('/src/recording/testing/historyBench.ts')).longestHold()),
    beside: { 'the most that it may': () => 50 },
  },
  {
    what: 'A statement through exeDBSQL',
    ms: () =>
      inApp(async (calls) => {
        const { exeDBSQL } = await import('/src/config/db.ts')
        const begin = performance.now()
        // One call after the other, so the quotient is the time of a full round trip and not of
        // calls that overlap.
        for (let call = 0; call < calls; call++) await exeDBSQL('SELECT 1 AS one')
        return (performance.now() - begin) / calls
      }),
    beside: {
      'the statement in a bare worker, a message each way': () =>
        inApp(async (calls) => {
          const begin = performance.now()
          for (let call = 0; call < calls; call++) await globalThis.askBareWorker({ sql: 'SELECT 1 AS one' })
          return (performance.now() - begin) / calls
        }),
    },
  },
]

const launchOptions = { executablePath: chromiumPath() }
const browser = await chromium.launch(launchOptions)
const dev = await createServer({
  logLevel: 'error',
  server: { port: 0 },
  plugins: [
    {
      name: 'bare worker',
      // Claiming the id here lets `load` answer with the source above: no such file exists on
      // disk. Vite still resolves the import of SQLite within it.
      resolveId: (id) => (id === '/bareWorker.js' ? id : undefined),
      load: (id) => (id === '/bareWorker.js' ? BARE_WORKER : undefined),
    },
  ],
})
await dev.listen()

// Strictly in turn, so that no measurement competes with another for the processor.
for (const { what, ms, beside } of LINES) {
  print(what, await ms())
  for (const [other, otherMs] of Object.entries(beside)) print(`  ${other}`, await otherMs())
}

// The dev server and the shared browser are gone before the starts are timed, and so take no time
// from them.
await dev.close()
await browser.close()

for (const { where, login, empty, home } of await timeStarts({ folder, launchOptions, startApp, signIn })) {
  print(`From the start to the usable first screen, ${where}`, login)
  print('  an empty page', empty)
  print('  to the home page of a driver who is signed in, with his log read', home)
}
rmSync(folder, { recursive: true })

function print(what, ms) {
  // Rounds to three significant digits. `Number` turns the exponent form back into a plain figure:
  // 1234.5 becomes "1.23e+3" and prints as 1230, while 0.04567 prints as 0.0457.
  console.log(`${what}: ${Number(ms.toPrecision(3))} ms`)
}

/** Runs it in the started app, whose modules it can import. */
async function inApp(work) {
  // `browser.newPage` opens a context of its own, so no measurement finds what an earlier one
  // stored.
  const page = await browser.newPage()
  await startApp(page, dev.resolvedUrls.local[0])
  await signIn(page)
  await page.evaluate(async () => {
    const worker = new Worker('/bareWorker.js', { type: 'module' })
    // Resolves with the next message, whichever request it belongs to. Requests must therefore go
    // one at a time: two that are open together would both get the first answer.
    const answer = () =>
      new Promise((done) => worker.addEventListener('message', ({ data }) => done(data), { once: true }))
    // Waits for 'ready'. Without this, that message could be taken for the answer to the first
    // request, and loading SQLite would count in its time.
    await answer()
    globalThis.askBareWorker = (message) => {
      worker.postMessage(message)
      return answer()
    }
  })
  const ms = await page.evaluate(work, CALLS)
  await page.close()
  return ms
}

function chromiumPath() {
  // `which` ends its output with a line break, hence the trim. It fails with an exception if there
  // is no such program.
  return process.env.CHROMIUM_PATH ?? execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim()
}
