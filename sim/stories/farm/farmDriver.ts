// A week of a farm driver, who often looks at one day while he changes another.
import { onTestFailed, vi } from 'vitest'
import { build, buildOf } from '../../../src/core/build.ts'
import { DEFAULTS } from '../../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../../../src/core/time/clock.ts'
import { wait } from '../../../src/core/time/timers.ts'
import { timezoneList } from '../../../src/records/app/timezoneList.ts'
import { openCarrier } from '../../carrier/carrier.ts'
import { SOURCE } from '../../carrier/places.ts'
import { randomFrom } from '../../random.ts'
import { type App, newHandset, startApp } from '../../restart/startApp.ts'
import { steppedTime } from '../../time.ts'

const [, , CENTRAL] = timezoneList
const DAYS = 6

export type Week = Awaited<ReturnType<typeof beginWeek>>
/** The names of each day's sources. */
export type Sources = Record<number, string[]>

export async function beginWeek(seed: number) {
  const edition = { agriculture: 1 } as const
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition: { ...DEFAULTS.edition, ...edition } })
  Object.assign(build, buildOf(edition))
  setHomeTimeZone(-6, false)
  const time = steppedTime('2026-06-10T09:00')
  const carrier = openCarrier()
  const week = {
    ...{ time, carrier, handset: newHandset(), random: randomFrom(seed), story: [] as string[] },
    app: undefined as unknown as App,
    /** How long each answer of the carrier takes, in ms. */
    lateBy: 0,
    unlocks: true,
    isAtWizard: false,
    wanted: {} as Sources,
    /** What the driver's last tap should make of the sources of a day. */
    meant: undefined as { day: number; names: string[] } | undefined,
    /** Whether the app may be killed or the phone full now, so that an entry may be lost. */
    isUncertain: false,
    /** For each stop's id, the check numbers that the carrier may hold. */
    checks: new Map<number, string[]>(),
    hands: () => import('./hands.ts'),
  }
  onTestFailed(() => console.log(week.story.join('\n')))
  vi.spyOn(console, 'debug').mockReturnValue()
  await switchOn(week)
  void week.app.signIn(carrier.driver('Dale'))
  await time.passes(SECOND)
  week.app.choosesZone(CENTRAL)
  await time.passes(3 * MINUTE)
  week.wanted = await onPhone(week)
  return week
}

export async function switchOn(week: Pick<Week, 'app' | 'handset' | 'carrier' | 'lateBy' | 'time'>) {
  week.app = await startApp(week.handset, week.carrier)
  const { http } = week.app.phone
  const { server } = http
  http.server = async (url, body) => {
    const answer = await server(url, body)
    if (week.lateBy > 0) await wait(week.lateBy)
    return answer
  }
  await week.time.passes(MINUTE)
}

/** All troubles end. An app that was to be killed later is killed now, and starts again. */
export async function recovers(week: Week): Promise<void> {
  const { app, carrier, time } = week
  carrier.suffer()
  week.lateBy = 0
  app.life.refusesWrites(0)
  if (app.life.isDoomed()) {
    app.life.ends()
    await switchOn(week)
  }
  await time.passes(2 * MINUTE)
}

export const days = () => Array.from({ length: DAYS }, (_, back) => dayDelta(todayMidnight(), -back))

const byDay = (namesOf: (day: number) => string[]): Sources =>
  Object.fromEntries(days().map((day) => [day, namesOf(day).toSorted()]))

export async function onPhone({ hands }: Pick<Week, 'hands'>): Promise<Sources> {
  const { sourcesOf } = await hands()
  return byDay((day) => sourcesOf(day).map(({ JobName }) => JobName))
}

export function atCarrier({ carrier }: Week): Sources {
  const items = carrier.holdings.routes[carrier.driver('Dale').id]
  const isOf = (day: number) => (item: (typeof items)[number]) =>
    item.routeDay === day && item.JobLocationBased === SOURCE
  return byDay((day) => items.filter(isOf(day)).map(({ JobName }) => JobName))
}
