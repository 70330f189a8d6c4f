// Stop times that must still reach the carrier after their route has left the phone's list: at midnight, by a new plan, or when the
// driver signs out. Likewise the times of a route of which the driver has taken a word back.
import { configText, storeSettings } from '../../config/settings.ts'
import { SET_ROUTE_TIMES } from '../../core/commands.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import { jobList, type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { listOf } from '../../server/fields.ts'
import { carriersIDIn, carriersIDs, sendable } from '../../server/lists/localIDs.ts'
import { request } from '../../server/request.ts'
import { uploader } from '../../server/uploader.ts'
import { isUntold, noteTold, type StopTimes, timeLine } from './carriersTimes.ts'

/** Kept as instants: the carrier reads a text in the time zone of the request, and the driver may choose another one before it is sent. */
const timesOf = ({ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName }: StopTimes) => ({
  ...{ RouteDetailID, ItemStart, ItemArrive, ItemDepart, ItemEnd, WorkName },
})

const routesIn = (waitingTimes: string) => listOf(fromJson(waitingTimes)) as StopTimes[][]

function textOfRoutes(routes: StopTimes[][]): string {
  const kept = routes.filter(({ length }) => length > 0)
  return kept.length > 0 ? JSON.stringify(kept) : ''
}

const waiting = () => routesIn(configText('WAITING_ROUTE_TIMES'))
const store = (routes: StopTimes[][]) => storeSettings({ WAITING_ROUTE_TIMES: textOfRoutes(routes) })

/** Keeps the times that the carrier hasn't heard. Of all others, another phone of the driver's may know newer ones. */
export async function keepRouteTimes(stops: readonly RouteItem[] = jobList.joblistAll): Promise<void> {
  setVisits(knownVisits())
  const news = stops.filter((stop) => stop.RouteDetailID !== 0 && isUntold(stop))
  if (news.length > 0) await tellSurely(news)
}

/** Keeps these stops' times until the carrier has them. Older ones of the same stops go, as they might arrive last. */
export async function tellSurely(stops: readonly RouteItem[]): Promise<void> {
  const known = stops.filter(({ RouteDetailID }) => RouteDetailID !== 0).map(timesOf)
  const isNewer = ({ RouteDetailID: id }: StopTimes) =>
    known.every(({ RouteDetailID }) => RouteDetailID !== id)
  await store([...waiting().map((times) => times.filter(isNewer)), known])
}

/**
 * Where the driver took another phone, this one notices days later, in his hand again, that he has left. The times of such stops go: the carrier
 * knows better. It can't know when he came to a stop that he hadn't left by then.
 */
export function ownTimes(waitingTimes: string): string {
  const isOwn = ({ ItemArrive, ItemDepart }: StopTimes) =>
    ItemArrive > 0 && (!ItemDepart || dayDelta(ItemDepart, 0) === dayDelta(ItemArrive, 0))
  return textOfRoutes(routesIn(waitingTimes).map((times) => times.filter(isOwn)))
}

/**
 * The stop's present times: the driver may have arrived there since they were kept. None for a stop that has left the list before he left it:
 * his other phone may have told the end.
 */
function presentTimes(kept: StopTimes): StopTimes[] {
  const stop = stopOf(kept.RouteDetailID)
  if (stop && !stopActive(stop)) return [timesOf(stop)]
  return stop || !kept.ItemArrive || kept.ItemDepart ? [kept] : []
}

/**
 * The carrier's stop. If he has been there without a network, it has the times that the carrier hasn't heard yet. He came, and left, when the first of
 * his phones saw it.
 */
export function withUntoldTimes(stop: RouteItem): RouteItem {
  const kept = waiting()
    .flat()
    .find(({ RouteDetailID }) => RouteDetailID === stop.RouteDetailID)
  // Whoever left a stop with another phone has been there, also if this one only knows that he was on his way.
  if (!kept || (stop.ItemDepart && !kept.ItemArrive)) return stop
  const { ItemStart, ItemArrive, ItemDepart, ItemEnd } = kept
  const came = ItemArrive < (stop.ItemArrive || Infinity) && { ItemStart, ItemArrive }
  const left = (ItemDepart || Infinity) < (stop.ItemDepart || Infinity) && { ItemDepart, ItemEnd }
  return { ...stop, ...came, ...left }
}

const routes = uploader<{ kept: StopTimes[]; present: StopTimes[] }>({
  async select() {
    const idIn = carriersIDIn(await carriersIDs())
    const named = waiting().map((kept) => ({
      kept,
      present: kept
        .flatMap(presentTimes)
        .map((times) => ({ ...times, RouteDetailID: idIn(times.RouteDetailID) })),
    }))
    return sendable(named, ({ present }) => present.map(({ RouteDetailID }) => RouteDetailID))
  },
  send: ({ present }) => request(SET_ROUTE_TIMES, { TIMELIST: present.map(timeLine) }),
  acknowledge({ kept }) {
    noteTold(kept.map(timeLine))
    const text = JSON.stringify(kept)
    return store(waiting().filter((times) => JSON.stringify(times) !== text))
  },
})

export const uploadPastRouteTimes = () => routes.upload()

/** After a restart: for the stops that wait, this phone's times count, and not the carrier's. */
export const noteWaiting = () => noteTold(waiting().flat().map(timeLine))
