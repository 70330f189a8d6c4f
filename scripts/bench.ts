// Times what a driver waits for, beside the least that it could take. `npm run bench -- drive history` runs only
// the cases of these names.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { chromium, type Page } from '@playwright/test'
import { createServer, type Plugin, type ViteDevServer } from 'vite'
import type { Location } from '../src/records/carrier/referenceLists.ts'
import { signIn, startApp } from '../tests/app.ts'
import { addressOf } from './benchBuild.ts'
import { timeDrive } from './benchDrive.ts'
import { timeStarts } from './benchStart.ts'
import { timeStrokes } from './benchStrokes.ts'
import { browserPath } from './browser.mjs'

/**
 * For the type checker alone: `withApp` puts the function on the page's global object, and work
 * that runs in the page calls it there.
 */
declare global {
  var askBareWorker: (message: object) => Promise<unknown>
}

/**
 * Holds a browser profile for each call of `withApp` and is handed to the start and drive cases
 * too. The `finally` below removes it with all that is in it.
 */
const folder = mkdtempSync(`${tmpdir()}/drivers-log-bench-`)
process.env.RUN_FOLDER = folder

/**
 * Reaches the work as its argument `calls`: a function that Playwright sends to the page can't see
 * the constants of this module.
 */
const CALLS = 20_000
/** In ms: the dev server has hundreds of files to translate, on a machine that may be busy. */
const FIRST_LOAD = 180_000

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

/**
 * A label that serves as a key in `beside`, and is printed there under the line for two weeks.
 */
const HALF_A_YEAR = 'the same with half a year of work on the phone, in place of two weeks'

/**
 * Runs in the page, like the function below, and so may use nothing from this module: what it
 * needs it imports by the dev server's paths.
 */
const timeOfMinute = async () => (await import('/src/hos/testing/bench.ts')).timeOfMinute()

async function timeOfDutyChange() {
  const { medianTime } = await import('/src/hos/testing/bench.ts')
  const { setCurrentDuty } = await import('/src/recording/dutyChange.ts')
  let duty: 0 | 3 = 0
  return medianTime(() => {
    // 0, 3, 0, 3 and so on, so that no call repeats the duty that the call before it set.
    duty = duty === 0 ? 3 : 0
    return setCurrentDuty(duty)
  })
}

/**
 * Several lines may share a `name`. They then form one case and are printed together, in the order
 * of LINES.
 */
type Line = {
  name: string
  what: string
  ms: () => Promise<number>
  /** What it is to be held against. */
  beside: Record<string, () => number | Promise<number>>
}

const LINES: Line[] = [
  {
    name: 'duty',
    what: 'A duty change, from the tap until the page shows it',
    ms: () =>
      inApp(async () => {
        const { setCurrentDuty } = await import('/src/recording/dutyChange.ts')
        const shown = new Promise<number>((done) => {
          // Takes the time within the callback, which runs as a microtask right after the change
          // to the document. What the browser needs to paint it isn't included.
          const observer = new MutationObserver(() => done(performance.now()))
          // Watches the text of existing nodes below the heading. Without `childList`, replacing a
          // node would go unheard and the measurement would never end.
          observer.observe(document.querySelector('.duty-now h2')!, { subtree: true, characterData: true })
        })
        const begin = performance.now()
        // Left running on purpose: what counts is when the heading changes, not when the call
        // settles.
        void setCurrentDuty(3)
        return (await shown) - begin
      }),
    beside: { 'a frame': () => 1000 / 60 },
  },
  {
    name: 'duty',
    what: 'A duty change, from the tap until the log holds it',
    // The second argument is the number of days of work that are stored before the clock starts;
    // 14 here, 183 for the half year below.
    ms: () => inApp(timeOfDutyChange, 14),
    beside: {
      [HALF_A_YEAR]: () => inApp(timeOfDutyChange, 183),
      'a row alone': () =>
        inApp(async () => {
          const { medianTime } = await import('/src/hos/testing/bench.ts')
          const { db } = await import('/src/config/db.ts')
          // The least that a lasting change can cost: one insert through the app's own database,
          // with no rules or page around it.
          return medianTime(() => db.write('INSERT INTO elog (peopleid) VALUES (-2)'))
        }),
    },
  },
  {
    name: 'rules',
    what: 'All rules for a day, with two weeks of log behind it',
    ms: () => inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfRules()),
    beside: {
      'reading that log': () =>
        inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfReading()),
    },
  },
  {
    name: 'rules',
    what: 'The rules of each minute, stored',
    ms: () => inApp(timeOfMinute, 14),
    beside: {
      [HALF_A_YEAR]: () => inApp(timeOfMinute, 183),
      'reading that log': () =>
        inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfReading()),
    },
  },
  {
    name: 'graph',
    what: 'The graph of a log day',
    ms: () => inApp(async () => (await import('/src/hos/testing/bench.ts')).timeOfDrawing()),
    beside: { 'a frame': () => 1000 / 60 },
  },
  {
    name: 'day',
    what: 'A step to another day of the log page, from the tap until the driver sees it',
    ms: () =>
      inApp(async () => {
        const { medianTime } = await import('/src/hos/testing/bench.ts')
        const { goToTodayLog } = await import('/src/editor/page/days/steps.ts')
        const { goToElogEditPage } = await import('/src/editor/logPage.ts')
        const { eLogData } = await import('/src/records/log/eLogData.ts')
        // The log page must be open before the steps, since they tap its arrow, and `today` is
        // read after that.
        await goToElogEditPage()
        // A frame's callback runs before the browser paints, and a timer set within it comes after
        // that. The time thus takes in the layout and painting of the new day.
        const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
        const today = eLogData.currentLogDate
        const step = async () => {
          document.querySelector<HTMLElement>('.day-row .arrow')!.click()
          // The tap returns before the day is loaded, so this looks again after each timer until
          // `loadedDay` differs from the day that was shown at first. It needs a start from today:
          // from any other day the condition is false at once and nothing is waited for.
          while (eLogData.loadedDay === today) await new Promise((done) => setTimeout(done))
          await frame()
        }
        // Restores what `step` relies on. It is handed over separately from the step, so that the
        // way back isn't part of the function being timed.
        const goBack = async () => {
          await goToTodayLog({ force: true })
          await frame()
        }
        return medianTime(step, goBack)
      }),
    beside: { 'the most that it may take': () => 100 },
  },
  {
    name: 'inspection',
    what: "A step to another day of the officer's view, from the tap until he sees it",
    ms: () => inApp(async () => (await import('/src/roadside/view/testing/stepBench.ts')).timeOfStep()),
    beside: { 'the most that it may take': () => 100 },
  },
  {
    name: 'locations',
    what: 'A keystroke in a list of 5,000 locations, until the driver sees what it finds',
    ms: () =>
      inApp(async () => {
        const { medianTime } = await import('/src/hos/testing/bench.ts')
        const { getCompanyID } = await import('/src/config/signIn.ts')
        const { pushPage } = await import('/src/core/screen/pages/pageStack.ts')
        const { setActivejobs } = await import('/src/records/carrier/referenceLists.ts')
        await pushPage('unscheduledstop')
        // The page asks the carrier for its locations first: they would replace these.
        await new Promise((done) => setTimeout(done, 2000))
        // `id % 4` picks the town, so ids 1 to 5000 give each of the four 1,250 customers. Id 1 is
        // in Tulsa, id 4 in Joplin.
        const towns = ['Joplin', 'Tulsa', 'Rolla', 'Windsor']
        const location = (id: number) => ({
          JobID: id,
          JobName: `Customer ${id}`,
          JobCity: towns[id % 4],
          JobState: 'MO',
          CompanyID: getCompanyID(),
        })
        // What else the carrier tells of them, this list doesn't show.
        setActivejobs(Array.from({ length: 5000 }, (_, index) => location(index + 1)) as Location[])
        const field = document.querySelector<HTMLInputElement>('input[type="search"]')!
        const shown = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
        let typed = 0
        return medianTime(async () => {
          // Types the word one letter further each time: "t", "tu", "tul", "tuls", "tulsa", then
          // "t" again. The value therefore differs at every stroke, and the number of matches
          // varies.
          field.value = 'tulsa'.slice(0, 1 + (typed++ % 5))
          // Setting `value` from a script fires no event, so the page would not notice the stroke
          // without this.
          field.dispatchEvent(new Event('input'))
          await shown()
        })
      }),
    beside: { 'two frames': () => 2000 / 60 },
  },
  {
    name: 'eldfile',
    what: 'The ELD file of 8 days, with 20,000 engine records: read and made',
    ms: () => inApp(async () => (await import('/src/eldfile/testing/fileBench.ts')).timeOfFile()),
    beside: {
      'reading those rows': () =>
        inApp(async () => (await import('/src/eldfile/testing/fileBench.ts')).timeOfRows()),
      'the most that it may take': () => 200,
    },
  },
  {
    name: 'framed',
    what: 'A packet of a J1939 device, of which one comes a second, until the database holds its sample',
    ms: () => inApp(async () => (await import('/src/link_serial/testing/framedBench.ts')).timeOfPacket()),
    beside: { 'the most that it may take': () => 50 },
  },
  {
    name: 'framed',
    what: 'The longest that its new firmware of 400 KB holds the screen',
    ms: () => inApp(async () => (await import('/src/link_serial/testing/framedBench.ts')).longestHold()),
    beside: { 'the most that it may': () => 50 },
  },
  {
    name: 'firmware',
    what: 'The longest that new firmware of 400 KB holds the screen on its way to an IOSiX device (0 for less than 50 ms)',
    ms: () =>
      inApp(async () => {
        const { longestTask } = await import('/src/core/testing/longestTask.ts')
        const { updateOverBle } = await import('/src/link_wifi_ble/firmware/overBle.ts')
        const { phone } = await import('/src/platform/phone.ts')
        const { firmware } = await import('/src/records/engine/firmware.ts')
        const { programOf } = await import('/sim/truck/devices/iosix/program.ts')
        // `world` is the simulated truck's global in the page, through which this case reaches the
        // device at the other end of the link.
        const { device } = globalThis.world.cab
        // The update can start once the device is linked and the app has learned its present
        // firmware version. Until both hold, this looks again every half second.
        while (!device.isHeard() || !firmware.ioSixFwVersion)
          await new Promise((done) => setTimeout(done, 500))
        // Puts the program where a download would have left it. The version has to agree in the
        // file's name, in `programOf` and in `UPDATE_FW2`, as well as in the check after the
        // flash.
        await phone.files.write('cache/ELDv2-325.bin', programOf('325', { bytes: 400_000 }))
        firmware.UPDATE_FW2 = '325'
        const held = await longestTask(updateOverBle)
        // An update that gives up early would hold the screen for hardly any time and look like a
        // good result. The device's own version proves that the flash went through.
        if (device.setUp.firmware !== '325') throw new Error(`The flash failed: ${firmware.whyUpdateFailed}`)
        return held
      }),
    beside: { 'the most that it may': () => 50 },
  },
  {
    name: 'statement',
    what: 'A statement',
    ms: () =>
      inApp(async (calls) => {
        const { db } = await import('/src/config/db.ts')
        const begin = performance.now()
        // Each statement waits for the one before it, so the quotient is the time of a whole round
        // trip. The bare worker below is asked in the same way, which makes the two comparable.
        for (let call = 0; call < calls; call++) await db.read('SELECT 1 AS one')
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

/**
 * The names that the command line accepts, in the order in which they run. Lines with the same
 * name fall together into one key here, and `printLines` finds them all again: `duty` is one case
 * with two lines.
 */
const CASES: Record<string, () => Promise<void>> = {
  ...Object.fromEntries(LINES.map(({ name }) => [name, () => printLines(name)])),
  history: printHistory,
  backup: printBackup,
  replay: printReplay,
  strokes: printStrokes,
  start: printStarts,
  drive: printDrive,
}

const launchOptions = { executablePath: browserPath() }
/** The dev server, from the first case that needs it. */
let dev: ViteDevServer | undefined

try {
  const chosen = process.argv.slice(2)
  // The names are checked before anything runs, so a typing error costs no minutes of measuring.
  // `hasOwn` keeps inherited names such as "toString" from passing as cases.
  const unknown = chosen.find((name) => !Object.hasOwn(CASES, name))
  if (unknown) throw new Error(`No case "${unknown}". There are: ${Object.keys(CASES).join(', ')}`)
  // Goes through CASES and not through the arguments: the order on the command line doesn't
  // matter, and a name given twice runs once. No names at all means every case.
  for (const [name, run] of Object.entries(CASES))
    if (chosen.length === 0 || chosen.includes(name)) await run()
} finally {
  // Stays undefined if no case that ran went through `withApp`. The cleanup also happens when a
  // case fails, and the error still ends the run.
  await dev?.close()
  rmSync(folder, { recursive: true })
}

async function printLines(wanted: string) {
  for (const { what, ms, beside } of LINES.filter(({ name }) => name === wanted)) {
    print(what, await ms())
    for (const [other, otherMs] of Object.entries(beside)) print(`  ${other}`, await otherMs())
  }
}

async function printHistory() {
  // Each loop comes back with its longest hold and its whole duration. The headline is the worst
  // of the holds, and the single loops follow, so that one can see which of them it was.
  const holds = await inApp(async () => (await import('/src/start/testing/historyBench.ts')).holds())
  const longest = Math.max(...holds.map(({ heldMs }) => heldMs))
  print("The longest that a loop over half a year of the engine's records holds the screen", longest)
  print('  the most that it may', 50)
  for (const { name, heldMs, ms } of holds) print(`  ${name} (${Math.round(ms)} ms in all)`, heldMs)
}

async function printBackup() {
  const times = await inApp(async () =>
    (await import('/src/backup/engine/testing/monthBench.ts')).timeOfMonth(),
  )
  // The parts of the backup are keyed by what they do, and the worst of them gives the headline
  // figure that is held against the 50 ms.
  const longest = Math.max(...Object.values(times).map(({ heldMs }) => heldMs))
  print("The longest that the backup of a month of the engine's records holds the screen", longest)
  print('  the most that it may', 50)
  for (const [what, { heldMs, ms }] of Object.entries(times))
    print(`  ${what} (${Math.round(ms)} ms in all)`, heldMs)
}

async function printReplay() {
  // `idleMs` is the yardstick for the machine itself: if it comes near `heldMs`, the hold says
  // little about the replay.
  const { heldMs, idleMs, ms } = await inApp(async () =>
    (await import('/src/jobs/times/testing/replayBench.ts')).timeOfReplay(),
  )
  print('The longest that the replay of 15 route days holds the screen', heldMs)
  print('  the most that it may', 50)
  print('  as long a time in which nothing is replayed', idleMs)
  print('  all of it', ms)
}

async function printStrokes() {
  // Takes `withApp` and not `inApp`, because these strokes are driven from outside with
  // Playwright's page and don't run as a function within it.
  const { signature, photo, caret } = await withApp(timeStrokes)
  print("A finger's move on the signature pad, until the driver sees the line", signature)
  print("A finger's move on a photo of 12 megapixels, until the driver sees the line", photo)
  print("A finger's move with a caret of the log's graph, until the driver sees it there", caret)
  print('  a frame', 1000 / 60)
}

async function printStarts() {
  // Prints the figures of each place as soon as they arrive, instead of after the last one.
  for await (const { where, login, empty, home, homeLater } of timeStarts(folder, launchOptions)) {
    print(`From the start to the first screen, ${where}`, login.seen)
    print('  an empty page', empty.seen)
    print(
      '  until a driver who is signed in sees his duty and his hours, with two weeks of work on the phone',
      home.seen,
    )
    print('  until he can tap', home.usable)
    print('  in which tasks held the page for longer than 50 ms each, by so much in all', home.held)
    print('  the same with half a year', homeLater.usable)
    // The first time as a multiple of the second, to one decimal: 300 and 150 give "2.0".
    const times = (one: number, other: number) => (one / other).toFixed(1)
    console.log(
      `  ${times(login.seen, empty.seen)} times the empty page (the goal is 2), signed in ${times(home.seen, empty.seen)} times (2); half a year makes it ${(homeLater.usable / home.usable).toFixed(2)} times as long (1.25)`,
    )
  }
}

async function printDrive() {
  // Opens its own browser from `launchOptions` and doesn't use the dev server that the other cases
  // share.
  const { corePercent, longestTask } = await timeDrive(folder, launchOptions)
  console.log(`The share of a core that a drive takes: ${corePercent.toFixed(2)} %`)
  // Reckoned, not measured: so little takes some 0.1 % of a phone's battery an hour. No driver notices that.
  console.log('  the most that it may: 1 %')
  print('The longest that a drive of an hour holds the screen (0 for less than 50 ms)', longestTask)
  print('  the most that it may', 50)
}

async function startDevServer() {
  const bareWorker: Plugin = {
    name: 'bare worker',
    // Makes `/bareWorker.js` a module without a file: the id is claimed here and its source comes
    // from `load`. As Vite handles it like other modules, its import of SQLite is resolved too.
    resolveId: (id) => (id === '/bareWorker.js' ? id : undefined),
    load: (id) => (id === '/bareWorker.js' ? BARE_WORKER : undefined),
  }
  // Port 0 lets the system choose a free one, so the address must be read from the server after it
  // listens.
  const server = await createServer({ logLevel: 'error', server: { port: 0 }, plugins: [bareWorker] })
  return server.listen()
}

function print(what: string, ms: number): void {
  // Three significant digits, without an exponent: 16.6667 prints as 16.7, and 1234.5, which
  // `toPrecision` writes as "1.23e+3", as 1230.
  console.log(`${what}: ${Number(ms.toPrecision(3))} ms`)
}

/** Runs `work` in the started app, whose modules it can import. The phone holds the work of so many `days`. */
function inApp<Answer>(work: (calls: number) => Promise<Answer>, days = 0): Promise<Answer> {
  return withApp(async (page) => {
    // Stored before the work is sent to the page, so that filling the database doesn't count in
    // what the work measures. With 0 days the log is left as the sign-in made it.
    if (days > 0) await page.evaluate(storeWork, days)
    return page.evaluate<Answer, number>(work, CALLS)
  })
}

async function storeWork(days: number): Promise<void> {
  const { db } = await import('/src/config/db.ts')
  const { workOf } = await import('/scripts/benchHalfYear.ts')
  const stored = await db.transact(workOf(days))
  // Fails aloud, since a measurement on a database without that work would pass for a fast one.
  if (!stored.ok) throw new Error(stored.detail)
}

async function withApp<Answer>(work: (page: Page) => Promise<Answer>): Promise<Answer> {
  // The first call starts the server and later ones share it. The cases run in turn; calls at the
  // same time could each find it undefined and start one of their own.
  dev ??= await startDevServer()
  // Without a profile the browser would keep the database in memory, and in another process.
  const phone = await chromium.launchPersistentContext(mkdtempSync(`${folder}/phone-`), launchOptions)
  phone.setDefaultNavigationTimeout(FIRST_LOAD)
  // A persistent context opens with a page already in it, so none has to be created.
  const [page] = phone.pages()
  await startApp(page, addressOf(dev))
  await signIn(page)
  await page.evaluate(async () => {
    const worker = new Worker('/bareWorker.js', { type: 'module' })
    // Takes the next message for the answer, with nothing to tell replies apart. Callers must wait
    // for one answer before they ask again.
    const answer = () =>
      new Promise<unknown>((done) =>
        worker.addEventListener('message', ({ data }) => done(data), { once: true }),
      )
    // The worker says 'ready' once SQLite is loaded and its handler is set. Unless that message is
    // used up here, the first request would get it as its answer.
    await answer()
    globalThis.askBareWorker = (message: object) => {
      worker.postMessage(message)
      return answer()
    }
  })
  // Closes the browser whether the work succeeds or fails, and passes its result or its error on.
  // The next call begins with a fresh profile.
  return work(page).finally(() => phone.close())
}
