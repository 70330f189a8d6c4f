import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import type { Carrier } from '../carrier/carrier.ts'
import { declare } from '../carrier/holdings.ts'
import { endRun, startApp } from '../restart/startApp.ts'
import {
  drive,
  type Load,
  milesOf,
  newTrucker,
  note,
  type Trucker,
  type Yard,
  type YardTruck,
} from './yard.ts'

const [, , CENTRAL] = timezoneList

type Shown = NonNullable<Trucker['app']['prompt']['shown']>

async function starts(yard: Yard, trucker: Omit<Trucker, 'app' | 'hands'> & Partial<Trucker>): Promise<void> {
  const { carrier } = yard
  const heard = {
    ...carrier,
    answer: (...asked: Parameters<Carrier['answer']>) =>
      trucker.isOffline ? undefined : carrier.answer(...asked),
  }
  trucker.app = await startApp(trucker.handset, heard as Carrier, { besideOthers: true })
  if (trucker.isOffline) trucker.app.phone.network.switchTo('none')
  // Imported now, as a later import would give those of another run.
  trucker.hands = await import('./hands.ts')
  const { app } = trucker
  const timer = setInterval(
    () => (app.life.isDead() ? clearInterval(timer) : answers(yard, trucker as Trucker, app)),
    5 * SECOND,
  )
}

function answers(
  yard: Yard,
  trucker: Trucker,
  { prompt, modalButton, phone, routeData }: Trucker['app'],
): void {
  if (trucker.told !== routeData.routeTractorID) {
    trucker.told = routeData.routeTractorID
    note(yard, trucker, `reads truck ${trucker.told}`)
  }
  const { shown } = prompt
  if (shown) {
    note(yard, trucker, `is asked: ${shown.modalTitle} ${shown.modalMsg}`)
    modalButton(buttonFor(shown, trucker.means))
  }
  for (const { title, message, choices } of phone.dialogs.open.toReversed()) {
    note(yard, trucker, `is told: ${title} ${message}`)
    phone.dialogs.answer(choices[0] ?? 'dismisses')
  }
}

/** The button that the driver taps. If the app offers the truck that he `means`, he takes it, and else the last button. */
function buttonFor({ modalTitle, modalMsg, buttons }: Shown, means = 'nothing'): number {
  if (modalTitle === 'LOG IS NOT UP TO DATE') return ON_DUTY + 1
  const naming = buttons.findIndex((button) => button.includes(means)) + 1
  return naming || (modalMsg.includes(means) ? 1 : buttons.length)
}

export async function arrives(yard: Yard, name: string): Promise<Trucker> {
  const trucker = newTrucker(yard, name) as Trucker
  await starts(yard, trucker)
  yard.truckers.push(trucker)
  await signsIn(yard, trucker)
  return trucker
}

export async function signsIn(yard: Yard, trucker: Trucker): Promise<void> {
  const { time } = yard
  note(yard, trucker, 'signs in')
  await time.passes(5 * SECOND)
  const signedIn = trucker.app.signIn(trucker.driver)
  await time.passes(5 * SECOND)
  trucker.app.choosesZone(CENTRAL)
  await time.passes(SECOND)
  await signedIn
  await time.passes(MINUTE)
}

export async function isKilled(yard: Yard, trucker: Trucker): Promise<void> {
  note(yard, trucker, 'finds his app killed')
  endRun(trucker.app)
  await starts(yard, trucker)
  await yard.time.passes(20 * SECOND)
}

export async function leavesPhoneOff(yard: Yard, trucker: Trucker, ms: number): Promise<void> {
  note(yard, trucker, 'switches his phone off')
  const drive = trucker.drives.at(-1)
  if (drive?.to === Infinity && !drive.hasDevice) drive.isUncounted = true
  endRun(trucker.app)
  await yard.time.passes(ms)
  await starts(yard, trucker)
  note(yard, trucker, 'switches his phone on')
  await yard.time.passes(20 * SECOND)
}

export async function lendsPhone(yard: Yard, trucker: Trucker, name: string): Promise<void> {
  const { driver } = trucker
  for (const user of [yard.carrier.driver(name), driver]) {
    trucker.driver = user
    await isRejected(yard, trucker)
  }
}

export async function handsPhoneTo(yard: Yard, trucker: Trucker, name: string): Promise<void> {
  const { truck, handset } = trucker
  // He looks at his log for a minute before that.
  await yard.time.passes(MINUTE)
  note(yard, trucker, `hands his phone to ${name}`)
  await leaves(yard, trucker)
  const known = yard.truckers.find(({ driver }) => driver.name.startsWith(name))
  const next = known ?? ({ ...newTrucker(yard, name), handset } as Trucker)
  if (!known) yard.truckers.push(next)
  await starts(yard, next)
  await yard.time.passes(20 * SECOND)
  await signsIn(yard, next)
  // A driver who had this phone and truck before gets the truck back without a word.
  if (next.app.routeData.routeTractorID === truck.ID) truck.truck.startEngine()
  else await takes(yard, next, truck, 'the manifest')
}

/** The carrier has refused the driver's key, so he must sign in again. */
export async function isRejected(yard: Yard, trucker: Trucker): Promise<void> {
  await trucker.app.storeSettings({ USERID: '', USER_KEY: '' })
  await isKilled(yard, trucker)
  await signsIn(yard, trucker)
}

async function leaves(yard: Yard, trucker: Trucker): Promise<void> {
  void trucker.hands.logOut()
  const { lifeCycle } = trucker.app.phone
  for (let left = 10; left > 0 && !lifeCycle.exited; left--) await yard.time.passes(15 * SECOND)
  if (!lifeCycle.exited) throw new Error([...yard.story, `${trucker.driver.name} can't leave`].join('\n'))
  endRun(trucker.app)
}

export async function signsOut(yard: Yard, trucker: Trucker): Promise<void> {
  note(yard, trucker, 'signs out')
  await leaves(yard, trucker)
  await starts(yard, trucker)
  await yard.time.passes(20 * SECOND)
  await signsIn(yard, trucker)
}

export async function enters(yard: Yard, trucker: Trucker, load: Load): Promise<void> {
  const { document, trailer } = load
  note(yard, trucker, `hauls ${document} on ${trailer}`)
  await trucker.hands.pushPage('routedetails')
  const manifest = trucker.hands.openManifest()
  manifest.fieldOf('routeTrackingID')['onUpdate:modelValue'](document)
  manifest.fieldOf('trailerName')['onUpdate:modelValue'](trailer)
  manifest.changeTrailername()
  void manifest.exit()
  await yard.time.passes(10 * SECOND)
  manifest.close()
  trucker.load = load
}

export function changesNetwork(yard: Yard, trucker: Trucker, isOffline = !trucker.isOffline): void {
  note(yard, trucker, isOffline ? 'has no network' : 'has a network')
  trucker.isOffline = isOffline
  trucker.app.phone.network.switchTo(isOffline ? 'none' : '4g')
}

type Road = (yard: Yard, trucker: Trucker, truck: YardTruck) => Promise<void>

async function byManifest({ time }: Yard, { app, hands }: Trucker, truck: YardTruck): Promise<void> {
  await hands.pushPage('routedetails')
  const manifest = hands.openManifest()
  app.phone.dialogs.answer(truck.AN)
  await manifest.selectTruck()
  await time.passes(5 * SECOND)
  void manifest.exit()
  await time.passes(10 * SECOND)
  manifest.close()
}

async function byStartDay({ time }: Yard, { app, hands }: Trucker, truck: YardTruck): Promise<void> {
  const page = hands.openStartDay()
  app.phone.dialogs.answer(truck.AN)
  await page.selectTruck()
  await time.passes(10 * SECOND)
  page.close()
}

const byInspection: Road = (yard, trucker, truck) => inspects(yard, trucker, truck, PRE_TRIP)

export async function writesPostTrip(yard: Yard, trucker: Trucker, truck: YardTruck): Promise<void> {
  note(yard, trucker, `writes the post-trip of ${truck.AN}`)
  await inspects(yard, trucker, truck, POST_TRIP)
}

const [PRE_TRIP, POST_TRIP] = [2, 3] as const

async function inspects(
  { time }: Yard,
  { hands }: Trucker,
  truck: YardTruck,
  trip: typeof PRE_TRIP | typeof POST_TRIP,
): Promise<void> {
  const chosen = { assetType: 1, trip, postInspection: 0, inspectionID: truck.ID } as const
  const place = hands.momentNow()
  void hands.findPlace(place)
  await time.passes(5 * SECOND)
  const saved = hands.saveInspection({
    ...hands.emptyForm({ inspTime: place.at }),
    place,
    ...chosen,
    inspectOD: milesOf(truck),
  })
  await time.passes(10 * SECOND)
  if (!(await saved)) throw new Error('The inspection was not saved')
}

async function byOffice({ time, carrier }: Yard, { driver }: Trucker, truck: YardTruck): Promise<void> {
  const { holdings } = carrier
  const odometers = { STARTODOMETER: null, ENDODOMETER: null }
  declare(holdings, driver.id, todayMidnight(), {
    TRACTORID: truck.ID,
    TRACTORLICENSE: truck.LP,
    DEV: truck.VIN,
    ...odometers,
  })
  delete holdings.knownRoutes[driver.id]
  holdings.calledUp.push(driver.id)
  await time.passes(3 * MINUTE)
}

export const ROADS: Record<string, Road> = {
  'the manifest': byManifest,
  'Start My Day': byStartDay,
  'an inspection': byInspection,
  'the office': byOffice,
}

/** If the driver chooses another truck on the manifest page, his trailer stays with the old one. */
const takesTrailerOff = (road: string) => road === 'the manifest'

/**
 * The driver tells the app by this `road` that he takes the truck, and gets in. If midnight is near, he waits until it is over: otherwise
 * nobody could say which day has which truck.
 */
export async function takes(yard: Yard, trucker: Trucker, truck: YardTruck, road: string): Promise<void> {
  const leftOfDay = dayDelta(todayMidnight(), 1) - Date.now()
  if (leftOfDay < 4 * MINUTE) await yard.time.passes(leftOfDay + 5 * SECOND)
  note(yard, trucker, `takes ${truck.AN} by ${road}`)
  await ROADS[road](yard, trucker, truck)
  trucker.truck = truck
  // A truck that he has had today already doesn't begin anew.
  trucker.odometer = trucker.found.get(truck) ?? milesOf(truck)
  trucker.found.set(truck, trucker.odometer)
  if (takesTrailerOff(road)) trucker.load.trailer = ''
  truck.truck.startEngine()
}

/** The driver drives this truck, and the app believes that he is in the one that he has named. Then he comes back to that. */
export async function drivesUnnamed(
  yard: Yard,
  trucker: Trucker,
  truck: YardTruck,
  minutes: number,
): Promise<void> {
  const { truck: named } = trucker
  await changesTo(yard, trucker, truck)
  await drive(yard, [trucker], minutes)
  Object.assign(trucker.drives.at(-1)!, { named, hasDevice: false })
  // The app may know the truck by its device by now. Without one, it can't find out that he has come back.
  if (named.device) await changesTo(yard, trucker, named)
  else if (named.ID) await takes(yard, trucker, named, 'Start My Day')
  else trucker.odometer = trucker.drives.at(-1)!.odometer
}

/** The driver walks over, and checks the truck for some minutes before he drives. */
export async function changesTo(yard: Yard, trucker: Trucker, truck: YardTruck): Promise<void> {
  note(yard, trucker, `gets into ${truck.AN} without a word`)
  trucker.truck.truck.stopEngine()
  await yard.time.passes(2 * MINUTE)
  trucker.truck = truck
  truck.truck.startEngine()
  await yard.time.passes(4 * MINUTE)
}
