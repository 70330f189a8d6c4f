// A driver, his phone and his office, as they stand at one moment of a week.
import { onTestFailed, onTestFinished, vi } from 'vitest'
import { build, buildOf, type EditionFlags } from '../../src/core/build.ts'
import { DEFAULTS } from '../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import type { Random } from '../random.ts'
import { type App, newHandset, startApp } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'
import { timeText } from '../weeks/week.ts'
import { type Edition, type Errand, type Known, type Plan, TERMINAL } from './office.ts'
import { HOME, type Spot } from './roads.ts'

const [, , CENTRAL] = timezoneList
const FLAGS: Record<Edition, Partial<EditionFlags>> = {
  plain: {},
  farms: { agriculture: 1 },
  'short haul': { waste: 1 },
}
export const EDITIONS = Object.keys(FLAGS) as Edition[]

/** Where the driver really was, and what he said of it himself. */
export type Visit = {
  /** The day of whose plan it is. */
  day: number
  place: Known
  arrivedAt: number
  /** 0 while he is there. */
  leftAt: number
  saidArrival?: number
  saidDeparture?: number
  /** What was odd about it. */
  how?: string
  /** If he began his day there: from when he was up until he was on duty. */
  morning?: Morning
  /** The phone had a stop for it, but offered no "Arrive". */
  isRefused?: boolean
}

export type Morning = { from: number; until: number }

export type Halt = { spot: Spot; came: number; left: number }

export type Week = Awaited<ReturnType<typeof beginWeek>>

/** `stops`: where the office sends him on the first day. */
export async function beginWeek(
  edition: Edition,
  random: Random,
  town: Known[],
  stopsOf: (today: number) => Errand[],
) {
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...FLAGS[edition] } })
  Object.assign(build, buildOf(FLAGS[edition]))
  onTestFinished(() => {
    vi.unstubAllGlobals()
    Object.assign(build, buildOf())
  })
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-08T06:00')
  const carrier = openCarrier()
  carrier.holdings.isRegular = false
  carrier.holdings.places.push(...town, TERMINAL)
  const today = todayMidnight()
  const week = {
    ...{ edition, time, carrier, driver: carrier.driver('Dale'), random, town },
    ...{ handset: newHandset(), app: undefined as unknown as App },
    ...{ spot: HOME as Spot, speed: 0, isBrisk: false },
    /** Wherever the truck stood. */
    halts: [{ spot: HOME, came: Date.now(), left: 0 }] as Halt[],
    /** From when he is up until he is on duty; 0 until then. */
    morning: { from: Date.now(), until: 0 } as Morning,
    mornings: [] as Morning[],
    /** What the office still has to enter. */
    plans: [
      {
        at: Date.now(),
        day: today,
        stops: stopsOf(today),
        name: 'before he signs in',
      },
    ] as Plan[],
    /** The days of which it has said something. */
    plannedDays: new Set<number>(),
    /** Where the office sends the driver, as entered by now. */
    errands: [] as Errand[],
    visits: [] as Visit[],
    isOffline: false,
    /** When the phone had no network. The last period may still run. */
    offline: [] as { from: number; until: number }[],
    /** When the phone was off. The last period may still run. */
    dark: [] as { from: number; until: number }[],
    isOff: false,
    /** The phone has just been switched on, and lies in his hand. */
    looksUntil: 0,
    /** When the phone had no satellites. */
    roofs: [] as { from: number; until: number }[],
    story: [`The ${edition} edition`],
  }
  onTestFailed(() => console.log(week.story.join('\n')))
  vi.spyOn(console, 'debug').mockReturnValue()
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

async function start(week: Week): Promise<void> {
  week.app = await startApp(week.handset, week.carrier)
  week.app.phone.network.switchTo('4g')
}

export async function switchOn(week: Week): Promise<void> {
  await start(week)
  await passes(week, MINUTE)
}

/** The phone ends the app in the middle of what it does, as for a call or an update. The driver starts it again. */
export async function isKilled(week: Week): Promise<void> {
  if (week.isOff) return
  week.app.life.endsAfter(1 + week.random.below(12), week.random.oneOf(['stored', 'lost']))
  await passes(week, 20 * SECOND)
  tell(week, `the app was killed${week.app.life.isDead() ? '' : ' while it did nothing'}`)
  week.app.life.ends()
  await switchOn(week)
}

/** The battery is empty, and he has no cable. Half a minute before, he had one. */
export function switchesOff(week: Week, until: number): void {
  if (week.isOff || week.looksUntil > Date.now()) return
  tell(week, 'the phone is off')
  week.app.life.ends()
  week.isOff = true
  week.dark.push({ from: Date.now(), until })
}

export async function isOnAgain(week: Week): Promise<void> {
  while (week.isOff) await passes(week, MINUTE)
}

async function findsCable(week: Week): Promise<void> {
  await start(week)
  tell(week, 'the phone is on again')
  week.isOff = false
  week.looksUntil = Date.now() + MINUTE
  week.dark.at(-1)!.until = Date.now()
}

export function setNetwork(week: Week, isThere: boolean): void {
  if (week.isOffline !== isThere) return
  week.isOffline = !isThere
  if (isThere) week.offline.at(-1)!.until = Date.now()
  else week.offline.push({ from: Date.now(), until: Infinity })
  tell(week, isThere ? 'the network is back' : 'no network')
  week.carrier.suffer(isThere ? undefined : { kind: 'down', times: Infinity })
}

export function officeWorks(week: Week): void {
  const done = week.plans.filter(({ at }) => at <= Date.now())
  week.plans = week.plans.filter((plan) => !done.includes(plan))
  for (const { day, stops, name } of done) {
    const places = stops.map(({ place, due }) => `${place.JobName} at ${due}`).join(', ')
    tell(week, `the office plans ${dateText(day)} ${name}: ${places}`)
    if (stops.length > 0) enters(week, stops)
    week.plannedDays.add(day)
  }
}

/** The office enters these stops of one day. */
export function enters(
  { carrier, driver, errands }: Pick<Week, 'carrier' | 'driver' | 'errands'>,
  stops: Errand[],
) {
  const items = carrier.plans(driver, stops[0].day, stops)
  for (const [index, stop] of stops.entries()) stop.id = items[index].RouteDetailID
  errands.push(...stops)
}

const STEP = 10 * SECOND

/** Time passes. The phone is awake, unless it is off, and the driver answers what it asks. */
export async function passes(week: Week, ms: number, move?: (share: number) => Spot): Promise<void> {
  const [begin, end] = [Date.now(), Date.now() + ms]
  while (Date.now() < end) {
    const step = Math.min(STEP, end - Date.now())
    // On the road, the phone lies in the dark. The position service wakes it for a moment each time.
    if (week.isOff || (week.speed > 0 && Date.now() >= week.looksUntil)) week.time.sleeps(step)
    else await week.time.passes(step)
    if (move) week.spot = move((Date.now() - begin) / ms)
    officeWorks(week)
    if (week.isOff && Date.now() >= week.dark.at(-1)!.until) await findsCable(week)
    if (!week.app || week.app.life.isDead()) continue
    const { phone, prompt, modalButton } = week.app
    const { lat, lon } = week.spot
    if (phone.position.trouble && week.roofs.length > 0) week.roofs.at(-1)!.until = Date.now()
    const fix = { at: Date.now(), lat, lon, accuracyMeters: 6, headingDegrees: 0 }
    phone.position.moveTo({ ...fix, speedMetersPerSecond: week.speed })
    await week.time.settled()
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

/** The phone lies in the dark until the driver, or midnight, wakes it. */
export async function sleepsUntil(week: Week, at: number): Promise<void> {
  // He still looks at a phone that is just on.
  if (!week.isOff && week.looksUntil > Date.now()) await passes(week, week.looksUntil - Date.now())
  const isOn = week.isOff ? week.dark.at(-1)!.until : at
  const next = Math.min(at - MINUTE, isOn, ...week.plans.map((plan) => plan.at))
  if (next > Date.now()) week.time.sleeps(next - Date.now())
  officeWorks(week)
  // The phone is on again: the driver looks what he has missed.
  if (next === isOn && week.isOff) await passes(week, 5 * MINUTE)
  if (next < at - MINUTE) return sleepsUntil(week, at)
  await passes(week, Math.max(0, at - Date.now()))
}

/** All is well again, and the phone has had time to send what waits. */
export async function rests(week: Week): Promise<void> {
  setNetwork(week, true)
  await isOnAgain(week)
  if (week.app.life.isDead()) await switchOn(week)
  await passes(week, 12 * MINUTE)
}
