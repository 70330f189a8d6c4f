import { getLastLAT, getLastLON } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { DELETE_ROUTE_ITEM } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { calendarOf, instantOf, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import type { Location } from '../../records/carrier/referenceLists.ts'
import {
  END_OF_ROUTE,
  getTodayList,
  jobList,
  type RouteItem,
  START_OF_ROUTE,
  stopOf,
} from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { request } from '../../server/request.ts'
import { setupJobListAll } from '../route/dayLists.ts'
import { queueRouteChanges, type RouteChange } from './changes/routeChanges.ts'
import { type Place, withRouteChanges } from './changes/withRouteChanges.ts'
import { isLocalID, newLocalID } from './ownIDs.ts'
import { uploadUnscheduledStop } from './upload/stopUpload.ts'

const { after } = ownTimers()

export type AddedStop = {
  /** "HH:MM" of the shown day. The editions with a category work it out themselves. */
  stopTime?: string
  /** 1: a commodity's origin, or a reporting location; 0 is neither. */
  fullEmpty?: 0 | 1
}

/**
 * Adds a location to the shown route day, on the phone at once and at the carrier as soon as it can be reached. False when
 * the phone couldn't store it.
 */
export async function addToUnscheduledStop(
  location: Location,
  { stopTime = '', fullEmpty }: AddedStop = {},
): Promise<boolean> {
  const day = getTodayList()?.routeDay ?? (jobList.shownRouteDay || todayMidnight())
  const isStored = await makeStop(location, {
    stoptime: build.server40 ? timeOfNextStop(jobList.joblistAll, day) : timeOn(day, stopTime),
    routeid: build.server40 ? routeIDOf(day) : routeData.RouteID || day,
    fld3: fullEmpty === undefined ? null : String(fullEmpty),
  })
  if (isStored) after('upload of an added stop', 5 * SECOND, () => void uploadUnscheduledStop())
  return isStored
}

/** `text` is "HH:MM". */
export const timeOn = (day: number, text: string): number => {
  const [hour, minute] = text.split(':').map(Number)
  return instantOf({ ...calendarOf(day), hour, minute })
}

/** The full hour after the day's latest stop, from 7 o'clock on; a stop after 11 p.m. is due in the day's last minute. */
export function timeOfNextStop(items: RouteItem[], day: number): number {
  const hours = items
    .filter(
      (item) => item.routeDay === day && ![START_OF_ROUTE, END_OF_ROUTE].includes(item.ScheduleDescription),
    )
    .map(({ ScheduleDate }) => calendarOf(ScheduleDate).hour)
  const hour = Math.max(6, ...hours) + 1
  return timeOn(day, hour < 24 ? `${hour}:00` : '23:59')
}

/**
 * Adds a source or a reporting location to the route day that holds this time, without asking. Whoever adds several calls
 * `uploadUnscheduledStop` when he is done.
 */
export const addAStopBackgroundAg = (place: Place, due: { at: number; workName: string }): Promise<boolean> =>
  makeStop(place, { stoptime: due.at, routeid: routeIDOf(setToMidnightTz(due.at)), fld3: due.workName })

/** A day that the phone made, or doesn't hold, goes by its start until the carrier's route is here. */
const routeIDOf = (day: number) => jobList.joblistAll.find(({ routeDay }) => routeDay === day)?.RouteID ?? day

type Due = Pick<RouteChange, 'stoptime' | 'routeid' | 'fld3'>

async function makeStop(place: Place, due: Due): Promise<boolean> {
  const fld2 = await newLocalID()
  const here = { lat: getLastLAT(), lon: getLastLON() }
  return fld2 !== undefined && changeRoute({ type: 'N', jobid: place.JobID, fld2, ...here, ...due }, place)
}

/** The carrier's copy of the change is stored before the driver sees it: what he sees is never lost. */
async function changeRoute(change: RouteChange, place?: Place): Promise<boolean> {
  const isStored = await queueRouteChanges([change])
  if (isStored) setupJobListAll(withRouteChanges(jobList.joblistAll, [change], () => place))
  return isStored
}

const REMOVAL = () =>
  build.agriculture
    ? {
        question:
          'Removing a source will affect exemptions for locations where you have already arrived. Do you want to remove this source from your route?',
        title: 'REMOVE SOURCE',
      }
    : {
        question: 'Do you want to remove this reporting location for this date?',
        title: 'REMOVE REPORTING LOCATION',
      }

/**
 * Takes a stop off its route day. `quiet`: without asking the driver. False when it stays. Whoever is done calls
 * `uploadUnscheduledStop`.
 */
export async function removeRouteStopAg(item: RouteItem, { quiet = false } = {}): Promise<boolean> {
  const { RouteDetailID, JobID, ScheduleDate } = item
  if (!quiet) {
    const { question, title } = REMOVAL()
    if ((await confirmMessage(question, title, ['Yes', 'No'])) !== 1) return false
    void saveEldEdits(`Removing location ${JobID} for ${formatDate(ScheduleDate, 5)}`, { type: AUDIT_NOTE })
  }
  const isRemoved = await changeRoute({
    type: 'R',
    stoptime: ScheduleDate,
    jobid: JobID,
    fld2: RouteDetailID,
  })
  if (isRemoved) noteSettled(item)
  return isRemoved
}

/** Who takes one of today's sources off wants no other day's in its place. */
function noteSettled({ routeDay }: RouteItem): void {
  if (routeDay === todayMidnight()) jobList.enterCommodityList = Date.now()
}

const NOT_REMOVED = 'Failed to Remove Route Stop. Make sure you have a data connections and try again.'

/** Asks the carrier to take a stop off at once. The next job list shows whether it did. */
export async function removeRouteStopFromServer(RouteDetailID: number): Promise<void> {
  const item = stopOf(RouteDetailID)
  // The carrier doesn't know it under this id.
  if (item && isLocalID(RouteDetailID)) {
    await removeRouteStopAg(item, { quiet: true })
    return uploadUnscheduledStop()
  }
  const AGRICULTURE = build.agriculture || undefined
  const reply = await request(DELETE_ROUTE_ITEM, { AGRICULTURE, ROUTEDETAILID: RouteDetailID })
  deviceLog(reply.ok ? 'Removed Route Stop' : `Failed to Remove Route Stop: ${reply.why}`)
  if (!reply.ok) showToast(NOT_REMOVED, 'long', 'center')
  else if (item) noteSettled(item)
}
