// How a driver moves, and what he taps.
import { build } from '../../src/core/build.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import type { Known } from './office.ts'
import { beside, between, metersApart, type Spot } from './roads.ts'
import { passes, sleepsUntil, tell, type Visit, type Week } from './week.ts'

/** Metres a second: on the road, and in a yard. */
const SPEED = 18
const CREEPING = 1.5
const YARD = 45
/** Metres a second, each second. */
const BRAKES = 1.2
const LAST_MILES = 3000

/** He drives straight there. Some creep up to the door, others brake before it as one does in town. */
export async function drivesTo(week: Week, to: Spot, isBrisk = week.isBrisk): Promise<void> {
  const from = week.spot
  const way = metersApart(from, to)
  if (way < 1) return
  leaves(week)
  let gone = 0
  const goes = async (speed: number, meters: number, seconds = Math.max(1, Math.ceil(meters / speed))) => {
    const [since, until] = [gone, gone + meters]
    week.speed = speed
    await passes(week, seconds * SECOND, (share) =>
      between(from, to, (since + (until - since) * share) / way),
    )
    gone = until
  }
  const yard = isBrisk ? 0 : Math.min(YARD, way / 2)
  if (yard) await goes(CREEPING, yard)
  const top = Math.min(SPEED, Math.sqrt(way * BRAKES))
  const braking = yard || top ** 2 / 2 / BRAKES
  if (way - braking > gone) await goes(top, way - braking - gone)
  if (yard) await goes(CREEPING, yard)
  else
    for (let speed = top - BRAKES; speed > 0; speed -= BRAKES)
      await goes(speed, Math.min(speed + BRAKES / 2, way - gone), 1)
  week.speed = 0
  week.spot = to
  week.halts.push({ spot: to, came: Date.now(), left: 0 })
  await passes(week, SECOND)
}

/** He rolls off: his visit is over, if he was at a customer. */
function leaves(week: Week): void {
  week.halts.at(-1)!.left = Date.now()
  for (const visit of week.visits) {
    if (visit.leftAt) continue
    visit.leftAt = Date.now()
    tell(week, `leaves ${visit.place.JobName}`)
  }
}

/** What the buttons say. The last one stands there if the app has noticed the visit by itself. */
const BUTTONS = { arrive: ['Arrive'], depart: ['Depart'], undo: ['Tapped by mistake', 'I was not here'] }
type Report = keyof typeof BUTTONS
/** He knows by the times which visit is meant. */
const SOON = 5 * MINUTE

/**
 * The driver presses a button of a stop on the home page. If the address stands there twice, on the first line that he isn't done
 * with. He takes back what isn't true, if the page has any such visit. False if it has no such button.
 */
export async function presses(
  { app, visits }: Week,
  what: Report,
  { JobID }: Known,
  day?: number,
): Promise<boolean> {
  if (app.life.isDead()) return false
  const { getTodayList, jobList, reportsOf } = await import('./hands.ts')
  // For a load that he brings on another day, he leafs to its page, where there is one.
  const page =
    build.server40 && day ? jobList.daylist.find(({ routeDay }) => routeDay === day) : getTodayList()
  const isMeant = (item: { JobID: number; routeDay: number }) =>
    item.JobID === JobID && (day === undefined || item.routeDay === day)
  const isTrue = ({ ItemArrive }: { ItemArrive: number }) =>
    visits.some(({ place, arrivedAt }) => place.JobID === JobID && Math.abs(arrivedAt - ItemArrive) < SOON)
  const items = page?.weekDayItems.filter(isMeant) ?? []
  const wrong = items.filter((item) => item.ItemArrive > 0 && !isTrue(item))
  const lines = (what === 'undo' && wrong.length > 0 ? wrong : items).map(reportsOf)
  const isOpen = ({ name }: { name: string }) => name === 'Arrive' || name === 'Depart'
  const line = what === 'undo' ? lines.flat() : lines.find((reports) => reports.some(isOpen))
  const button = line?.findLast(({ name }) => BUTTONS[what].includes(name))
  void button?.act()
  return button !== undefined
}

export async function taps(week: Week, what: Report, place: Known, day?: number): Promise<boolean> {
  if (!(await presses(week, what, place, day))) return false
  await passes(week, 10 * SECOND)
  tell(week, `he taps "${what}" of ${place.JobName}`)
  return true
}

/** The driver says that he has arrived or left, if the home page offers it. */
export async function says(week: Week, visit: Visit, what: 'arrive' | 'depart'): Promise<void> {
  const { place, day } = visit
  let isSaid = await taps(week, what, place, day)
  if (!isSaid && what === 'arrive' && (await isExpected(week, visit))) {
    // The app believes that he was there before, perhaps twice. He takes that back.
    while (!isSaid && (await taps(week, 'undo', place, day))) isSaid = await taps(week, 'arrive', place, day)
    visit.isRefused = !isSaid
  }
  if (!isSaid) return
  if (what === 'arrive') visit.saidArrival = Date.now()
  else visit.saidDeparture = Date.now()
}

/**
 * Whether the phone should have offered "Arrive": it knows a stop there to which the driver hasn't been, and has none as reached. The plain
 * edition lists today's stops only: it has to notice by itself that he brings a load of tomorrow.
 */
async function isExpected(week: Week, { place, day }: Visit): Promise<boolean> {
  if (week.app.life.isDead() || (!build.server40 && day > todayMidnight())) return false
  const { isArrived, jobList } = await import('./hands.ts')
  const stops = jobList.joblistAll.filter(({ JobID, routeDay }) => JobID === place.JobID && routeDay === day)
  const been = week.visits.filter(
    (visit) => visit.leftAt && visit.place.JobID === place.JobID && visit.day === day,
  )
  return stops.length > been.length && !stops.some(isArrived)
}

function arrives(week: Week, visit: Visit): void {
  visit.arrivedAt = week.halts.at(-1)!.came
  week.visits.push(visit)
  tell(week, `arrives at ${visit.place.JobName}`)
}

const visitOf = (place: Known, day = todayMidnight()): Visit => ({
  day,
  place,
  arrivedAt: 0,
  leftAt: 0,
})

export async function comesTo(week: Week, place: Known, day?: number): Promise<Visit> {
  const visit = visitOf(place, day)
  await drivesTo(week, place.door)
  arrives(week, visit)
  return visit
}

/** On his way there, so many metres before the door. */
export const before = ({ spot }: Week, { door }: Pick<Known, 'door'>, meters: number): Spot =>
  between(door, spot, Math.min(0.5, meters / (metersApart(door, spot) || 1)))

/** The driver taps "Arrive" at a red light, so many metres before the door. */
export async function comesToAfterTap(
  week: Week,
  place: Known,
  meters: number,
  day?: number,
): Promise<Visit> {
  const visit = visitOf(place, day)
  await drivesTo(week, before(week, place, meters))
  tell(week, `halts ${meters} m before ${place.JobName}`)
  await says(week, visit, 'arrive')
  await passes(week, MINUTE / 2)
  await drivesTo(week, place.door)
  arrives(week, visit)
  return visit
}

/** For the last miles and the first minutes there, the phone has no satellites. */
export async function comesUnderRoof(week: Week, place: Known, day: number): Promise<Visit> {
  if (metersApart(place.door, week.spot) > LAST_MILES) await drivesTo(week, before(week, place, LAST_MILES))
  tell(week, 'no satellites')
  week.app.phone.position.trouble = 'no fix'
  week.roofs.push({ from: Date.now(), until: Date.now() })
  return comesTo(week, place, day)
}

/** The driver notices his slip after a while, and takes it back. */
export async function takesBack(week: Week, place: Known, ms: number, day?: number): Promise<void> {
  await passes(week, ms)
  if (!(await taps(week, 'undo', place, day)))
    tell(week, `he can't take back what he said of ${place.JobName}`)
}

/** The driver taps twice. By the second time, "Depart" stands where "Arrive" was. */
export async function tapsTwice(week: Week, { place, day }: Visit): Promise<void> {
  if (await taps(week, 'depart', place, day)) await takesBack(week, place, MINUTE, day)
}

/** Metres by which a standing phone is off. */
const DRIFT = 4

/** Minutes after which he lays his phone aside, and it sleeps until he rolls on. */
const AT_HAND = 7

export async function stands(week: Week, minutes: number): Promise<void> {
  const { spot } = week
  const off = () => (week.random.below(201) / 100 - 1) * DRIFT
  await passes(week, Math.min(minutes, AT_HAND) * MINUTE, () => beside(spot, off(), off()))
  week.spot = spot
  if (minutes > AT_HAND) await sleepsUntil(week, Date.now() + (minutes - AT_HAND) * MINUTE)
}

/** He halts where he has nothing to deliver. */
export async function halts(week: Week, spot: Spot, minutes: number, what: string): Promise<void> {
  await drivesTo(week, spot)
  tell(week, `${what}, for ${Math.round(minutes)} minutes`)
  await stands(week, minutes)
}
