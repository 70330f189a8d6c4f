// Which odometer readings are believed: those that count on from where the truck stood. `isBelieved` tells it of an engine that talks, of
// what its device has stored and of the driver's log; `countsSince` (routeOdometers.ts) tells when another count begins.
//
// The driver has left Truck 118 at 256,400 miles for another one. When he is back, an engine that the lists name as 118's tells
// - 256,431: the truck counts on. Others have driven it 31 miles, and the driver's day there begins behind them.
// - 116,945: the device may have slipped, or have been moved to the truck beside his. The route stays at 256,400.
// - 116,946 right after that, with the driver's phone on the way, too: 118 has a new dashboard. The route counts on from there, and the drive
//   that is under way begins with 116,945.
// - 256,400, while the phone has gone on to 256,440 in another truck or in the driver's own car: 118 has stood. What an engine told last in
//   the truck (`standOf`) counts more than what the phone has counted since.
// An engine that was never heard in 118 is believed only near 256,400: else the driver sits in another truck, and has forgotten to name it.
// A phone without an engine counts from 0. That tells nothing of an engine's odometer, so the engine's first reading is believed.
import { record } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { routeData } from '../../records/route/routeData.ts'
import { configText, noteSettings } from '../settings.ts'

/** In miles. */
const MOST_IN_A_DAY = 1500

/** Two readings farther apart are of two engine computers, or one was misread. */
export const isSameCount = (one: number, other: number, days = 1) =>
  Math.abs(one - other) <= days * MOST_IN_A_DAY

/** A phone that hears no engine counts the way from 0. */
export const isFromZero = (miles: number) => miles <= MOST_IN_A_DAY

/** In miles. While the engine was silent, the phone counted by its positions, and may have counted too much. */
const MISCOUNTED = 20

/** Whether a truck that stood at `earlier` can stand at `later` within the same day or night. */
const countsOn = (earlier: number, later: number) =>
  !isFromZero(earlier) && later >= earlier - MISCOUNTED && isSameCount(earlier, later)

/** Whether a truck has told this odometer between those that it told before and after it; 0 for one that nobody knows. */
export const isBelieved = (miles: number, before = 0, after = 0) =>
  (isFromZero(before) && isFromZero(after)) || countsOn(before, miles) || countsOn(miles, after)

/** `truck`: the one whose odometer it is believed to be; `NO_TRUCK` if it is believed to be none's. `engine`: which one told it, by `nameOf`. */
export type Reading = { truck: number; engine: string; miles: number; at: number }

export const NO_TRUCK = -1

/** The last odometer that an engine has told. */
export const told = record<Reading>(() => ({ truck: NO_TRUCK, engine: '', miles: 0, at: 0 }))

/** Where the driver's trucks of the last 24 hours stood. `engine` is '' once he has left the truck: others may have driven it since. */
const stands = (): Reading[] =>
  JSON.parse(configText('TRUCK_STANDS') || '[]').filter(({ at }: Reading) => !isDue(at, DAY_UNIX))

export const standOf = (truck: number) => stands().find((stand) => stand.truck === truck)

/** Call it when an engine's reading is believed, and with the route's when the driver leaves its truck: he may come back within a day. */
export function noteStand({ truck, engine, miles, at }: Reading): void {
  const known = standOf(truck)
  if (!truck || !miles || (known?.miles === miles && known.engine === engine)) return
  const others = stands().filter((stand) => stand.truck !== truck)
  noteSettings({ TRUCK_STANDS: JSON.stringify([...others, { truck, engine, miles, at }]) })
}

/** The driver leaves the route's truck. */
export function noteLeft(): void {
  const { routeTractorID: truck, routeODEnd: miles } = routeData
  noteStand({ truck, engine: '', miles: miles ?? 0, at: Date.now() })
}

/** Odometers by truck id: that of the route's truck now, and those of others when the driver left them. Counts from 0 are left out. */
export function knownMiles(): Record<number, number> {
  const { routeTractorID: truck, routeODEnd } = routeData
  const known = [...stands(), { truck, miles: routeODEnd ?? 0 }].filter(({ miles }) => !isFromZero(miles))
  return Object.fromEntries(known.map(({ truck, miles }) => [truck, miles]))
}
