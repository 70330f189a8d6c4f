// The CPU time of an hour's drive: the built app beside an empty page, each in a browser of its own, at the same time.
//
// Every page holds the simulated truck, without its strip, and gets a fix and the engine device's line each second.
// - The app has a driver who drives, shows its home page, keeps its log on disk and talks to the simulated carrier.
// - The empty page listens to fixes and bytes, and drops them.
// - The talking page does the same, and sends what the app sends, when the app would: a quarter of an hour of it, again and again.
//   It stores nothing.
// All processes of a browser count, the carrier's don't.
import { chromium } from '@playwright/test'
import { serve } from './benchBuild.mjs'

const MINUTES = Number(process.env.DRIVE_MINUTES ?? 60)
/**
 * How many times faster than real time the pages' clocks run; the network keeps its pace. At 20, a position's two seconds are over before
 * some of the carrier's answers come, so it is written to disk. Only at 1 does the time between the seconds count in full.
 */
const SPEED = Number(process.env.DRIVE_SPEED ?? 10)
/** The work of the start and the sign-in isn't counted. */
const FIRST_MINUTES = 3
const REQUESTS_OF = 15

const EMPTY_PAGE = `
  import { simulatedWorld } from '../../sim/world.ts'
  import { browserHttp } from '../platform/browser/links/http.ts'
  const { position, bluetoothLe, http } = simulatedWorld({ http: browserHttp() })
  const { address } = world.cab.device
  const drop = () => undefined
  position.watch(drop, drop)
  bluetoothLe.connect(address, drop)
  bluetoothLe.subscribe(address, { service: '0001', characteristic: '0001' }, drop)
  const send = ({ url, body }) =>
    http.postJson(url, JSON.parse(body), { 'Content-Type': 'application/json' }, 300_000)
  globalThis.talk = (requests, period) => {
    for (const request of requests)
      setTimeout(() => {
        send(request)
        setInterval(send, period, request)
      }, request.after)
  }`

const inTruck = {
  name: 'in the simulated truck',
  enforce: 'pre',
  load: (id) => (id.endsWith('/TruckStrip.vue') ? '<template><i hidden /></template>' : undefined),
  transform: (code, id) =>
    id.endsWith('/src/start/main.ts') ? code.replace('import.meta.env.DEV', 'true') : undefined,
}

/** For each page: ms of CPU in an hour, also by kind of process, and what it was given. */
export async function timeDrive({ folder, launchOptions, startApp, signIn }) {
  const servers = [
    await serve(`${folder}/driving`, undefined, [inTruck]),
    await serve(`${folder}/dropping`, EMPTY_PAGE, [inTruck]),
  ]
  const [appUrl, emptyUrl] = servers.map(({ resolvedUrls }) => resolvedUrls.local[0])
  const phones = await Promise.all(
    ['app', 'empty', 'talking'].map((name) => openPhone(`${folder}/${name} on the road`, launchOptions)),
  )
  const [app, empty, talking] = phones
  try {
    await startApp(app.page, appUrl)
    await signIn(app.page)
    await goOnDuty(app)
    await empty.page.goto(emptyUrl)
    await talking.page.goto(emptyUrl)
    await Promise.all(phones.map(setOff))
    await drivingShown(app).waitFor({ timeout: 60_000 })
    await Promise.all(phones.map(speedUp))
    const requests = await hearRequests(app)
    await talking.page.evaluate(([said, period]) => talk(said, period), [requests, REQUESTS_OF * 60_000])
    const costs = await Promise.all(phones.map(measure))
    // An app that has lost its link or its driver would be cheap.
    const isLinked = await app.page.evaluate(() => world.cab.device.isHeard())
    if (!isLinked || !(await drivingShown(app).isVisible())) throw new Error('The app recorded no drive')
    return { app: costs[0], empty: costs[1], talking: costs[2] }
  } finally {
    await Promise.all([...phones.map(({ context }) => context.close()), ...servers.map((one) => one.close())])
  }
}

async function openPhone(profile, launchOptions) {
  const options = { ...launchOptions, viewport: { width: 412, height: 915 } }
  const context = await chromium.launchPersistentContext(profile, options)
  return { context, page: context.pages()[0] }
}

const drivingShown = ({ page }) => page.locator('.duty-now h2', { hasText: 'Driving' })

async function goOnDuty({ page }) {
  await page.getByRole('button', { name: 'Change Duty Status' }).click()
  // The choices take no tap in their first moment.
  await page.waitForTimeout(1000)
  await page.locator('button.duty', { hasText: 'On Duty' }).first().click()
}

async function setOff({ page }) {
  await page.waitForFunction(() => globalThis.world?.cab.device.isHeard(), undefined, { polling: 500 })
  await page.evaluate(() => world.truck.drive())
}

async function speedUp({ page }) {
  await page.evaluate((speed) => world.clock.runAt(speed), SPEED)
  await drive(page, FIRST_MINUTES)
}

/** What the app sends, and when. */
async function hearRequests({ page }) {
  await page.evaluate(() => {
    const [send, begin] = [fetch, Date.now()]
    globalThis.heard = { requests: [], end: () => Object.assign(globalThis, { fetch: send }) }
    globalThis.fetch = (url, request) => {
      const { pathname, search } = new URL(url, location)
      if (typeof request?.body === 'string')
        heard.requests.push({ url: pathname + search, body: request.body, after: Date.now() - begin })
      return send(url, request)
    }
  })
  await drive(page, REQUESTS_OF)
  return page.evaluate(() => {
    heard.end()
    return heard.requests
  })
}

async function measure({ context, page }) {
  await stopWatchingRequests(page)
  const control = await context.browser().newBrowserCDPSession()
  const processes = async () => (await control.send('SystemInfo.getProcessInfo')).processInfo
  const before = await processes()
  const given = await drive(page, MINUTES)
  const byProcess = {}
  for (const { id, type, cpuTime } of await processes()) {
    const seconds = cpuTime - (before.find((earlier) => earlier.id === id)?.cpuTime ?? 0)
    byProcess[type] = (byProcess[type] ?? 0) + (seconds * 1000 * 60) / MINUTES
  }
  return { ms: Object.values(byProcess).reduce((sum, ms) => sum + ms), byProcess, ...given }
}

/** Playwright has the browser report each request, which no phone does. It offers no public switch for that. */
async function stopWatchingRequests(page) {
  const { _mainFrameSession } = page._connection.toImpl(page).delegate
  await _mainFrameSession._client.send('Network.disable')
}

/** Counted in the truck's own seconds: a busy machine makes the drive no shorter. */
const drive = (page, minutes) =>
  page.evaluate(
    (seconds) =>
      new Promise((done) => {
        const given = { fixes: 0, bytes: 0 }
        world.cab.device.air.trouble = (packet) => {
          given.bytes += packet.length
        }
        const stop = world.truck.secondPassed.on(() => {
          if (++given.fixes < seconds) return
          stop()
          done(given)
        })
      }),
    minutes * 60,
  )
