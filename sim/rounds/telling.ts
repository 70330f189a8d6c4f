// How a test tells a day of a driver's rounds.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { randomFrom } from '../random.ts'
import { startApp } from '../restart/startApp.ts'
import { type Edition, type Known, placesOf } from './office.ts'
import { beginWeek, passes, sleepsUntil, type Week } from './week.ts'

/**
 * Taken by its position, the third: reordering the list would change the zone that signsIn
 * chooses.
 */
const [, , CENTRAL] = timezoneList

/** On this first day the office sends him to the first two places of its list. */
export function dayIn(edition: Edition, seed = 1): Promise<Week> {
  // The two stops lie 7 and 14 km north of the yard and are listed at their doors; the first place
  // listed elsewhere is the third.
  const town = placesOf(edition)
  return beginWeek(edition, randomFrom(seed), town, (day) => [
    { day, place: town[0], due: '08:00' },
    { day, place: town[1], due: '09:00' },
  ])
}

export async function signsOut(week: Week): Promise<void> {
  const { logOut } = await import('../../src/login/signOut/logOut.ts')
  // Not awaited: the 40 seconds below give it time to run.
  void logOut({ kind: 1 })
  // Without a driver, the phone follows no stops.
  week.dark.push({ from: Date.now(), until: Infinity })
  await passes(week, 40 * SECOND)
}

/**
 * Starts the app anew on the same handset and carrier. Another driver may sign in, but
 * `week.driver` stays as it was.
 */
export async function signsIn(week: Week, driver = week.driver): Promise<void> {
  week.app = await startApp(week.handset, week.carrier)
  week.app.phone.network.switchTo('4g')
  await passes(week, 20 * SECOND)
  void week.app.signIn(driver)
  await passes(week, 5 * SECOND)
  // Closes the period that signsOut left open until Infinity. Periods that ended earlier keep
  // their end, thanks to the minimum.
  for (const period of week.dark) period.until = Math.min(period.until, Date.now())
  week.app.choosesZone(CENTRAL)
  await passes(week, 2 * MINUTE)
}

/**
 * Hands the stops straight to the carrier for today, all due at 10:00.
 */
export async function plans(week: Week, ...places: Known[]): Promise<void> {
  const stops = places.map((place) => ({ place, due: '10:00' }))
  week.carrier.plans(week.driver, todayMidnight(), stops, Date.now())
  await passes(week, 10 * MINUTE)
}

/**
 * Sleeps until 23:55, then lets the time pass awake until 00:10.
 */
export async function awakeOverMidnight(week: Week): Promise<void> {
  await sleepsUntil(week, dayDelta(todayMidnight(), 1) - 5 * MINUTE)
  await passes(week, 15 * MINUTE)
}

/** "Farm 1 07:10-07:30", by the carrier. */
export const todaysStops = ({ carrier, driver }: Week, day = todayMidnight()) =>
  carrier.holdings.routes[driver.id]
    .filter(({ routeDay, JobID }) => routeDay === day && JobID !== 0)
    .map(({ JobName, ItemArrive, ItemDepart }) =>
      `${JobName} ${[ItemArrive, ItemDepart].map((time) => time.slice(11, 16)).join('-')}`.replace(/ -$/, ''),
    )
