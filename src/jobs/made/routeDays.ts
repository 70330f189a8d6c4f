import { build } from '../../core/build.ts'
import { DAY_UNIX, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { knownVisits, pastStops } from '../../location/stops/routeDay.ts'
import { turns } from '../../platform/turns.ts'
import { AG_SOURCE, jobList, type RouteItem, sourcesOf } from '../../records/route/jobList.ts'
import { carriersIDs } from '../../server/lists/localIDs.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { worksOverMidnight } from '../route/worksOverMidnight.ts'
import { keepRouteTimes } from '../times/pastRouteTimes.ts'
import { carriedOn, needlessSources } from './carriedOn.ts'
import { madeRouteDay } from './changes/withRouteChanges.ts'
import { addStopByItself, takeOff } from './stops.ts'
import { hasRouteChanges, uploadRouteChanges } from './upload/stopUpload.ts'

const inTurn = turns()

/**
 * Makes what the carrier hasn't planned: a route for today, and for farm fleets the farms of the day before. Call it when the
 * carrier has answered, or can't be reached.
 */
export const completeRoute = (): Promise<void> =>
  inTurn(async () => {
    // No list has come since the sign-in.
    if (jobList.joblistAll.length === 0) return
    await noteUnfinishedDay()
    if (build.server40) {
      await dropNeedlessSources()
      await makeMissingDays()
      void uploadRouteChanges()
    } else keepPresentRoute()
  })

async function noteUnfinishedDay(): Promise<void> {
  const today = todayMidnight()
  const yesterday = dayDelta(today, -1)
  const log = await readDay(yesterday, { lastDay: today })
  const unfinished = worksOverMidnight(log, today, Date.now()) ? yesterday : 0
  if (unfinished === jobList.unfinishedDay) return
  jobList.unfinishedDay = unfinished
  setRouteDays()
}

const placesOf = (day: number) => sourcesOf(day).filter(({ JobID }) => JobID !== 0)

async function dropNeedlessSources(): Promise<void> {
  const sources = jobList.joblistAll.filter(
    ({ JobLocationBased, JobID }) => JobLocationBased === AG_SOURCE && JobID !== 0,
  )
  const needless = needlessSources(sources, carriedOn(), await carriersIDs(), knownVisits())
  // While changes wait, the carrier may know one of these sources under an id that the phone hasn't heard.
  if (needless.length === 0 || (await hasRouteChanges())) return
  await takeOff(needless)
}

async function makeMissingDays(): Promise<void> {
  const today = todayMidnight()
  // Days before the last two weeks can't be changed any more.
  const firstMissing = Math.max(dayDelta(jobList.joblistAll.at(-1)!.routeDay, 1), twoWeeksAgo())
  for (let day = Math.min(firstMissing, today); day <= today; day = dayDelta(day, 1)) {
    if (!jobList.joblistAll.some(({ routeDay }) => routeDay === day))
      setRouteDays([...jobList.joblistAll, ...madeRouteDay(jobList.joblistAll, day)])
    // The driver has chosen today's sources himself.
    const isSettled = day === today && jobList.enterCommodityList >= today
    if (!isSettled && placesOf(day).length === 0) await takeOverSources(day)
  }
}

/** Adds the sources of the day before. */
async function takeOverSources(day: number): Promise<void> {
  for (const source of placesOf(dayDelta(day, -1)))
    await addStopByItself(source, { at: dayLater(source, day), workName: source.WorkName })
}

/** The source's time of day, on `day`. When the clocks change it may be an hour off, but it stays within the day. */
const dayLater = ({ ScheduleDate }: RouteItem, day: number) =>
  Math.min(Math.max(ScheduleDate + DAY_UNIX, day), dayDelta(day, 1) - MINUTE)

/** Editions without the agriculture server hold the present route only. If the carrier hasn't sent today, an empty day stands for it. */
function keepPresentRoute(): void {
  const held = jobList.joblistAll
  const today = todayMidnight()
  const ahead = held.filter(({ routeDay }) => routeDay >= today)
  const hasToday = ahead.some(({ routeDay }) => routeDay === today)
  const present = [...pastStops(1), ...(hasToday ? [] : madeRouteDay(held, today)), ...ahead]
  const isUnchanged = present.length === held.length && present.every((item) => held.includes(item))
  if (isUnchanged && jobList.daylist[0]?.routeDay === today) return
  void keepRouteTimes(held.filter((item) => !present.includes(item)))
  setRouteDays(present)
}
