// A driver in his truck, with an app that can be killed and opened again. `truth.ts` keeps what he really does.
import { onTestFinished, vi } from 'vitest'
import { build, buildOf, type EditionFlags } from '../../src/core/build.ts'
import { DEFAULTS } from '../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../src/core/time/clock.ts'
import type { Fix } from '../../src/platform/senses/position.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import type { Duty } from '../../src/records/log/elogRow.ts'
import { openCarrier } from '../carrier/carrier.ts'
import type { Row } from '../carrier/holdings.ts'
import { type App, cabOf, newHandset, startApp } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'
import type { Make } from '../truck/devices/engineDevice.ts'
import type { RoadName } from '../truck/roads.ts'
import { truthfully } from '../weeks/phoneInCab.ts'
import { DUTY_NAMES, timeText } from '../weeks/week.ts'
import { openTruth } from './truth.ts'

export type Cabin = Awaited<ReturnType<typeof openCabin>>

export const DEVICES = ['IOSiX', 'IOSiX', 'OBD-II', 'J1939', 'USB', 'no device'] as const

export type Wish = {
  make?: Make | 'no device'
  /** "Detect driving Off Duty" is on. */
  detects?: boolean
  /** By how many ms the phone's clock is ahead of the satellites' time. */
  clockAheadBy?: number
  /** How many ms the phone needs to find its position. */
  searchesFor?: number
  edition?: Partial<EditionFlags>
  /** The carrier's, by the fields of its reply. */
  settings?: Row
  /** At whose beginning the truck stands. */
  road?: RoadName
}

const [, , CENTRAL] = timezoneList

/** Dale has signed in at 7:00, off duty in the yard. */
export async function openCabin({
  make = 'IOSiX',
  detects = false,
  clockAheadBy = 0,
  searchesFor = 0,
  edition = {},
  settings = {},
  road,
}: Wish = {}) {
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition } })
  // A carrier's lists are those of its edition, too.
  Object.assign(build, buildOf(edition))
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T06:57')
  onTestFinished(() => {
    vi.unstubAllGlobals()
  })
  const carrier = openCarrier()
  const withoutDevices = carrier.holdings.settings
  const cab = cabOf(carrier, make === 'no device' ? 'IOSiX' : make)
  if (make === 'no device') {
    cab.device.unplug()
    carrier.holdings.settings = withoutDevices
  }
  Object.assign(carrier.holdings.settings, settings)
  if (road) cab.truck.take(road)
  const truth = openTruth()
  cab.truck.secondPassed.on(() => truth.second(cab.truck.now(), cab.truck.state.speedKmh))
  const cabin = {
    ...{
      time,
      carrier,
      cab,
      make,
      truth,
      clockAheadBy,
      searchesFor,
      driver: carrier.driver('Dale'),
      handset: newHandset(),
    },
    truck: cab.truck,
    app: undefined as unknown as App,
    hasNetwork: true,
    /** When the phone had its last network. */
    heardUntil: undefined as undefined | number,
    /** The driver doesn't look at his phone: questions stay open. */
    looksAway: false,
    /** Where the driver's phone is, if he has left his truck with it. */
    away: undefined as undefined | (() => Partial<Fix>),
    faults: [] as string[],
    story: [] as string[],
  }
  await signsIn(cabin)
  if (detects) await cabin.app.storeSettings({ MOVE_FROM_OFF_DUTY_TO_DRIVING: 1 })
  await pairsTablet(cabin)
  await time.reaches('2026-06-10T07:00')
  return cabin
}

async function signsIn(cabin: Cabin): Promise<void> {
  await opensApp(cabin)
  const signedIn = cabin.app.signIn(cabin.driver)
  await cabin.time.passes(5 * SECOND)
  cabin.app.choosesZone(CENTRAL)
  await cabin.time.passes(SECOND)
  await signedIn
}

/** What only the last phone knew is gone. */
export async function takesNewPhone(cabin: Cabin): Promise<void> {
  cabin.app.life.ends()
  cabin.truth.dies(cabin.heardUntil)
  Object.assign(cabin, { handset: newHandset(), hasNetwork: true })
  await signsIn(cabin)
}

export const note = ({ story }: Pick<Cabin, 'story'>, text: string) =>
  story.push(`${timeText(Date.now())} ${text}`)

export function fault(cabin: Cabin, text: string): void {
  note(cabin, `FAULT ${text}`)
  cabin.faults.push(`${timeText(Date.now())} ${text}`)
}

/** Pairs the tablet with the truck's cable. The app believes that it is in the truck only while the cable talks. */
async function pairsTablet({ make, cab }: Pick<Cabin, 'make' | 'cab'>): Promise<void> {
  if (make !== 'USB') return
  const { changeTabletPair } = await import('../../src/link_wifi_ble/pairing/pairingFile.ts')
  const { routeData } = await import('../../src/records/route/routeData.ts')
  await changeTabletPair({ fobID: cab.device.serial, assetID: routeData.routeTractorID, pluginType: 'S' })
}

export async function opensApp(cabin: Cabin): Promise<void> {
  const app = await startApp(cabin.handset, cabin.carrier, { engineDevice: cabin.make !== 'no device' })
  cabin.app = app
  app.phone.network.switchTo(cabin.hasNetwork ? '4g' : 'none')
  tellsPositions(cabin)
  cabin.cab.carries(app.phone)
  const timer = setInterval(
    () => (app.life.isDead() ? clearInterval(timer) : cabin.looksAway || answers(cabin)),
    5 * SECOND,
  )
  note(cabin, `opens the app, and is ${DUTY_NAMES[app.duty.currentDuty]}`)
  await cabin.time.passes(5 * SECOND)
}

/** The phone gets the truck's positions only while it is in the truck and sees satellites. */
function tellsPositions(cabin: Cabin): void {
  const { app, truth, clockAheadBy, searchesFor } = cabin
  const { position } = app.phone
  const { moveTo, current } = position
  let parked: Parameters<typeof moveTo>[0] | undefined
  position.moveTo = (fix) => {
    if (truth.now.seat !== 'outside') parked = undefined
    else parked ??= { ...fix, speedMetersPerSecond: 0 }
    position.trouble = truth.now.isWithoutSky ? 'no fix' : undefined
    if (!position.trouble) moveTo({ ...fix, ...parked, ...cabin.away?.(), at: Date.now() - clockAheadBy })
  }
  position.current = async (wish) => {
    const found = await current(wish)
    if (searchesFor) await new Promise((resolve) => setTimeout(resolve, searchesFor))
    return found.ok ? { ...found, value: { ...found.value, at: Date.now() - clockAheadBy } } : found
  }
}

function answers(cabin: Cabin): void {
  const { app, truth } = cabin
  const { shown } = app.prompt
  if (shown) {
    const { seat } = truth.now
    truth.isAsked(shown.modalMsg)
    const isAskedWhoDrives = shown.modalTitle === 'DRIVER SELECTION'
    const button = isAskedWhoDrives
      ? 1 + Number(seat !== 'wheel')
      : truthfully(shown.buttons, truth.didUnheard())
    note(cabin, `is asked "${shown.modalTitle}", and says ${shown.buttons[button - 1]}`)
    // A question may have opened just before he set off.
    if (cabin.truck.state.speedKmh > 60) fault(cabin, 'He is asked at speed')
    if (shown.modalTitle === 'LOG IS NOT UP TO DATE' && truth.hasOnlyStood())
      fault(cabin, 'He is asked without a reason')
    if (isAskedWhoDrives && seat !== 'outside') truth.saysSeat(seat)
    if (shown.buttons.includes('Off Duty')) truth.answers(truth.didUnheard())
    app.modalButton(button)
  }
  for (const { title, choices } of app.phone.dialogs.open.toReversed()) {
    note(cabin, `is told "${title}"`)
    app.phone.dialogs.answer(choices[0])
  }
}

export function says(cabin: Cabin, to: Duty, isRecorded = true): void {
  const kmh = cabin.truck.state.speedKmh
  note(cabin, `taps ${DUTY_NAMES[to]} at ${Math.round(kmh)} km/h`)
  cabin.truth.says(to)
  void cabin.app.setCurrentDuty(to, isRecorded ? {} : { eventStatus: 1 })
}

/** What the truck does in the time in which no app runs, each `after` so many ms of it. */
export type Meanwhile = { after: number; truckDoes: 'brake' | 'drive' }[]

function passesUnheard({ cab, time, truck, truth }: Cabin, ms: number, meanwhile: Meanwhile = []): void {
  truth.now.isUnheard = true
  let passed = 0
  for (const { after, truckDoes } of meanwhile) {
    cab.passesUnheard(after - passed, time)
    passed = after
    truck[truckDoes]()
  }
  cab.passesUnheard(ms - passed, time)
  truth.now.isUnheard = false
}

/** The phone is locked, and its system puts the app to sleep. */
export async function sleeps(cabin: Cabin, ms: number, meanwhile?: Meanwhile): Promise<void> {
  const { lifeCycle } = cabin.app.phone
  note(cabin, 'the phone sleeps')
  lifeCycle.pause()
  passesUnheard(cabin, ms, meanwhile)
  lifeCycle.resume()
  note(cabin, 'wakes')
}

export async function findsAppDead(cabin: Cabin, ms: number, meanwhile?: Meanwhile): Promise<void> {
  const { app, truck, truth } = cabin
  note(cabin, `the app is killed at ${Math.round(truck.state.speedKmh)} km/h`)
  app.life.ends()
  truth.dies()
  passesUnheard(cabin, ms, meanwhile)
  await opensApp(cabin)
}

export const goesMinute = ({ time }: Cabin, minutes = 1) => time.passes(minutes * MINUTE)
