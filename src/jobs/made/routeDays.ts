import { build } from '../../core/build.ts'
import { DAY_UNIX, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { turns } from '../../platform/turns.ts'
import { jobList, type RouteItem, sourcesOf } from '../../records/route/jobList.ts'
import { setupJobListAll } from '../route/dayLists.ts'
import { goToTodayRoute } from '../route/stepRouteDay.ts'
import { keepRouteTimes } from '../times/pastRouteTimes.ts'
import { saveRouteDetails } from '../vehicle/saveRouteDetails.ts'
import { madeRouteDay } from './changes/withRouteChanges.ts'
import { addAStopBackgroundAg } from './stops.ts'

/** Each log day has a route of its own. Today's begins as yesterday's ended. */
export async function beginRouteDay(today: number): Promise<void> {
  if (build.server40) await createMissingJobDays()
  else {
    await keepRouteTimes(jobList.joblistAll)
    setupJobListAll(madeRouteDay([], today))
  }
  goToTodayRoute()
  await saveRouteDetails()
}

/**
 * Midnight, a job list that didn't come, the log's page and the minute may all want the same day: each looks again when its
 * turn has come.
 */
const inTurn = turns()

/** Every day from the last route day up to today gets one, with the sources of the day before. */
export const createMissingJobDays = (): Promise<void> =>
  inTurn(async () => {
    const last = jobList.joblistAll.at(-1)?.routeDay
    if (last === undefined) return
    let before = last
    for (let day = firstMissing(last); day <= todayMidnight(); day = dayDelta(day, 1)) {
      if (itemsOf(day).length === 0) await copyRouteDay(before, day)
      before = day
    }
  })

/** No older day can still be changed. */
const firstMissing = (last: number) => Math.max(dayDelta(last, 1), twoWeeksAgo())

/** The sources of one route day become those of another one too, unless that has some. */
export const updateMissingJobDays = (from: number, to: number): Promise<void> =>
  inTurn(() => copyRouteDay(from, to))

const itemsOf = (day: number) => jobList.joblistAll.filter(({ routeDay }) => routeDay === day)
const placesOf = (day: number) => sourcesOf(day).filter(({ JobID }) => JobID !== 0)

async function copyRouteDay(from: number, to: number): Promise<void> {
  if (placesOf(to).length > 0) return
  if (itemsOf(to).length === 0)
    setupJobListAll([...jobList.joblistAll, ...madeRouteDay(jobList.joblistAll, to)])
  for (const source of placesOf(from))
    await addAStopBackgroundAg(source, { at: dayLater(source, to), workName: source.WorkName })
}

/** After 24 hours, which the clock may tell as an hour more or less; but on that day. */
const dayLater = ({ ScheduleDate }: RouteItem, day: number) =>
  Math.min(Math.max(ScheduleDate + DAY_UNIX, day), dayDelta(day, 1) - MINUTE)
