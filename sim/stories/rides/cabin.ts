// A driver's truck, and his phone, which may ride in another car meanwhile.
import { onTestFinished, vi } from 'vitest'
import { build, buildOf, type EditionFlags } from '../../../src/core/build.ts'
import { DEFAULTS } from '../../../src/core/buildSettings.ts'
import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../../src/core/time/clock.ts'
import type { Fix } from '../../../src/platform/senses/position.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { type Duty, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import type { Row } from '../../carrier/holdings.ts'
import { cabOf, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import type { Make } from '../../truck/devices/engineDevice.ts'
import type { RoadName } from '../../truck/roads.ts'
import { truthfully } from '../../weeks/phoneInCab.ts'
import { timeText } from '../../weeks/week.ts'

/**
 * What is left out falls back to the defaults of openCabin: an 'IOSiX' device, the edition of
 * DEFAULTS, the carrier's own settings and no change of road.
 */
export type Wish = {
  make?: Make | 'no device'
  edition?: Partial<EditionFlags>
  /** The carrier's, by the fields of its reply. */
  settings?: Row
  /** At whose beginning the truck stands. */
  road?: RoadName
}

const [, , CENTRAL] = timezoneList

export type Cabin = Awaited<ReturnType<typeof openCabin>>

/** Dale has signed in at 7:00, off duty in the yard. */
export async function openCabin({ make = 'IOSiX', edition = {}, settings = {}, road }: Wish) {
  // The edition is merged flag by flag, so a wish of { waste: 1 } alters that one and keeps the
  // others of DEFAULTS.
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition } })
  // A carrier's lists are those of its edition, too.
  Object.assign(build, buildOf(edition))
  setHomeTimeZone(-6, false)
  // The sign-in below steps 5, 5 and 1 seconds. Starting three minutes early leaves room for it,
  // and time.reaches then brings each cabin to 7:00, so that two days with the same steps begin at
  // the same minute.
  const time = steppedTime('2026-06-10T06:57')
  const began = Date.now()
  onTestFinished(() => {
    vi.unstubAllGlobals()
  })
  const carrier = openCarrier()
  // Kept before cabOf, to be put back for 'no device'. That undoes a settings object which was
  // replaced, not a change made within it.
  const withoutDevices = carrier.holdings.settings
  const cab = cabOf(carrier, make === 'no device' ? 'IOSiX' : make)
  if (make === 'no device') {
    cab.device.unplug()
    carrier.holdings.settings = withoutDevices
  }
  // Comes after cabOf and the line above, so the wish has the last word. The merge is shallow: a
  // Rules in the wish replaces the whole Rules of the carrier.
  Object.assign(carrier.holdings.settings, settings)
  if (road) cab.truck.take(road)

  const app = await startApp(newHandset(), carrier, { engineDevice: make !== 'no device' })
  const driver = carrier.driver('Dale')
  // The timer and the position hook below read word and away from this very object at each call.
  // Steps must change it in place; a copy would go unnoticed.
  const cabin = {
    ...{ time, began, carrier, cab, truck: cab.truck, app, driver, story: [] as string[] },
    word: OFF_DUTY as Duty,
    /** Where his phone is, if he has left his truck with it. */
    away: undefined as undefined | (() => Partial<Fix>),
  }
  const { position } = app.phone
  const { moveTo } = position
  // While away is undefined, the fix passes as it came. Once a ride sets it, its latitude,
  // longitude and speed overwrite those of the truck.
  position.moveTo = (fix) => moveTo({ ...fix, ...cabin.away?.() })
  cab.carries(app.phone)
  setInterval(() => answers(cabin), 5 * SECOND)
  await time.passes(5 * SECOND)
  // Awaited only after the zone is chosen and time has moved on, so the sign-in may wait for
  // either without blocking the lines that provide them.
  const signedIn = app.signIn(driver)
  await time.passes(5 * SECOND)
  app.choosesZone(CENTRAL)
  await time.passes(SECOND)
  await signedIn
  if (make === 'USB') await pairsTablet(cabin)
  await time.reaches('2026-06-10T07:00')
  return cabin
}

export const note = ({ story }: Cabin, text: string) => story.push(`${timeText(Date.now())} ${text}`)

/** With the truck's cable. The app believes that it is in the truck only while the cable talks. */
async function pairsTablet({ cab }: Cabin): Promise<void> {
  const { changeTabletPair } = await import('../../../src/link_wifi_ble/pairing/pairingFile.ts')
  const { routeData } = await import('../../../src/records/route/routeData.ts')
  await changeTabletPair({ fobID: cab.device.serial, assetID: routeData.routeTractorID, pluginType: 'S' })
}

function answers(cabin: Cabin): void {
  const { app, word } = cabin
  const { shown } = app.prompt
  if (shown) {
    note(cabin, `is asked "${shown.modalTitle}"`)
    app.modalButton(truthfully(shown.buttons, word))
  }
  // toReversed makes a copy, so the loop stays steady if an answer takes a dialog off the list.
  for (const { choices } of app.phone.dialogs.open.toReversed()) app.phone.dialogs.answer(choices[0])
}

export function sleeps({ app, cab, time }: Cabin, ms: number): void {
  app.phone.lifeCycle.pause()
  cab.passesUnheard(ms, time)
  app.phone.lifeCycle.resume()
}

const UNITS: Record<string, number> = { second: SECOND, minute: MINUTE, hour: HOUR }

export const AT_TRUCK: Record<string, (cabin: Cabin, ...told: string[]) => unknown> = {
  '(off|on) duty'(cabin, which) {
    cabin.word = which === 'on' ? ON_DUTY : OFF_DUTY
    // The word is set first, so a question raised by this change is answered with the new duty.
    // The change itself runs on while later steps let time pass.
    void cabin.app.setCurrentDuty(cabin.word)
  },
  '(\\d+) (second|minute)s?': ({ time }, count, unit) => time.passes(Number(count) * UNITS[unit]),
  'drives (\\d+) minutes': ({ truck, time }, minutes) => {
    // The truck still rolls when this step ends; 'halts' has to follow before he can leave it
    // standing.
    truck.drive()
    return time.passes(Number(minutes) * MINUTE)
  },
  async halts({ truck, time }) {
    truck.brake()
    while (truck.state.speedKmh > 0) await time.passes(SECOND)
  },
  'stops the engine': ({ truck }) => truck.stopEngine(),
  'the phone sleeps for (\\d+) hours?': (cabin, hours) => sleeps(cabin, Number(hours) * HOUR),
}
