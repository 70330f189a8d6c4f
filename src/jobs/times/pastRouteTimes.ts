// Stop times that must still reach the carrier after their route has left the phone's list: at midnight, by a new plan, or when the
// driver signs out. Likewise the times of a route of which the driver has taken a word back.
import { configText, storeSettings } from '../../config/settings.ts'
import { SET_ROUTE_TIMES } from '../../core/commands.ts'
import { instantFromText } from '../../core/time/dateTexts.ts'
import { fromJson } from '../../core/values.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import { jobList, type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { listOf, textOf } from '../../server/fields.ts'
import { type CarriersIDs, carriersIDIn, carriersIDs, sendable } from '../../server/lists/localIDs.ts'
import { request } from '../../server/request.ts'
import { uploader } from '../../server/uploader.ts'
import { idOf, isUntold, noteTold, timeLine } from './carriersTimes.ts'

/** The setting's text as a list of routes, each a list of `timeLine`s. */
const linesOf = (waitingTimes: string): string[][] =>
  listOf(fromJson(waitingTimes)).map((lines) => listOf(lines).map(textOf))
const textOfRoutes = (routes: string[][]) => (routes.length > 0 ? JSON.stringify(routes) : '')

const waiting = () => linesOf(configText('WAITING_ROUTE_TIMES'))
const store = (routes: string[][]) => storeSettings({ WAITING_ROUTE_TIMES: textOfRoutes(routes) })

export async function keepRouteTimes(stops: readonly RouteItem[]): Promise<void> {
  setVisits(knownVisits())
  if (stops.some((stop) => stop.RouteDetailID !== 0 && isUntold(stop))) await tellSurely(stops)
}

/** Keeps these stops' times until the carrier has them. Older lines of the same stops go, as they might arrive last. */
export async function tellSurely(stops: readonly RouteItem[]): Promise<void> {
  const known = stops.filter(({ RouteDetailID }) => RouteDetailID !== 0)
  const isOlder = (line: string) => known.some(({ RouteDetailID }) => RouteDetailID === idOf(line))
  const others = waiting().map((lines) => lines.filter((line) => !isOlder(line)))
  await store([...others.filter(({ length }) => length > 0), known.map(timeLine)])
}

/** For a driver who must sign in again: his untold times wait. Stops where he hasn't been may be known better by another phone. */
export const keepOwnTimes = () => keepRouteTimes(jobList.joblistAll.filter(isUntold))

/**
 * Where the driver took another phone, this one notices days later, in his hand again, that he has left. The lines of such stops go: the carrier
 * knows better. It can't know when he came to a stop that he hadn't left by then.
 */
export function ownTimes(waitingTimes: string): string {
  const isOwn = (line: string) => /^\d+\|[^|]+\|(\S+) [^|]+\|(\1 |null)/.test(line)
  const routes = linesOf(waitingTimes).map((lines) => lines.filter(isOwn))
  return textOfRoutes(routes.filter(({ length }) => length > 0))
}

/**
 * The line with the stop's present times: the driver may have arrived there since it was kept. None for a stop that has left the list before he left it:
 * his other phone may have told the end.
 */
function presentLine(line: string): string[] {
  const stop = stopOf(idOf(line))
  if (stop && !stopActive(stop)) return [timeLine(stop)]
  return stop || !/^\d+\|[^|]+\|\d[^|]+\|null/.test(line) ? [line] : []
}

/**
 * The carrier's stop. If he has been there without a network, it has the times that the carrier hasn't heard yet. He came, and left, when the first of
 * his phones saw it.
 */
export function withUntoldTimes(stop: RouteItem): RouteItem {
  const line = waiting()
    .flat()
    .find((line) => idOf(line) === stop.RouteDetailID)
  const times = line?.split('|').slice(1, 5) ?? []
  const [ItemStart, ItemArrive, ItemDepart, ItemEnd] = times.map((time) => instantFromText(time) ?? 0)
  // Whoever left a stop with another phone has been there, also if this one only knows that he was on his way.
  if (!line || (stop.ItemDepart && !ItemArrive)) return stop
  const came = ItemArrive < (stop.ItemArrive || Infinity) && { ItemStart, ItemArrive }
  const left = (ItemDepart || Infinity) < (stop.ItemDepart || Infinity) && { ItemDepart, ItemEnd }
  return { ...stop, ...came, ...left }
}

const withCarriersIDs = (lines: string[], ids: CarriersIDs) =>
  lines.map((line) => line.replace(/^\d+/, String(carriersIDIn(ids)(idOf(line)))))

const routes = uploader<{ sent: string[]; TIMELIST: string[] }>({
  async select() {
    const ids = await carriersIDs()
    const named = waiting().map((sent) => ({
      sent,
      TIMELIST: withCarriersIDs(sent.flatMap(presentLine), ids),
    }))
    return sendable(named, ({ TIMELIST }) => TIMELIST.map(idOf))
  },
  send: ({ TIMELIST }) => request(SET_ROUTE_TIMES, { TIMELIST }),
  acknowledge({ sent }) {
    noteTold(sent)
    const text = JSON.stringify(sent)
    return store(waiting().filter((lines) => JSON.stringify(lines) !== text))
  },
})

export const uploadPastRouteTimes = () => routes.upload()

/** After a restart: for the stops that wait, this phone's times count, and not the carrier's. */
export const noteWaiting = () => noteTold(waiting().flat())
