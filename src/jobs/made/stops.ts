import { build } from '../../core/build.ts'
import { DELETE_ROUTE_ITEM } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { calendarOf, instantOf, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { END_OF_ROUTE, jobList, type RouteItem, START_OF_ROUTE, stopOf } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { NEW_STOP, STOP_REMOVED } from '../../records/rows/route/unscheduledstop.ts'
import { isLocalID, newLocalID } from '../../server/lists/localIDs.ts'
import { request } from '../../server/request.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { tellNotStored } from '../tellNotStored.ts'
import { noteCarriedOn } from './carriedOn.ts'
import { queueRouteChanges, type RouteChange } from './changes/routeChanges.ts'
import { type Place, withRouteChanges } from './changes/withRouteChanges.ts'
import { opensDay } from './opensDay.ts'
import { uploadRouteChanges } from './upload/stopUpload.ts'

const { after } = ownTimers()

export type NewStop = {
  place: Place
  /** "HH:MM". Unused with the agriculture server, where stops are due an hour apart. */
  stopTime?: string
  /** 1 for a commodity's origin or a reporting location. */
  fullEmpty?: 0 | 1
}

/**
 * Takes stops off the route of a log day and adds others, in one step. The carrier hears of it as soon as it can be reached. False if
 * the day stays as it was; the driver has been told why.
 */
export async function changeStops(
  day: number,
  { removed = [], added = [] }: { removed?: RouteItem[]; added?: NewStop[] },
): Promise<boolean> {
  if (!(await opensDay(day))) return false
  const changes = await withAdditions(removed.map(removalOf), day, added)
  if (!changes || !(await changeRoute(changes, added))) {
    tellNotStored()
    return false
  }
  if (removed.length > 0) noteSettled(day)
  after('upload of changed stops', 5 * SECOND, () => void uploadRouteChanges())
  return true
}

/** The driver has settled today's sources himself: the app won't take over those of the day before. */
function noteSettled(day: number): void {
  if (day === todayMidnight()) jobList.enterCommodityList = Date.now()
}

/** The changes for removed and added stops. Undefined if the phone's store can't be read. */
async function withAdditions(
  removals: RouteChange[],
  day: number,
  added: NewStop[],
): Promise<RouteChange[] | undefined> {
  const changes = [...removals]
  for (const { place, stopTime = '', fullEmpty } of added) {
    const stopID = await newLocalID()
    if (stopID === undefined) return undefined
    // Each new stop is due after the ones added before it.
    const items = withRouteChanges(jobList.joblistAll, changes, placeAmong(added))
    changes.push({
      ...additionOf(place, stopID),
      stoptime: build.server40 ? timeOfNextStop(items, day) : timeOn(day, stopTime),
      routeid: build.server40 ? routeIDOf(day) : routeData.RouteID || day,
      workName: fullEmpty === undefined ? null : String(fullEmpty),
    })
  }
  return changes
}

const placeAmong = (added: { place: Place }[]) => (jobID: number) =>
  added.find(({ place }) => place.JobID === jobID)?.place

const additionOf = ({ JobID: jobid }: Place, stopID: number) =>
  ({ type: NEW_STOP, jobid, stopID, lat: lastPosition.lat, lon: lastPosition.lon }) as const

const removalOf = ({
  RouteDetailID: stopID,
  JobID: jobid,
  ScheduleDate: stoptime,
}: RouteItem): RouteChange => ({ type: STOP_REMOVED, stoptime, jobid, stopID })

/** Stores the changes for the carrier first, and then shows them: what the driver sees is never lost. */
async function changeRoute(changes: RouteChange[], added: { place: Place }[] = []): Promise<boolean> {
  const isStored = await queueRouteChanges(changes)
  if (isStored) setRouteDays(withRouteChanges(jobList.joblistAll, changes, placeAmong(added)))
  return isStored
}

export const takeOff = (stops: RouteItem[]): Promise<boolean> => changeRoute(stops.map(removalOf))

/** `text`: "HH:MM". */
export const timeOn = (day: number, text: string): number => {
  const [hour, minute] = text.split(':').map(Number)
  return instantOf({ ...calendarOf(day), hour, minute })
}

export const FIRST_STOP_HOUR = 7

/** The full hour after the day's latest stop, `FIRST_STOP_HOUR` at the earliest. After a stop at 23:00 or later it is 23:59. */
export function timeOfNextStop(items: RouteItem[], day: number): number {
  const hours = items
    .filter(
      (item) => item.routeDay === day && ![START_OF_ROUTE, END_OF_ROUTE].includes(item.ScheduleDescription),
    )
    .map(({ ScheduleDate }) => calendarOf(ScheduleDate).hour)
  const hour = Math.max(FIRST_STOP_HOUR - 1, ...hours) + 1
  return timeOn(day, hour < 24 ? `${hour}:00` : '23:59')
}

/**
 * Adds a source or a reporting location that the driver hasn't asked for, on the day of `due.at`. It goes again when the office plans that day.
 * Then call `uploadRouteChanges`.
 */
export async function addStopByItself(place: Place, due: { at: number; workName: string }): Promise<boolean> {
  const stopID = await newLocalID()
  if (stopID === undefined || !(await noteCarriedOn(stopID))) return false
  const routeid = routeIDOf(setToMidnightTz(due.at))
  return changeRoute(
    [{ ...additionOf(place, stopID), stoptime: due.at, routeid, workName: due.workName }],
    [{ place }],
  )
}

/** The id of the day's route. While the phone holds none, the day itself stands for it. */
const routeIDOf = (day: number) => jobList.joblistAll.find(({ routeDay }) => routeDay === day)?.RouteID ?? day

const NOT_REMOVED = 'Failed to Remove Route Stop. Make sure you have a data connections and try again.'

/** Asks the carrier to take a stop off at once. The next job list shows whether it did. */
export async function removeStopAtCarrier(RouteDetailID: number): Promise<void> {
  const item = stopOf(RouteDetailID)
  // The carrier doesn't know a stop of the phone's under this id.
  if (item && isLocalID(RouteDetailID)) {
    await changeStops(item.routeDay, { removed: [item] })
    return
  }
  const AGRICULTURE = build.agriculture || undefined
  const reply = await request(DELETE_ROUTE_ITEM, { AGRICULTURE, ROUTEDETAILID: RouteDetailID })
  deviceLog(reply.ok ? 'Removed Route Stop' : `Failed to Remove Route Stop: ${reply.why}`)
  if (!reply.ok) showToast(NOT_REMOVED, 'long', 'center')
  else if (item) noteSettled(item.routeDay)
}
