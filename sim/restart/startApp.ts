import { vi } from 'vitest'
import * as gazetteer from '../../src/data/gazetteer/gazetteer.ts'
import { done } from '../../src/platform/tried.ts'
import type { Carrier } from '../carrier/carrier.ts'
import { type SimulatedPhone, simulatedPhone } from '../phone/simulatedPhone.ts'
import { forgetTimers } from '../timers.ts'
import { type Cab, simulatedCab } from '../truck/cab.ts'
import { type DeviceWish, equip, usesAccessPoint } from '../truck/equip.ts'
import type { Glances } from './followGlance.ts'
import { type Life, never, newLife } from './killable.ts'

// The places are read once for all runs, and before the first: stepped time doesn't wait for a file.
await gazetteer.nearestPlace(37, -94)

/** What a phone still has after its battery was empty. */
export type Handset = Pick<SimulatedPhone, 'databases' | 'files' | 'secrets' | 'device'> & Glances

export function newHandset(uniqueId = 'first'): Handset {
  const { databases, files, secrets, device } = simulatedPhone()
  void files.write('storage/locationpermission.dat', 'Allowed')
  const details = async () => ({ ...(await device.details()), uniqueId })
  return { databases, files, secrets, device: { ...device, details }, glanceFaults: [] }
}

/** Nothing is left of the run before: no timer, and whatever is imported from now on begins anew. */
export function forgetLastRun(): void {
  forgetTimers()
  beginAnew()
}

function beginAnew(): void {
  vi.resetModules()
  vi.doMock('../../src/data/gazetteer/gazetteer.ts', () => gazetteer)
}

const lastRuns = new WeakMap<Handset, App>()

/** Ends this run. The apps on other phones live on. */
export function endRun(app?: App): void {
  app?.life.ends()
  app?.cancelAll()
}

/**
 * Lets this app live until its own phone starts again, whatever other phones start. When it exits or reloads itself, it is
 * ended here, because nobody may start it again.
 */
async function livesAlone(app: App, handset: Handset): Promise<void> {
  lastRuns.set(handset, app)
  const { lifeCycle } = app.phone
  for (const end of ['exit', 'reload'] as const) {
    const ends = lifeCycle[end]
    lifeCycle[end] = () => {
      ends()
      endRun(app)
    }
  }
  // Loaded later, these functions would belong to the phone that was started last.
  await app.hands()
}

export type App = Awaited<ReturnType<typeof startApp>>

const cabs = new WeakMap<Carrier, Cab>()

/** The carrier's Truck 118, equipped when it is first asked for. It is the same in all runs, with its device and history. */
export function cabOf(carrier: Carrier, wish: Exclude<DeviceWish, false> = true): Cab {
  if (!cabs.has(carrier)) {
    cabs.set(carrier, simulatedCab())
    equip(cabs.get(carrier)!, carrier, wish)
  }
  return cabs.get(carrier)!
}

/**
 * Starts the whole app on what the handset has stored. For tests with stepped time. With `engineDevice` the phone rides in
 * `cabOf(carrier)`; `meets` hands out the phone before its app begins. Without `besideOthers` the apps on all other phones are over.
 */
export async function startApp(
  handset: Handset,
  carrier: Carrier,
  {
    engineDevice = false as DeviceWish,
    besideOthers = false,
    meets = undefined as undefined | ((phone: SimulatedPhone) => void),
  } = {},
) {
  if (besideOthers) {
    endRun(lastRuns.get(handset))
    beginAnew()
  } else forgetLastRun()
  const life = newLife()
  const phone = { ...simulatedPhone(handset.files), ...handset, databases: databasesOf(life, handset) }
  phone.http.server = (url, body) => (life.isDead() ? never() : carrier.answer(url, body))
  silenceAtDeath(life, phone)
  if (engineDevice) {
    const cab = cabOf(carrier, engineDevice)
    cab.carries(phone)
    if (usesAccessPoint(cab.device.make)) handset.device.is.version = '9'
  }
  meets?.(phone)
  const { runApp } = await import('./runApp.ts')
  const app = { phone, life, ...(await runApp(phone, handset)) }
  if (besideOthers) await livesAlone(app, handset)
  return app
}

/** A dead app's timers run on until the next start, but it finds no position, hears no device and deletes nothing there. */
function silenceAtDeath(life: Life, { bluetoothLe: radio, position }: SimulatedPhone): void {
  const { current } = position
  position.current = (...what) => (life.isDead() ? never() : current(...what))
  const { write, says, isListeningTo } = radio
  radio.write = (...what) => (life.isDead() ? never() : write(...what))
  radio.says = (...what) => (life.isDead() ? undefined : says(...what))
  radio.isListeningTo = (id) => !life.isDead() && isListeningTo(id)
}

const databasesOf = (life: Life, { databases }: Handset): Handset['databases'] => ({
  ...databases,
  async open(name) {
    const opened = await databases.open(name)
    return opened.ok ? done(life.over(opened.value)) : opened
  },
})
