// What a driver does on his rounds: like most, he has the phone tell where he was, and says it himself when he thinks of it.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { changesPlan, errandsOf } from './changes.ts'
import {
  comesTo,
  comesToAfterTap,
  comesUnderRoof,
  drivesTo,
  METERS,
  says,
  takesBack,
  taps,
  tapsTwice,
} from './driver.ts'
import { does } from './habits.ts'
import { type Errand, HOME, type Known, placesOf, plansFrom } from './office.ts'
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

export async function visits(week: Week, { day, place, due }: Errand, until?: number): Promise<void> {
  const { random, edition } = week
  const isWrong = place.JobName.includes('elsewhere')
  const isRoofed = does(week, 'underRoof')
  // At a customer who is listed elsewhere, no phone could tell a halt before the door from one at it.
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
  // If he slept at a place where he is due in the morning, no phone could tell the two visits apart.
  if (isHub && does(week, 'sleepsThere')) await sleepsUntil(week, until + 5 * HOUR)
}

/** The driver taps "Depart" a little before he rolls, or at the first red light. */
async function saysDeparture(week: Week, visit: Visit): Promise<void> {
  if (does(week, 'tapsLate')) await drivesTo(week, { ...week.spot, lat: week.spot.lat - 300 / METERS })
  await says(week, visit, 'depart')
  await passes(week, (week.random.below(3) * MINUTE) / 2)
}

/** The driver's finger is one line off. */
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

/** A phone that was off may have put the driver off duty meanwhile. */
async function looksAtDuty({ app, isOff }: Week): Promise<void> {
  if (!isOff && app.duty.currentDuty !== ON_DUTY) await app.setCurrentDuty(ON_DUTY)
}

async function takesBreak(week: Week): Promise<void> {
  tell(week, 'he takes a break')
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, HOUR / 2)
  await week.app.setCurrentDuty(ON_DUTY)
}

/** Home has a network: a plain edition hears today's late entries only today. */
async function comesHome(week: Week): Promise<void> {
  await drivesTo(week, HOME)
  if (week.edition === 'plain') setNetwork(week, true)
}

/** The place where the driver ends every night, if his fleet has such a hub. */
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
  const ahead = () => errandsOf(week, today).filter((errand) => !done.has(errand) && !errand.copyOf)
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
