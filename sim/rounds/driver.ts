import { onTestFailed, onTestFinished, vi } from 'vitest'
import { build, buildOf, type EditionFlags } from '../../src/core/build.ts'
import { DEFAULTS } from '../../src/core/buildSettings.ts'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { randomFrom } from '../random.ts'
import { type App, newHandset, startApp } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'
import { timeText } from '../weeks/week.ts'
import {
  type Edition,
  HOME,
  type Known,
  type Plan,
  placesOf,
  plansFrom,
  type Spot,
  TERMINAL,
} from './office.ts'

const [, , CENTRAL] = timezoneList
const EDITIONS: Record<Edition, Partial<EditionFlags>> = {
  plain: {},
  farms: { agriculture: 1 },
  'short haul': { waste: 1 },
}
const NAMES = Object.keys(EDITIONS) as Edition[]

/** Where he was, and what he said of it himself. */
export type Visit = {
  /** The day of whose plan it is. */
  day: number
  place: Known
  arrivedAt: number
  /** 0 while he is there. */
  leftAt: number
  saidArrival?: number
  saidDeparture?: number
}

export type Week = Awaited<ReturnType<typeof beginWeek>>

export async function beginWeek(seed: number) {
  const edition = NAMES[seed % NAMES.length]
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...EDITIONS[edition] } })
  Object.assign(build, buildOf(EDITIONS[edition]))
  onTestFinished(() => {
    vi.unstubAllGlobals()
    Object.assign(build, buildOf())
  })
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-08T06:00')
  const carrier = openCarrier()
  carrier.holdings.isRegular = false
  carrier.holdings.places.push(...placesOf(edition), TERMINAL)
  const week = {
    ...{ edition, time, carrier, driver: carrier.driver('Dale'), random: randomFrom(seed) },
    ...{ handset: newHandset(), app: undefined as unknown as App },
    ...{ spot: HOME as Spot, speed: 0 },
    plans: [] as Plan[],
    /** What the office has planned until now. */
    planned: [] as Plan[],
    visits: [] as Visit[],
    isOffline: false,
    story: [`The ${edition} edition`],
  }
  onTestFailed(() => console.log(week.story.join('\n')))
  vi.spyOn(console, 'debug').mockReturnValue()
  const today = todayMidnight()
  const first = {
    at: Date.now(),
    day: today,
    stops: placesOf(edition).slice(0, 2),
    name: 'before he signs in',
  }
  const due = ['08:00', '09:00']
  week.plans = [{ ...first, stops: first.stops.map((place, index) => ({ place, due: due[index] })) }]
  officeWorks(week)
  await switchOn(week)
  void week.app.signIn(week.driver)
  await passes(week, 5 * SECOND)
  week.app.choosesZone(CENTRAL)
  await passes(week, 2 * MINUTE)
  return week
}

export const dateText = (day: number) => timeText(day).split(' ')[0]

export function tell({ story }: Pick<Week, 'story'>, text: string): void {
  story.push(`${timeText(Date.now())} ${text}`)
}

async function switchOn(week: Week): Promise<void> {
  week.app = await startApp(week.handset, week.carrier)
  week.app.phone.network.switchTo('4g')
  await passes(week, MINUTE)
}

/** A call, or an update of the phone: the app is gone in the middle of what it did, and he starts it again. */
export async function isKilled(week: Week): Promise<void> {
  week.app.life.endsAfter(1 + week.random.below(12), week.random.oneOf(['stored', 'lost']))
  await passes(week, 20 * SECOND)
  tell(week, `the app was killed${week.app.life.isDead() ? '' : ' while it did nothing'}`)
  week.app.life.ends()
  await switchOn(week)
}

/** What the office has had time for. */
function officeWorks(week: Week): void {
  const { carrier, driver } = week
  const done = week.plans.filter(({ at }) => at <= Date.now())
  week.plans = week.plans.filter((plan) => !done.includes(plan))
  for (const plan of done) {
    const places = plan.stops.map(({ place, due }) => `${place.JobName} at ${due}`).join(', ')
    tell(week, `the office plans ${dateText(plan.day)} ${plan.name}: ${places}`)
    if (plan.stops.length > 0) carrier.plans(driver, plan.day, plan.stops, Date.now())
    week.planned.push(plan)
  }
}

const STEP = 10 * SECOND

/** Time in which the phone is awake, with satellites above, and somebody answers what it asks. */
export async function passes(week: Week, ms: number, move?: (share: number) => Spot): Promise<void> {
  const [begin, end] = [Date.now(), Date.now() + ms]
  while (Date.now() < end) {
    await week.time.passes(Math.min(STEP, end - Date.now()))
    if (move) week.spot = move((Date.now() - begin) / ms)
    officeWorks(week)
    if (!week.app || week.app.life.isDead()) continue
    const { phone, prompt, modalButton } = week.app
    const { lat, lon } = week.spot
    const fix = { at: Date.now(), lat, lon, accuracyMeters: 6, headingDegrees: 0 }
    phone.position.moveTo({ ...fix, speedMetersPerSecond: week.speed })
    if (prompt.shown) {
      tell(week, `is asked: ${prompt.shown.modalTitle} ${prompt.shown.buttons}`)
      modalButton(prompt.shown.buttons.length)
    }
    for (const { title, choices } of phone.dialogs.open.toReversed()) {
      tell(week, `is told: ${title} ${choices}`)
      phone.dialogs.answer(choices[0])
    }
  }
}

/** M/s. */
const SPEED = 18
const METERS = 111_200
const LAST_MILES = 3000 / METERS
/** Between road and door. */
const YARD = { seconds: 30, speed: 1.5 }

export async function drivesTo(week: Week, to: Spot): Promise<void> {
  const from = week.spot
  const meters = (to.lat - from.lat) * METERS
  if (Math.abs(meters) < 1) return
  const yard = (Math.sign(meters) * YARD.seconds * YARD.speed) / METERS
  await rolls(week, from.lat + yard, YARD.speed, YARD.seconds * SECOND)
  await rolls(week, to.lat - yard, SPEED, Math.ceil(Math.abs(meters) / SPEED / 10) * STEP)
  await rolls(week, to.lat, YARD.speed, YARD.seconds * SECOND)
}

async function rolls(week: Week, to: number, speed: number, ms: number): Promise<void> {
  const { lat, lon } = week.spot
  week.speed = speed
  await passes(week, ms, (share) => ({ lat: lat + (to - lat) * share, lon }))
  week.speed = 0
}

/** The phone lies in the dark until the driver, or midnight, wakes it. */
export async function sleepsUntil(week: Week, at: number): Promise<void> {
  const next = Math.min(at, ...week.plans.map((plan) => plan.at))
  if (next > Date.now()) week.time.sleeps(next - Date.now())
  officeWorks(week)
  if (next < at) return sleepsUntil(week, at)
  await passes(week, MINUTE)
}

/** On the home page, as long as it offers that. */
async function says(week: Week, visit: Visit, what: 'arrive' | 'depart'): Promise<void> {
  const { getTodayList, reportsOf } = await import('./hands.ts')
  const stop = getTodayList()?.weekDayItems.find(({ JobID }) => JobID === visit.place.JobID)
  const report = stop && reportsOf(stop).find(({ name }) => name === `home.${what}`)
  if (!report) return
  void report.act()
  await passes(week, 10 * SECOND)
  tell(week, `he says himself: ${what}`)
  if (what === 'arrive') visit.saidArrival = Date.now()
  else visit.saidDeparture = Date.now()
}

/** For the last miles and the first minutes there, the phone has no satellites. */
async function drivesUnderRoof(week: Week, { lat, lon }: Spot): Promise<void> {
  const way = lat - week.spot.lat
  if (Math.abs(way) > LAST_MILES) await drivesTo(week, { lat: lat - Math.sign(way) * LAST_MILES, lon })
  tell(week, 'no satellites')
  week.app.phone.position.trouble = 'no fix'
  await drivesTo(week, { lat, lon })
}

export async function visits(week: Week, day: number, place: Known, until?: number): Promise<void> {
  const { random } = week
  const isRoofed = random.chance(15)
  await (isRoofed ? drivesUnderRoof : drivesTo)(week, place.door)
  const visit: Visit = { day, place, arrivedAt: Date.now(), leftAt: 0 }
  week.visits.push(visit)
  tell(week, `arrives at ${place.JobName}`)
  await passes(week, MINUTE)
  const isWrong = place.JobName.includes('elsewhere')
  if (isRoofed || random.chance(isWrong ? 80 : 15)) await says(week, visit, 'arrive')
  await happens(week)
  week.app.phone.position.trouble = undefined
  const stay = until ? until - Date.now() : (5 + random.below(10)) * MINUTE
  await passes(week, stay)
  if (random.chance(isWrong ? 50 : 15)) await says(week, visit, 'depart')
  visit.leftAt = Date.now()
  tell(week, `leaves ${place.JobName}`)
}

export async function happens(week: Week): Promise<void> {
  const { random, carrier } = week
  if (random.chance(15)) await isKilled(week)
  if (random.chance(20)) {
    week.isOffline = !week.isOffline
    tell(week, week.isOffline ? 'no network' : 'the network is back')
    carrier.suffer(week.isOffline ? { kind: 'down', times: Infinity } : undefined)
  }
}

/** What he is to do today, as his office has said by now, in its order. */
const errands = ({ planned }: Week, day: number) =>
  planned
    .filter((plan) => plan.day === day)
    .flatMap(({ stops }) => stops)
    .toSorted((one, other) => one.due.localeCompare(other.due))
    .map(({ place }) => place as Known)

async function takesBreak(week: Week): Promise<void> {
  tell(week, 'he takes a break')
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, HOUR / 2)
  await week.app.setCurrentDuty(ON_DUTY)
}

export async function worksDay(week: Week): Promise<void> {
  const { random } = week
  const today = todayMidnight()
  const midnight = dayDelta(today, 1)
  if (!week.plans.some(({ day }) => day >= midnight) && !week.planned.some(({ day }) => day >= midnight))
    week.plans.push(...plansFrom(midnight, week.edition, random))
  await sleepsUntil(week, today + 7 * HOUR)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 2 * MINUTE)

  // Whoever has no plan yet waits for one in the yard.
  while (week.plans.some(({ day }) => day === today)) await passes(week, MINUTE)

  const done = new Set<number>()
  const next = () => errands(week, today).find(({ JobID }) => !done.has(JobID))
  const isLate = random.chance(30)
  for (let place = next(); place; place = next()) {
    done.add(place.JobID)
    const isLast = !next()
    // Yesterday's farms are today's, too.
    const isOverdue = isLast && isLate && week.edition !== 'farms' && random.chance(50)
    if (isLast && isLate) {
      await drivesTo(week, HOME)
      await sleepsUntil(week, midnight - (isOverdue ? 3 * MINUTE : HOUR))
      if (isOverdue && random.chance(30)) await takesBreak(week)
    }
    await visits(week, today, place, isLast && isLate && !isOverdue ? midnight + HOUR / 2 : undefined)
    await happens(week)
  }
  await drivesTo(week, HOME)
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, 2 * MINUTE)
  if (Date.now() < midnight) {
    await sleepsUntil(week, midnight - 5 * MINUTE)
    await passes(week, 15 * MINUTE)
  }
}

/** All is well again, and the phone has had time to send what waits. */
export async function rests(week: Week): Promise<void> {
  week.isOffline = false
  week.carrier.suffer()
  if (week.app.life.isDead()) await switchOn(week)
  await passes(week, 12 * MINUTE)
}
