// Times what a driver waits for, beside the least that it could take. Another line is another entry in LINES.
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { chromium } from '@playwright/test'

const folder = mkdtempSync(`${tmpdir()}/drivers-log-bench-`)
process.env.RUN_FOLDER = folder
const { build, createServer, preview } = await import('vite')

const STARTS = 9
/** They install the app and its database. */
const FIRST_STARTS = 2
const CALLS = 2000
/** How much slower than this machine a phone is. */
const PHONE = 4

/** Built and kept on the phone like the app, with nothing on it. */
const EMPTY_PAGE = `
  import { IonApp, IonContent, IonicVue, IonPage } from '@ionic/vue'
  import '@ionic/vue/css/core.css'
  import { createApp, h } from 'vue'
  import { keepOnPhone } from './appVersion.ts'
  const page = () => h(IonApp, () => h(IonPage, () => h(IonContent, () => h('h1', 'Nothing here'))))
  createApp(page).use(IonicVue, { mode: 'md' }).mount('#app')
  keepOnPhone()`

/** What SQLite and a message cost without anything of ours around them. */
const BARE_WORKER = `
  import startSqlite from '@sqlite.org/sqlite-wasm'
  const sqlite = await startSqlite()
  const database = new sqlite.oo1.DB(':memory:')
  const statement = database.prepare('SELECT 1 AS one')
  onmessage = ({ data: calls }) => {
    const begin = performance.now()
    for (let call = 0; call < calls; call++) {
      statement.step()
      statement.get({})
      statement.reset()
    }
    postMessage(performance.now() - begin)
  }
  postMessage('ready')`

const LINES = [
  {
    what: 'From the start to the usable first screen, on a phone',
    ms: () => start(),
    beside: { 'an empty page': () => start(EMPTY_PAGE) },
  },
  {
    what: 'A duty change, from the tap until the page shows it',
    ms: () =>
      inApp(async () => {
        const { setCurrentDuty } = await import('/src/recording/dutyChange.ts')
        const shown = new Promise((done) => {
          const observer = new MutationObserver(() => done(performance.now()))
          observer.observe(document.querySelector('.duty-now h2'), { subtree: true, characterData: true })
        })
        const begin = performance.now()
        void setCurrentDuty(3)
        return (await shown) - begin
      }),
    beside: { 'a frame': () => 1000 / 60 },
  },
  {
    what: 'A duty change, from the tap until the log holds it',
    ms: () =>
      inApp(async () => {
        const { medianTime } = await import('/src/hos/bench.ts')
        const { setCurrentDuty } = await import('/src/recording/dutyChange.ts')
        let duty = 0
        return medianTime(() => {
          duty = 3 - duty
          return setCurrentDuty(duty)
        })
      }),
    beside: {
      'a row alone': () =>
        inApp(async () => {
          const { medianTime } = await import('/src/hos/bench.ts')
          const { db } = await import('/src/config/db.ts')
          return medianTime(() => db.write('INSERT INTO elog (peopleid) VALUES (-2)'))
        }),
    },
  },
  {
    what: 'All rules for a day, with two weeks of log behind it',
    ms: () => inApp(async () => (await import('/src/hos/bench.ts')).timeOfRules()),
    beside: {
      'reading that log': () => inApp(async () => (await import('/src/hos/bench.ts')).timeOfReading()),
    },
  },
  {
    what: 'The rules of each minute, stored',
    ms: () => inApp(async () => (await import('/src/hos/bench.ts')).timeOfMinute()),
    beside: {
      'reading that log': () => inApp(async () => (await import('/src/hos/bench.ts')).timeOfReading()),
    },
  },
  {
    what: 'The graph of a log day',
    ms: () => inApp(async () => (await import('/src/hos/bench.ts')).timeOfDrawing()),
    beside: { 'a frame': () => 1000 / 60 },
  },
  {
    what: 'A statement through exeDBSQL',
    ms: () =>
      inApp(async (calls) => {
        const { exeDBSQL } = await import('/src/config/db.ts')
        const begin = performance.now()
        for (let call = 0; call < calls; call++) await exeDBSQL('SELECT 1 AS one')
        return (performance.now() - begin) / calls
      }),
    beside: {
      'the statement alone': () => inApp(async (calls) => (await globalThis.askBareWorker(calls)) / calls),
      'an empty message each way': () =>
        inApp(async (calls) => {
          const begin = performance.now()
          for (let call = 0; call < calls; call++) await globalThis.askBareWorker(0)
          return (performance.now() - begin) / calls
        }),
    },
  },
]

const browser = await chromium.launch({ executablePath: chromiumPath() })
const dev = await createServer({
  logLevel: 'error',
  server: { port: 0 },
  plugins: [
    {
      name: 'bare worker',
      resolveId: (id) => (id === '/bareWorker.js' ? id : undefined),
      load: (id) => (id === '/bareWorker.js' ? BARE_WORKER : undefined),
    },
  ],
})
await dev.listen()

for (const { what, ms, beside } of LINES) {
  console.log(`${what}: ${(await ms()).toPrecision(3)} ms`)
  for (const [other, otherMs] of Object.entries(beside)) {
    console.log(`  ${other}: ${(await otherMs()).toPrecision(3)} ms`)
  }
}

await dev.close()
await browser.close()
rmSync(folder, { recursive: true })

/** The usual one of several starts of an installed app. */
async function start(main) {
  const outDir = `${folder}/app`
  const replaced = {
    name: 'another main',
    enforce: 'pre',
    load: (id) => (id.endsWith('/src/start/main.ts') ? main : undefined),
  }
  // The dev server above has left its own mark here.
  process.env.NODE_ENV = 'production'
  await build({ logLevel: 'error', build: { outDir, emptyOutDir: true }, plugins: [replaced] })
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0 } })
  const context = await browser.newContext({ viewport: { width: 412, height: 915 } })
  const times = []
  for (let count = -FIRST_STARTS; count < STARTS; count++) {
    const ms = await startOnce(context, server.resolvedUrls.local[0])
    if (count >= 0) times.push(ms)
  }
  await context.close()
  await server.close()
  return times.sort((one, other) => one - other)[Math.floor(STARTS / 2)]
}

async function startOnce(context, url) {
  const page = await context.newPage()
  const control = await context.newCDPSession(page)
  await control.send('Emulation.setCPUThrottlingRate', { rate: PHONE })
  await page.addInitScript(() => {
    const look = () => {
      const headings = [...document.querySelectorAll('h1')]
      const isShown = headings.some((heading) => heading.checkVisibility({ opacityProperty: true }))
      if (isShown && !document.querySelector('.busy')) globalThis.usableAt = performance.now()
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  })
  await page.goto(url)
  const time = await page.waitForFunction(() => globalThis.usableAt)
  const ms = await time.jsonValue()
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.close()
  return ms
}

/** Runs it in the started app, whose modules it can import. */
async function inApp(work) {
  const page = await browser.newPage()
  await page.goto(dev.resolvedUrls.local[0])
  await page.waitForFunction(() => document.querySelector('h1') && !document.querySelector('.busy'))
  await page.evaluate(async () => {
    const worker = new Worker('/bareWorker.js', { type: 'module' })
    const answer = () =>
      new Promise((done) => worker.addEventListener('message', ({ data }) => done(data), { once: true }))
    await answer()
    globalThis.askBareWorker = (calls) => {
      worker.postMessage(calls)
      return answer()
    }
  })
  const ms = await page.evaluate(work, CALLS)
  await page.close()
  return ms
}

function chromiumPath() {
  return process.env.CHROMIUM_PATH ?? execFileSync('which', ['chromium'], { encoding: 'utf8' }).trim()
}
