// An ordinary day of a driver who does nothing wrong.
import { onTestFailed, onTestFinished, vi } from 'vitest'
import { build, buildOf } from '../../../src/core/build.ts'
import { DEFAULTS } from '../../../src/core/buildSettings.ts'
import { KM_CONV, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { getAuthority } from '../../../src/elog/rows/authority.ts'
import { isDutyRow } from '../../../src/elog/rows/dayRows.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { AS_BREAK, AS_WAITING } from '../../../src/records/log/duty.ts'
import { type Duty, OFF_DUTY, ON_DUTY, WAITED_AT_WELL } from '../../../src/records/log/elogRow.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { mayGoOn } from '../../law/judge.ts'
import { DRIVE, type Log, OFF, ON, SLEEP, WAIT } from '../../law/log.ts'
import { randomFrom } from '../../random.ts'
import { cabOf, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'
import type { Spot } from '../../truck/roads.ts'
import { truthfully } from '../../weeks/phoneInCab.ts'
import { timeText } from '../../weeks/week.ts'
import { EDITIONS, type Edition, type EditionName } from './editions.ts'

export type Workday = Awaited<ReturnType<typeof beginsWork>>

/** The driver has a new phone, signs in and is on duty. */
export async function beginsWork(name: EditionName, seed: number) {
  const edition: Edition = EDITIONS[name]
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition.flags } })
  Object.assign(build, buildOf(edition.flags))
  onTestFinished(() => {
    vi.unstubAllGlobals()
    Object.assign(build, buildOf())
  })
  const random = randomFrom(seed)
  const isCanadian = edition.who === 'Étienne'
  setHomeTimeZone(isCanadian ? -5 : -6, false)
  // The seed picks a start from 10 to 14 June, between 04:10 and 07:59. The ranges keep each part
  // at its fixed number of digits, which the text of the date needs.
  const time = steppedTime(`2026-06-1${random.below(5)}T0${4 + random.below(4)}:${10 + random.below(50)}`)
  const carrier = openCarrier()
  carrier.holdings.settings = { ...carrier.holdings.settings, Rules: edition.rules }
  const cab = cabOf(carrier)
  // In Ontario. On this side of the border, the other country's rules would count.
  if (isCanadian) cab.truck.standAt(42.94, -81.23)
  const handset = newHandset()
  const app = await startApp(handset, carrier, { engineDevice: true })
  // Home is where the truck stands now, so a Canadian truck must have been moved before this.
  const { spot } = cab.truck.state
  // This object is changed as the day goes on: `duty` with each change that he makes, and `app`
  // when the phone has ended it and he starts it again.
  const day = {
    ...{ name, edition, random, time, carrier, cab, handset, app, home: spot },
    ...{ duty: OFF_DUTY as Duty, story: [`${name}, ${seed}`], hands: () => import('./hands.ts') },
  }
  onTestFailed(() => console.log(day.story.join('\n')))
  app.phone.network.switchTo('4g')
  await passes(day, MINUTE)
  // Not awaited, because the sign-in needs time to pass, and `passes` also answers what it asks.
  void app.signIn(carrier.driver(edition.who))
  await passes(day, 5 * SECOND)
  app.choosesZone(timezoneList.find(({ standardOffset }) => standardOffset === (isCanadian ? -5 : -6)))
  await passes(day, 2 * MINUTE)
  await goes(day, ON_DUTY)
  return day
}

export function tell({ story }: Pick<Workday, 'story'>, text: string): void {
  story.push(`${timeText(Date.now())} ${text}`)
}

/** Time passes, and the driver answers what he is asked. */
async function passes(day: Pick<Workday, 'time' | 'app' | 'duty' | 'story'>, ms: number): Promise<void> {
  // Time moves in steps of at most ten seconds, so a question waits no longer than that for its
  // answer. The last step is cut to end on time: 25 seconds go as 10, 10 and 5.
  const end = Date.now() + ms
  while (Date.now() < end) {
    await day.time.passes(Math.min(10 * SECOND, end - Date.now()))
    const { phone, prompt, modalButton } = day.app
    if (prompt.shown) {
      tell(day, `is asked: ${prompt.shown.modalTitle}`)
      // The answer depends on `day.duty`, which must therefore be what he really does at this
      // moment.
      modalButton(truthfully(prompt.shown.buttons, day.duty))
    }
    // The reversed list is a copy, so an answer that closes a dialog can't disturb the loop.
    for (const { title, choices } of phone.dialogs.open.toReversed()) {
      tell(day, `is told: ${title}`)
      phone.dialogs.answer(choices[0])
    }
  }
}

/** The phone sleeps in his pocket. */
async function sleeps(day: Workday, ms: number): Promise<void> {
  // All but the last two minutes pass unheard, and then he looks at the phone and answers. Of 30
  // minutes, 28 go by in his pocket.
  if (ms > 2 * MINUTE) day.cab.passesUnheard(ms - 2 * MINUTE, day.time)
  await passes(day, Math.min(ms, 2 * MINUTE))
}

async function goes(day: Workday, duty: Duty, choice: object = {}): Promise<void> {
  tell(day, `goes ${duty} ${Object.keys(choice)}`)
  // Set before the app is told, so that a question that comes up with the change is answered by
  // the new duty.
  day.duty = duty
  await day.app.setCurrentDuty(duty, choice)
  await passes(day, MINUTE)
}

/**
 * For editions that have a claim, where 0 is a claim like 1. That is why `works` compares with
 * undefined before it calls this.
 */
async function claimsRadius(day: Workday): Promise<void> {
  const { setCurrentLogDate, openSourceList, setAllDay100MileExempt } = await day.hands()
  const { flags, claims } = day.edition
  void setCurrentLogDate(todayMidnight())
  await passes(day, SECOND)
  // The bus edition has no list of reporting locations.
  if (flags.passenger) void setAllDay100MileExempt(claims)
  else {
    const list = openSourceList()
    list.shortHaulOption.value = claims!
    void list.leaveCommodityList()
  }
  await passes(day, MINUTE)
}

const MILES = 69.09
/**
 * Turns miles from a spot into degrees. A degree of longitude shrinks with the cosine of the
 * latitude: at 42.94 north, ten miles are about 0.145 degrees to the north, but 0.198 to the east.
 */
const placeAt = ({ lat, lon }: Spot, north: number, east: number) => ({
  lat: lat + north / MILES,
  lon: lon + east / (MILES * Math.cos((lat * Math.PI) / 180)),
})

async function drivesTo(day: Workday, to: { lat: number; lon: number }): Promise<void> {
  const { truck } = day.cab
  tell(day, `drives off to ${to.lat.toFixed(2)}, ${to.lon.toFixed(2)}`)
  truck.driveTo(to.lat, to.lon)
  // Time passes before the first look at the speed, since a truck that hasn't set off yet would
  // pass for one that has arrived.
  do await passes(day, 10 * SECOND)
  while (truck.state.speedKmh > 0)
  // The log notices after six minutes that he stands. He says it himself.
  await passes(day, MINUTE)
  await goes(day, ON_DUTY)
}

/** The phone ends the app in his pocket. He starts it again after a while. */
async function isKilled(day: Workday): Promise<void> {
  day.app.life.ends()
  day.time.sleeps((1 + day.random.below(20)) * MINUTE)
  // The new app runs on the same handset and must replace the old one in `day`, because `passes`
  // and `goes` reach the app through it.
  day.app = await startApp(day.handset, day.carrier, { engineDevice: true })
  day.app.phone.network.switchTo('4g')
  await passes(day, 2 * MINUTE)
  tell(day, `starts the app again, which shows ${day.app.duty.currentDuty}`)
}

async function pauses(day: Workday): Promise<void> {
  const { edition, random } = day
  const choices = {
    lunch: [OFF_DUTY, {}, 30 + random.below(30)],
    'waits at the well': [OFF_DUTY, { countsAs: AS_WAITING }, 60 + random.below(300)],
    'rests on duty': [ON_DUTY, { countsAs: AS_BREAK }, 30 + random.below(20)],
  } as const
  const [duty, choice, minutes] = choices[edition.pause]
  await goes(day, duty, choice)
  // The end is fixed before the app may die, so that the outage is part of the pause. It takes
  // about 22 minutes at most, and the shortest pause is 30.
  const until = Date.now() + minutes * MINUTE
  if (random.chance(50)) await isKilled(day)
  await sleeps(day, until - Date.now())
  await goes(day, ON_DUTY)
}

/**
 * The upper end is left out: [10, 30] gives 10 to 29.
 */
const between = ({ random }: Workday, [least, most]: [number, number]) => least + random.below(most - least)
const MOST_HALTS = 3
/** Time for what takes longer than he thinks. */
const SPARE = 30

/** The whole day. `looks`: whatever somebody wants to know at each halt. */
export async function works(day: Workday, looks: () => Promise<void>): Promise<void> {
  const { edition, random, home } = day
  if (edition.claims !== undefined) await claimsRadius(day)
  await sleeps(day, between(day, [10, 30]) * MINUTE)
  // He pauses after his first or second customer, provided that the day gets that far.
  const pauseAfter = 1 + random.below(2)
  for (let halts = 0; halts <= MOST_HALTS; halts++) {
    await looks()
    if (halts === pauseAfter) await pauses(day)
    const miles = between(day, edition.reach)
    // Hundredths of a radian, from 0 to 6.27, which is nearly the full circle around home.
    const angle = random.below(628) / 100
    const to = placeAt(home, miles * Math.sin(angle), miles * Math.cos(angle))
    const work = between(day, edition.work)
    const there = minutesTo(day.cab.truck.state.spot, to)
    // The plan has a letter for each minute. With 15 minutes there, 60 of work and 15 back, it is
    // 15 of driving, 60 on duty and 45 of driving, spare time included.
    const next = DRIVE.repeat(there) + ON.repeat(work) + DRIVE.repeat(minutesTo(to, home) + SPARE)
    // The way home is part of the plan, so he sets off only if he can also return within the law.
    // Otherwise his customers are done for today.
    if (!mayGoOn(await logOf(day), next, edition.law)) break
    await drivesTo(day, to)
    await sleeps(day, work * MINUTE)
  }
  await drivesTo(day, home)
  await passes(day, 10 * MINUTE)
  day.cab.truck.stopEngine()
  await looks()
  await goes(day, OFF_DUTY)
  await passes(day, 10 * MINUTE)
  await looks()
}

const KMH = 85
/**
 * Reckons a straight line on a flat map, good enough for such short ways, at a steady 85 km/h with
 * three minutes on top. Ten miles take 12 minutes of driving, and so 15 in all.
 */
function minutesTo(from: { lat: number; lon: number }, to: { lat: number; lon: number }): number {
  const east = (to.lon - from.lon) * Math.cos((to.lat * Math.PI) / 180)
  return Math.ceil((Math.hypot(to.lat - from.lat, east) * MILES * KM_CONV * 60) / KMH) + 3
}

const LETTERS = { 0: OFF, 1: SLEEP, 2: DRIVE, 3: ON } as const

/** The app's log of the last two weeks, in the law's form. It ends now. */
export async function logOf({ app }: Pick<Workday, 'app'>): Promise<Log> {
  // The first letter stands for this midnight and each further one for the next minute, so today's
  // midnight has the index 14 * 1440 = 20160.
  const first = dayDelta(todayMidnight(), -14)
  const rows = (await app.readDay(first, { lastDay: todayMidnight() })).filter(isDutyRow)
  // It tells the present minute as a whole.
  const end = Math.ceil(Date.now() / MINUTE) * MINUTE
  let log = ''
  for (const { status, starttime, endtime, authority } of rows.toSorted(
    (a, b) => a.starttime - b.starttime,
  )) {
    // A wait at the well is stored under an ordinary duty, so it must be looked for before the
    // duty is turned into its letter.
    const letter = getAuthority(authority).waitTime === WAITED_AT_WELL ? WAIT : LETTERS[status as Duty]
    // A gap before the row counts as off duty.
    log = log.padEnd((starttime - first) / MINUTE, OFF)
    // Only minutes that the log doesn't have yet are added, so where rows overlap, the earlier one
    // stands. A row from minute 480 to 540 adds 40 letters to a log of 500, and a row that lies
    // wholly within it adds none.
    log += letter.repeat(Math.max(0, (Math.min(endtime, end) - first) / MINUTE - log.length))
  }
  // The last duty goes on until now. Without any rows, the whole time is off duty.
  return log.padEnd((end - first) / MINUTE, log.at(-1) ?? OFF)
}
