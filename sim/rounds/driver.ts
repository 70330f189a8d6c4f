// How a driver moves, and what he taps.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import type { Known, Spot } from './office.ts'
import { passes, tell, type Visit, type Week } from './week.ts'

/** Metres a second. */
const SPEED = 18
export const METERS = 111_200
const LAST_MILES = 3000 / METERS
/** Metres. A driver who halts again so near the door, to park or at a red light, hasn't left. */
const GROUND = 320
/** Between road and door. */
const YARD = { seconds: 30, speed: 1.5 }

export async function drivesTo(week: Week, to: Spot): Promise<void> {
  const from = week.spot
  const meters = (to.lat - from.lat) * METERS
  if (Math.abs(meters) < 1) return
  const visit = week.visits.at(-1)
  if (visit && !visit.leftAt && Math.abs(to.lat - visit.place.door.lat) * METERS > GROUND) {
    visit.leftAt = Date.now()
    tell(week, `leaves ${visit.place.JobName}`)
  }
  const yard = (Math.sign(meters) * YARD.seconds * YARD.speed) / METERS
  await rolls(week, from.lat + yard, YARD.speed, YARD.seconds * SECOND)
  await rolls(week, to.lat - yard, SPEED, Math.ceil(Math.abs(meters) / SPEED / 10) * STEP)
  await rolls(week, to.lat, YARD.speed, YARD.seconds * SECOND)
}

const STEP = 10 * SECOND

async function rolls(week: Week, to: number, speed: number, ms: number): Promise<void> {
  const { lat, lon } = week.spot
  week.speed = speed
  await passes(week, ms, (share) => ({ lat: lat + (to - lat) * share, lon }))
  week.speed = 0
}

type Report = 'arrive' | 'depart' | 'undo'

/**
 * The driver presses a button of a stop on the home page. If the address stands there twice, on the first line that he isn't done
 * with. False if the page has no such button.
 */
export async function presses({ app }: Week, what: Report, { JobID }: Known, day?: number): Promise<boolean> {
  if (app.life.isDead()) return false
  const { getTodayList, reportsOf } = await import('./hands.ts')
  const isMeant = (item: { JobID: number; routeDay: number }) =>
    item.JobID === JobID && (day === undefined || item.routeDay === day)
  const lines = getTodayList()?.weekDayItems.filter(isMeant).map(reportsOf) ?? []
  const isOpen = ({ name }: { name: string }) => name === 'home.arrive' || name === 'home.depart'
  const line = what === 'undo' ? lines.flat() : lines.find((reports) => reports.some(isOpen))
  const button = line?.findLast(({ name }) => name === `home.${what}`)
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
  const isSaid = await taps(week, what, visit.place, visit.day)
  if (what === 'arrive') visit.isRefused = !isSaid && (await isExpected(week, visit))
  if (!isSaid) return
  if (what === 'arrive') visit.saidArrival = Date.now()
  else visit.saidDeparture = Date.now()
}

/** Whether the phone should have offered "Arrive": it knows a stop there to which the driver hasn't been, and has none as reached. */
async function isExpected(week: Week, { place, day }: Visit): Promise<boolean> {
  if (week.app.life.isDead()) return false
  const { isArrived, jobList } = await import('./hands.ts')
  const stops = jobList.joblistAll.filter(({ JobID, routeDay }) => JobID === place.JobID && routeDay === day)
  const been = week.visits.filter(
    (visit) => visit.leftAt && visit.place.JobID === place.JobID && visit.day === day,
  )
  return stops.length > been.length && !stops.some(isArrived)
}

function arrives(week: Week, visit: Visit): void {
  visit.arrivedAt = Date.now()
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

const before = ({ spot }: Week, { door }: Known, meters: number): Spot => ({
  lat: door.lat - (Math.sign(door.lat - spot.lat) * meters) / METERS,
  lon: door.lon,
})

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
  const { lat, lon } = place.door
  const way = lat - week.spot.lat
  if (Math.abs(way) > LAST_MILES) await drivesTo(week, { lat: lat - Math.sign(way) * LAST_MILES, lon })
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
