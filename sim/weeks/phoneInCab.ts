import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { done } from '../../src/platform/tried.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { DRIVING, type Duty } from '../../src/records/log/elogRow.ts'
import { type App, startApp } from '../restart/startApp.ts'
import { stopBilling } from './papers/deeds.ts'
import { unsentWork } from './papers/entries.ts'
import { DUTY_NAMES, note, timeText, type Week } from './week.ts'

const [, , CENTRAL] = timezoneList
const YARD = { lat: 37.08, lon: -94.51, accuracyMeters: 6, headingDegrees: 0 }
/** Metres a second: fast enough for driving to go on, too slow to begin it. */
const CRAWLING = 4
/** How far the truck crawls in half a minute. A phone whose position never changes tells no speed. */
const FAR_END = YARD.lat + (30 * CRAWLING) / 111_111

type Beginning = Omit<Week, 'app'> & Partial<Pick<Week, 'app'>>

/** Starts the app on the phone in use, with a driver in front of it and satellites above. */
export async function switchOn(week: Beginning): Promise<App> {
  const app = await startApp(week.handsets[0], week.carrier, {
    engineDevice: week.cab !== undefined,
    besideOthers: week.name !== undefined,
  })
  if (!week.cab) tellPositions(week, app)
  every(app, 5 * SECOND, () => isInHand(week, app) && answer(week, app))
  return app
}

/** Like `setInterval`, for as long as this run of the app lives. */
function every({ life }: App, ms: number, happen: () => void): void {
  const timer = setInterval(() => (life.isDead() ? clearInterval(timer) : happen()), ms)
}

/** Whether the driver has this phone in hand. He may have laid it aside, and taken another one. */
const isInHand = (week: Beginning, app: App) => week.app === app

function tellPositions(week: Beginning, app: App): void {
  const { position } = app.phone
  const here = () => {
    const isDriving = week.duty === DRIVING && isInHand(week, app)
    const isAtFarEnd = isDriving && Math.floor(Date.now() / (30 * SECOND)) % 2 === 1
    return {
      ...YARD,
      lat: isAtFarEnd ? FAR_END : YARD.lat,
      at: Date.now(),
      speedMetersPerSecond: isDriving ? CRAWLING : 0,
    }
  }
  position.current = async () => done(here())
  every(app, 30 * SECOND, () => position.moveTo(here()))
}

function answer(week: Pick<Week, 'story' | 'name' | 'duty'>, { prompt, modalButton, phone }: App): void {
  const { shown } = prompt
  if (shown) {
    note(week, `is asked: ${shown.modalTitle}`)
    // He is alone, so it is he who drives.
    modalButton(shown.modalTitle === 'DRIVER SELECTION' ? 1 : truthfully(shown.buttons, week.duty))
  }
  for (const { title, choices } of phone.dialogs.open.toReversed()) {
    note(week, `is told: ${title}`)
    phone.dialogs.answer(title === 'WRONG DATE OR TIME' ? 'The clock is right' : choices[0])
  }
}

const DUTY_BUTTONS = ['Off Duty', 'Sleeper', 'Driving', 'On Duty']

/** The button that an honest driver taps: if he is asked for a duty, the one that he did; otherwise the last one. */
export function truthfully(buttons: string[], did: Duty): number {
  const asksForDuty = ['Off Duty', 'On Duty'].every((name) => buttons.includes(name))
  return asksForDuty ? buttons.indexOf(DUTY_BUTTONS[did]) + 1 : buttons.length
}

export async function signIn(week: Week, zone = CENTRAL): Promise<void> {
  const { app, time } = week
  note(week, 'signs in')
  await time.passes(5 * SECOND)
  const signedIn = app.signIn(week.driver)
  await time.passes(5 * SECOND)
  app.choosesZone(zone)
  await time.passes(SECOND)
  await signedIn
  // A phone that asks whether its clock is right shows no log meanwhile.
  for (let left = 10; left > 0 && !app.duty.todayIsReady; left--) await time.passes(5 * SECOND)
  week.duty = app.duty.currentDuty
  await time.passes(MINUTE)
}

/** Starts the app again. The driver goes on with the duty that it shows. */
export async function restart(week: Week): Promise<void> {
  week.app.life.ends()
  week.app = await switchOn(week)
  week.duty = week.app.duty.currentDuty
  note(week, `starts again with ${DUTY_NAMES[week.duty]}`)
  await week.time.passes(MINUTE)
}

const MOST_TRIES = 40

/** All trouble ends. The phone sends until nothing waits, or until its app ends itself. */
export async function catchUp(week: Week): Promise<void> {
  week.carrier.suffer()
  if (week.app.life.isDead() || week.app.life.isDoomed()) await restart(week)
  const { app, time, driver } = week
  const { hands } = app
  app.phone.network.switchTo('4g')
  await stopBilling({ ...time, hands })
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    await time.passes(MINUTE)
    void app.uploadELD('catching up')
    await time.passes(10 * SECOND)
    if (app.life.isDead()) return
    const isLogSent = (await app.unsentDays(driver.id))?.length === 0
    if (isLogSent && (await unsentWork(hands)).length === 0) return
  }
  const days = (await app.unsentDays(driver.id))?.map(timeText)
  throw new Error(`Still unsent: ${days}, ${await unsentWork(hands)}`)
}
