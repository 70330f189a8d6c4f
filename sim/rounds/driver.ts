// What a driver does on his rounds: like most, he has the phone tell where he was, and says it himself when he thinks of it.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { changesPlan, errandsOf } from './changes.ts'
import { does } from './habits.ts'
import { type Errand, HOME, type Known, placesOf, plansFrom, type Spot } from './office.ts'
import {
  isKilled,
  isOnAgain,
  passes,
  setNetwork,
  sleepsUntil,
  switchesOff,
  tell,
  type Visit,
  type Week,
} from './week.ts'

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
  const visit = week.visits.at(-1)
  if (visit && !visit.leftAt) {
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

/** On the home page: of two lines with one address, the first that he isn't done with. False where it doesn't offer that. */
export async function presses({ app }: Week, what: Report, { JobID }: Known, day?: number): Promise<boolean> {
  if (app.life.isDead()) return false
  const { getTodayList, reportsOf } = await import('./hands.ts')
  const isMeant = ({ routeDay }: { routeDay: number }) => day === undefined || routeDay === day
  const stops = getTodayList()?.weekDayItems.filter((item) => item.JobID === JobID && isMeant(item)) ?? []
  const lines = stops.map((stop) =>
    reportsOf(stop).map(({ name, act }) => ({ name: name.split('.')[1], act })),
  )
  const offers = (report: Report) => (line: (typeof lines)[number]) =>
    line.some(({ name }) => name === report)
  const line =
    what === 'undo'
      ? lines.findLast(offers(what))
      : lines.find((line) => offers('arrive')(line) || offers('depart')(line))
  const button = line?.find(({ name }) => name === what)
  void button?.act()
  return button !== undefined
}

export async function taps(week: Week, what: Report, place: Known, day?: number): Promise<boolean> {
  if (!(await presses(week, what, place, day))) return false
  await passes(week, 10 * SECOND)
  tell(week, `he taps "${what}" of ${place.JobName}`)
  return true
}

/** As long as the home page offers it. */
export async function says(week: Week, visit: Visit, what: 'arrive' | 'depart'): Promise<void> {
  const isSaid = await taps(week, what, visit.place, visit.day)
  if (what === 'arrive') visit.isRefused = !isSaid && (await isExpected(week, visit))
  if (!isSaid) return
  if (what === 'arrive') visit.saidArrival = Date.now()
  else visit.saidDeparture = Date.now()
}

/** The phone knows more stops there than he has been to, and has none of them as reached. */
async function isExpected(week: Week, { place, day }: Visit): Promise<boolean> {
  if (week.app.life.isDead()) return false
  const { isArrived, jobList } = await import('./hands.ts')
  const stops = jobList.joblistAll.filter(({ JobID, routeDay }) => JobID === place.JobID && routeDay === day)
  const been = week.visits.filter(
    (visit) => visit.leftAt && visit.place.JobID === place.JobID && visit.day === day,
  )
  return stops.length > been.length && !stops.some(isArrived)
}

/** He is there from now on. */
export function arrives(week: Week, visit: Visit): void {
  visit.arrivedAt = Date.now()
  week.visits.push(visit)
  tell(week, `arrives at ${visit.place.JobName}`)
}

export const visitOf = (place: Known, day = todayMidnight()): Visit => ({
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

/** He is nearly there, and the light is red. */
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
async function comesUnderRoof(week: Week, place: Known, day: number): Promise<Visit> {
  const { lat, lon } = place.door
  const way = lat - week.spot.lat
  if (Math.abs(way) > LAST_MILES) await drivesTo(week, { lat: lat - Math.sign(way) * LAST_MILES, lon })
  tell(week, 'no satellites')
  week.app.phone.position.trouble = 'no fix'
  week.roofs.push({ from: Date.now(), until: Date.now() })
  return comesTo(week, place, day)
}

/** He sees his slip after a while. */
export async function takesBack(week: Week, place: Known, ms: number, day?: number): Promise<void> {
  await passes(week, ms)
  if (!(await taps(week, 'undo', place, day)))
    tell(week, `he can't take back what he said of ${place.JobName}`)
}

export async function visits(week: Week, { day, place, due }: Errand, until?: number): Promise<void> {
  const { random, edition } = week
  const isWrong = place.JobName.includes('elsewhere')
  const isRoofed = does(week, 'underRoof')
  // Where the list has the door wrong, nobody could tell a halt before it from one there.
  const tapsEarly = !isRoofed && !isWrong && does(week, 'tapsEarly')
  const visit = await (isRoofed
    ? comesUnderRoof(week, place, day)
    : tapsEarly
      ? comesToAfterTap(week, place, edition === 'farms' ? 2500 : 600, day)
      : comesTo(week, place, day))
  await passes(week, (does(week, 'tapsLate') ? 5 : 1) * MINUTE)
  if (isRoofed || (isWrong ? random.chance(80) : does(week, 'saysArrival'))) await says(week, visit, 'arrive')
  else if (does(week, 'tapsWrongLine')) await slips(week, visit)
  if (visit.saidArrival && does(week, 'tapsTwice')) await tapsTwice(week, visit)
  await happens(week)
  if (!week.isOff) week.app.phone.position.trouble = undefined
  if (until) await staysOverMidnight(week, until, due > '20')
  else await passes(week, (5 + random.below(10)) * MINUTE)
  if (isWrong ? random.chance(50) : does(week, 'saysDeparture')) await saysDeparture(week, visit)
}

async function staysOverMidnight(week: Week, until: number, isHub: boolean): Promise<void> {
  if (does(week, 'isOffAtNight')) switchesOff(week, until + HOUR / 2)
  await passes(week, until - Date.now())
  // Elsewhere he might be due in the morning, and nobody could tell both visits apart.
  if (isHub && does(week, 'sleepsThere')) await sleepsUntil(week, until + 5 * HOUR)
}

/** A little before he rolls, or at the first red light. */
async function saysDeparture(week: Week, visit: Visit): Promise<void> {
  if (does(week, 'tapsLate')) await drivesTo(week, { ...week.spot, lat: week.spot.lat - 300 / METERS })
  await says(week, visit, 'depart')
  await passes(week, (week.random.below(3) * MINUTE) / 2)
}

/** By the second time "Depart" stands there. */
export async function tapsTwice(week: Week, { place, day }: Visit): Promise<void> {
  if (await taps(week, 'depart', place, day)) await takesBack(week, place, MINUTE, day)
}

/** His finger is one line off. */
async function slips(week: Week, { day, place }: Visit): Promise<void> {
  const others = errandsOf(week, day).filter((errand) => errand.place.JobID !== place.JobID)
  if (others.length === 0) return
  const wrong = week.random.oneOf(others).place
  if (await taps(week, 'arrive', wrong)) await takesBack(week, wrong, (1 + week.random.below(5)) * MINUTE)
}

export async function happens(week: Week): Promise<void> {
  const { random } = week
  if (random.chance(15)) await isKilled(week)
  if (does(week, 'isOff')) switchesOff(week, Date.now() + HOUR)
  if (random.chance(20)) setNetwork(week, week.isOffline)
}

/** A phone that was off may have him rest since then. */
async function looksAtDuty({ app, isOff }: Week): Promise<void> {
  if (!isOff && app.duty.currentDuty !== ON_DUTY) await app.setCurrentDuty(ON_DUTY)
}

async function takesBreak(week: Week): Promise<void> {
  tell(week, 'he takes a break')
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, HOUR / 2)
  await week.app.setCurrentDuty(ON_DUTY)
}

/** An edition that knows the present route only would never hear tomorrow what was entered today. */
async function comesHome(week: Week): Promise<void> {
  await drivesTo(week, HOME)
  if (week.edition === 'plain') setNetwork(week, true)
}

/** Where he goes every night, in a fleet that has such a hub. */
export const hubOf = (week: Week): Known | undefined =>
  does(week, 'hasHub') ? week.random.oneOf(placesOf(week.edition)) : undefined

export async function worksDay(week: Week, hub?: Known): Promise<void> {
  const { random } = week
  const today = todayMidnight()
  const midnight = dayDelta(today, 1)
  if (!week.plans.some(({ day }) => day >= midnight) && !week.plannedDays.has(midnight))
    week.plans.push(...plansFrom(midnight, week, hub))
  await sleepsUntil(week, today + 7 * HOUR)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 2 * MINUTE)

  // Whoever has no plan yet waits for one in the yard.
  while (week.plans.some(({ day, isTold }) => day === today && !isTold)) await passes(week, MINUTE)

  const done = new Set<Errand>()
  const ahead = () => errandsOf(week, today).filter((errand) => !done.has(errand) && !errand.isCopy)
  const told = () => week.plans.filter(({ day }) => day === today).flatMap(({ stops }) => stops)
  const next = () => ahead()[0] ?? told().find((errand) => !done.has(errand))
  const isLate = does(week, 'isLate')
  for (let errand = next(); errand; errand = next()) {
    done.add(errand)
    const isAtNight = errand.due > '20'
    const isLast = isAtNight || (!next() && isLate)
    const isOverdue = isLast && random.chance(50)
    if (isLast) {
      await comesHome(week)
      await sleepsUntil(week, midnight - (isOverdue ? 3 * MINUTE : HOUR))
      if (isOverdue && !week.isOff && random.chance(30)) await takesBreak(week)
    }
    if (errand.place.door.lat === week.spot.lat) continue
    await looksAtDuty(week)
    await visits(week, errand, isLast && !isOverdue ? midnight + HOUR / 2 : undefined)
    await happens(week)
    if (does(week, 'planChanges')) changesPlan(week, ahead())
  }
  await comesHome(week)
  await isOnAgain(week)
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, 2 * MINUTE)
  if (Date.now() < midnight) {
    if (does(week, 'isOff')) switchesOff(week, midnight + HOUR)
    await sleepsUntil(week, midnight - 5 * MINUTE)
    await passes(week, 15 * MINUTE)
  }
}
