// The CPU time of an hour's drive: the built app beside an empty page, each in a browser of its own, at the same time.
//
// Both pages hold the simulated truck, without its strip, and get a fix and the engine device's line each second. The
// empty page listens to both and drops them. The app has a driver signed in, shows its home page, keeps its log on disk
// and talks to the simulated carrier. All processes of a browser count; the carrier's don't.
import { chromium } from '@playwright/test'
import { serve } from './benchBuild.mjs'

const MINUTES = Number(process.env.DRIVE_MINUTES ?? 60)
/** Of the pages' clocks. Slow enough that each second is still drawn; at 1 the cost of waiting is the true one, too. */
const SPEED = Number(process.env.DRIVE_SPEED ?? 20)
/** Not counted: the work of the start and the sign-in. */
const FIRST_MINUTES = 3

const EMPTY_PAGE = `
  import { simulatedWorld } from '../../sim/world.ts'
  const { position, bluetoothLe } = simulatedWorld({ http: {} })
  const { address } = world.cab.device
  const drop = () => undefined
  position.watch(drop, drop)
  bluetoothLe.connect(address, drop)
  bluetoothLe.subscribe(address, { service: '0001', characteristic: '0001' }, drop)`

const inTruck = {
  name: 'in the simulated truck',
  enforce: 'pre',
  load: (id) => (id.endsWith('/TruckStrip.vue') ? '<template><i hidden /></template>' : undefined),
  transform: (code, id) =>
    id.endsWith('/src/start/main.ts') ? code.replace('import.meta.env.DEV', 'true') : undefined,
}

/** For the app and the empty page: ms of CPU in an hour, by kind of process, and what they were given. */
export async function timeDrive({ folder, launchOptions, startApp, signIn }) {
  const open = async (name, main) => {
    const server = await serve(`${folder}/${name}`, main, [inTruck])
    const options = { ...launchOptions, viewport: { width: 412, height: 915 } }
    const context = await chromium.launchPersistentContext(`${folder}/${name} phone`, options)
    return { server, context, page: context.pages()[0], url: server.resolvedUrls.local[0] }
  }
  const [app, empty] = [await open('driving'), await open('driving empty', EMPTY_PAGE)]
  try {
    await startApp(app.page, app.url)
    await signIn(app.page)
    await empty.page.goto(empty.url)
    await Promise.all([app, empty].map(setOff))
    await app.page.locator('.duty-now h2', { hasText: 'Driving' }).waitFor({ timeout: 60_000 }).catch(()=>mustDrive(app))
    await Promise.all([app, empty].map(speedUp))
    const [ofApp, ofEmpty] = await Promise.all([app, empty].map(measure))
    await mustDrive(app)
    return { app: ofApp, empty: ofEmpty }
  } finally {
    for (const { context, server } of [app, empty]) await Promise.all([context.close(), server.close()])
  }
}

async function setOff({ page }) {
  await page.waitForFunction(() => globalThis.world?.cab.device.isHeard(), undefined, { polling: 500 })
  await page.evaluate(() => world.truck.drive())
}

async function speedUp({ page }) {
  await page.evaluate((speed) => world.clock.runAt(speed), SPEED)
  await drive(page, FIRST_MINUTES)
}

/** An app that has lost its link or its driver would be cheap. */
async function mustDrive({ page }) {
  const shown = await page.locator('body').innerText()
  const isLinked = await page.evaluate(() => world.cab.device.isHeard())
  const duty = await page.locator('.duty-now h2').innerText()
  if (!isLinked || !duty.includes('Driving')) throw new Error(`The app records no drive:\n${shown}`)
}

async function measure({ context, page }) {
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
