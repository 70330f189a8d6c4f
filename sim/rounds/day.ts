// What a driver does on his rounds.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { changesPlan, errandsOf, takesOffCopies } from './changes.ts'
import { drivesTo, halts, stands } from './driver.ts'
import { does } from './habits.ts'
import { ODDITIES } from './oddities.ts'
import { type Errand, type Known, plansFrom } from './office.ts'
import { beside, HOME, metersApart } from './roads.ts'
import { isOnAgain, passes, setNetwork, sleepsUntil, tell, type Week } from './week.ts'

const NAMES = Object.keys(ODDITIES) as (keyof typeof ODDITIES)[]
/** Metres. Who stands so near to two doors serves both. */
const ONE_BUILDING = 30

async function begins(week: Week): Promise<() => Promise<void>> {
  const goesOnDuty = async () => {
    const { duty } = await import('./hands.ts')
    // Nobody taps On Duty again while he works.
    if (duty.currentDuty !== ON_DUTY) await week.app.setCurrentDuty(ON_DUTY)
    week.morning.until ||= Date.now()
  }
  if (does(week, 'isAsleep')) {
    tell(week, 'drives off in Sleeper')
    await week.app.setCurrentDuty(SLEEPER)
  } else if (does(week, 'forgetsDuty')) tell(week, 'forgets On Duty')
  else {
    await goesOnDuty()
    tell(week, 'is on duty')
  }
  return goesOnDuty
}

/** At the place where he has slept, or has his truck: his visit begins with his work. */
async function visitsWhereHeIs(week: Week, { place, day }: Errand, minutes: number): Promise<void> {
  tell(week, `is at ${place.JobName} already`)
  const { came } = week.halts.at(-1)!
  const morning = came > week.morning.from ? undefined : week.morning
  week.visits.push({ day, place, arrivedAt: morning?.from ?? came, leftAt: 0, morning, how: 'where he is' })
  await stands(week, minutes)
}

/** What he still has to do: a load of yesterday that was late, and today's, also what the office has told him by phone only. */
function ahead(week: Week, today: number): Errand[] {
  const told = week.plans.filter(({ day, isTold }) => day === today && isTold).flatMap(({ stops }) => stops)
  return [...errandsOf(week, dayDelta(today, -1)), ...errandsOf(week, today), ...told].filter(
    ({ isDone, copyOf }) => !isDone && !copyOf,
  )
}

export async function worksDay(week: Week): Promise<void> {
  const { random, town } = week
  const today = todayMidnight()
  const midnight = dayDelta(today, 1)
  const bed = does(week, 'sleepsThere') ? random.oneOf(town) : undefined
  if (!week.plans.some(({ day }) => day >= midnight) && !week.plannedDays.has(midnight))
    week.plans.push(...plansFrom(midnight, week, bed))
  await sleepsUntil(week, today + 6 * HOUR + random.below(60) * MINUTE)
  // On the first day he is up when he signs in.
  if (week.morning.from < today) week.morning = { from: Date.now(), until: 0 }
  week.mornings.push(week.morning)
  week.isBrisk = does(week, 'isBrisk')
  const goesOnDuty = await begins(week)
  await stands(week, 1)
  const isWaiting = () => ahead(week, today).length === 0 && week.plans.some(({ day }) => day === today)
  while (isWaiting()) await stands(week, 10)
  const [first] = ahead(week, today)
  if (first && metersApart(first.place.door, week.spot) > 500) await stands(week, 5 + random.below(30))

  for (let next = ahead(week, today); next.length > 0; next = ahead(week, today)) {
    const isLast = next.length === 1
    const isAway = isLast && metersApart(next[0].place.door, HOME) > 1
    const canWait =
      isAway &&
      !isDueOn(week, midnight, next[0]) &&
      !isCarriedOn(week, midnight) &&
      !wasNextDoor(week, today, next[0])
    if (canWait && does(week, 'isDayLate')) {
      tell(week, 'leaves the last load for tomorrow')
      break
    }
    const errand = next[!isLast && next[0] !== first && does(week, 'swapsOrder') ? 1 : 0]
    if (isAway && does(week, 'isLate')) {
      await drivesTo(week, HOME)
      seesCopies(week, today)
      await sleepsUntil(week, midnight - 40 * MINUTE)
      await serves(week, errand, 45)
    } else await serves(week, errand, town.length > 20 ? 3 + random.below(7) : 6 + random.below(30))
    if (!week.isOff) await goesOnDuty()
    if (does(week, 'planChanges')) changesPlan(week, ahead(week, today))
  }
  const [early] = errandsOf(week, midnight)
  // Without a network, his phone may still have it among today's.
  const canBeEarly = early && !early.isDone && !isDueOn(week, today, early) && !week.isOffline
  if (canBeEarly && does(week, 'isDayEarly')) {
    tell(week, "brings tomorrow's first load today")
    await serves(week, early, 20)
  }
  seesCopies(week, today)
  await drivesTo(week, HOME)
  await stands(week, 10)
  await spendsNight(week, midnight, bed)
}

/** Nobody could tell for which of two loads a visit was. */
const isDueOn = (week: Week, day: number, { place }: Errand) =>
  [...week.errands, ...week.plans.flatMap(({ stops }) => stops)].some(
    (errand) => errand.day === day && metersApart(errand.place.door, place.door) < 100,
  )

/** A farm fleet's phone has today's farms for tomorrow's until the office plans that day: here, only when he has been there. */
const isCarriedOn = ({ edition, plans }: Week, tomorrow: number) =>
  edition === 'farms' && plans.some(({ day, isTold }) => day === tomorrow && isTold)

/** The app believes that he has served it from there, and takes it off tomorrow's list. */
const wasNextDoor = ({ halts }: Week, today: number, { place }: Errand) =>
  halts.some(({ spot, came }) => came > today && metersApart(spot, place.door) < 130)

/** By the evening, the office has seen that it has entered the day twice. */
function seesCopies(week: Week, day: number): void {
  const errands = errandsOf(week, day)
  if (errands.some(({ copyOf }) => copyOf)) takesOffCopies(week, errands)
}

async function serves(week: Week, errand: Errand, minutes: number): Promise<void> {
  const { day, place } = errand
  errand.isDone = true
  // Due there again at once: he has fetched the second load somewhere.
  const wasHere = week.visits.some(
    (visit) => visit.place === place && (!visit.leftAt || Date.now() - visit.leftAt < HOUR),
  )
  if (wasHere && metersApart(place.door, week.spot) < 500)
    await halts(week, beside(week.spot, 3000), 10, 'loads again')
  const isHere = metersApart(place.door, week.spot) < 1 && week.visits.every(({ leftAt }) => leftAt)
  if (isHere) return visitsWhereHeIs(week, errand, minutes)
  const name = does(week, 'isOdd') ? week.random.oneOf(NAMES) : 'plainly'
  if (name !== 'plainly') tell(week, `(${name})`)
  const visit = await ODDITIES[name](week, { errand, minutes })
  visit.how = name
  // Who stands before two doors of one building serves both, with one load each.
  const served = new Set([place])
  for (const other of ahead(week, day)) {
    if (metersApart(other.place.door, place.door) > ONE_BUILDING || served.has(other.place)) continue
    served.add(other.place)
    other.isDone = true
    week.visits.push({ ...visit, place: other.place, day: other.day })
    tell(week, `serves ${other.place.JobName} from there, too`)
  }
}

async function spendsNight(week: Week, midnight: number, bed: Known | undefined): Promise<void> {
  // Nobody sleeps beside a customer for whom he still has a load.
  const isFree = !ahead(week, todayMidnight()).some(
    ({ place }) => bed && metersApart(place.door, bed.door) < 2000,
  )
  if (bed && isFree && Date.now() < midnight) {
    await sleepsUntil(week, midnight - 6 * HOUR)
    await drivesTo(week, bed.door)
    tell(week, `sleeps at ${bed.JobName}`)
  }
  if (week.edition === 'plain') setNetwork(week, true)
  await isOnAgain(week)
  await week.app.setCurrentDuty(OFF_DUTY)
  await passes(week, 2 * MINUTE)
  await sleepsUntil(week, midnight - 5 * MINUTE)
  await passes(week, 15 * MINUTE)
}
