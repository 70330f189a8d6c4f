// A route leaves the phone's list when it ends at midnight, when the office sends another one, or with its driver. The times of
// its stops that the carrier hasn't heard wait here, and so do those of a stop whose arrival he has taken back.
import { configText, storeSettings } from '../../config/settings.ts'
import { SET_ROUTE_TIMES } from '../../core/commands.ts'
import { fromJson } from '../../core/values.ts'
import { stopActive } from '../../location/stops/stopTimes.ts'
import { jobList, type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { listOf, textOf } from '../../server/fields.ts'
import { type OwnIDs, ownIDs, tellable } from '../../server/lists/ownIDs.ts'
import { request } from '../../server/request.ts'
import { uploader } from '../../server/uploader.ts'
import { isUntold, noteTold, timeLine } from './carriersTimes.ts'

/** The lines of each such route. */
const linesOf = (waitingTimes: string): string[][] =>
  listOf(fromJson(waitingTimes)).map((lines) => listOf(lines).map(textOf))
const textOfRoutes = (routes: string[][]) => (routes.length > 0 ? JSON.stringify(routes) : '')

const waiting = () => linesOf(configText('WAITING_ROUTE_TIMES'))
const store = (routes: string[][]) => storeSettings({ WAITING_ROUTE_TIMES: textOfRoutes(routes) })

export async function keepRouteTimes(stops: readonly RouteItem[]): Promise<void> {
  if (stops.some((stop) => stop.RouteDetailID !== 0 && isUntold(stop))) await tellSurely(stops)
}

/** They take the place of what still waits of the same stops: nobody knows which of two lists would arrive last. */
export async function tellSurely(stops: readonly RouteItem[]): Promise<void> {
  const known = stops.filter(({ RouteDetailID }) => RouteDetailID !== 0)
  const isOlder = (line: string) => known.some(({ RouteDetailID }) => RouteDetailID === idOf(line))
  const others = waiting().map((lines) => lines.filter((line) => !isOlder(line)))
  await store([...others.filter(({ length }) => length > 0), known.map(timeLine)])
}

/** Of a driver whose key is rejected. Where he hasn't been, another phone of his may know more. */
export const keepOwnTimes = () => keepRouteTimes(jobList.joblistAll.filter(isUntold))

/** Of what waits, the stops that he has left: no other phone can have gone on with them. */
export function completeTimes(waitingTimes: string): string {
  const isComplete = (line: string) => !line.split('|').slice(0, -1).includes('null')
  const routes = linesOf(waitingTimes).map((lines) => lines.filter(isComplete))
  return textOfRoutes(routes.filter(({ length }) => length > 0))
}

const idOf = (line: string) => Number(line.split('|')[0])

/** He may have come to the stop since. */
function presentLine(line: string): string {
  const stop = stopOf(idOf(line))
  return stop && !stopActive(stop) ? timeLine(stop) : line
}

const withOwnIDs = (lines: string[], own: OwnIDs) =>
  lines.map((line) => line.replace(/^\d+/, String(own.get(idOf(line)) ?? idOf(line))))

const routes = uploader<{ sent: string[]; TIMELIST: string[] }>({
  async select() {
    const own = await ownIDs()
    const named = waiting().map((sent) => ({ sent, TIMELIST: withOwnIDs(sent.map(presentLine), own) }))
    return tellable(named, ({ TIMELIST }) => TIMELIST.map(idOf))
  },
  send: ({ TIMELIST }) => request(SET_ROUTE_TIMES, { TIMELIST }),
  acknowledge({ sent }) {
    noteTold(sent)
    const text = JSON.stringify(sent)
    return store(waiting().filter((lines) => JSON.stringify(lines) !== text))
  },
})

export const uploadPastRouteTimes = () => routes.upload()

/** After a restart: of these stops the phone knows more than the carrier. */
export const noteWaiting = () => noteTold(waiting().flat())
