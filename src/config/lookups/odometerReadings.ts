// Which odometer readings are believed: those that count on from where the truck stood.
//
// The driver left Truck 118 at 256,400 miles. The next morning an engine that the lists name as 118's tells
// - 256,431: the truck counts on. Others have driven it 31 miles, and the driver's day begins behind them.
// - 116,945: the device may have slipped, or have been moved to the truck beside his. The route stays at 256,400.
// - 116,946 right after that, with the driver's phone on the way, too: 118 has a new dashboard. The route counts on from there, and the drive
//   that is under way begins with 116,945.
// If the driver left Truck 124 at 116,945, that engine is 124's, whatever the lists say.
// A phone without an engine counts from 0. That tells nothing of an engine's odometer, so the engine's first reading is believed.
import { record } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { routeData } from '../../records/route/routeData.ts'
import { configText, storeSettings } from '../settings.ts'

/** In miles. It also tells an odometer that a phone without an engine has counted from 0. */
const MOST_IN_A_DAY = 1500

/** In miles. While the engine was silent, the phone counted by its positions, and may have counted too much. */
const MISCOUNTED = 20

/** Whether a truck whose odometer stood at `earlier` can stand at `later` within the same day or night. */
export const countsOn = (earlier: number, later: number) =>
  later >= earlier - MISCOUNTED && later - earlier <= MOST_IN_A_DAY

/** Two readings farther apart are of two engine computers, or one was misread. */
export const isSameCount = (one: number, other: number) => Math.abs(one - other) <= MOST_IN_A_DAY

export const isFromZero = (miles: number) => miles <= MOST_IN_A_DAY

/** The odometer of a truck when the driver left it (`at`). */
type Reading = { truck: number; miles: number; at: number }

const leftTrucks = (): Reading[] =>
  configText('LEFT_TRUCKS')
    .split(',')
    .map((left) => left.split(' ').map(Number))
    .map(([truck, miles, at]) => ({ truck, miles, at }))
    .filter(({ at }) => at > 0 && !isDue(at, DAY_UNIX))

const storeLeft = (trucks: Reading[]) =>
  void storeSettings({ LEFT_TRUCKS: trucks.map(({ truck, miles, at }) => `${truck} ${miles} ${at}`).join() })

/** The driver leaves the route's truck. The phone stores its odometer, for he may come back within a day. */
export function noteLeft(): void {
  const { routeTractorID: truck, routeODEnd: miles } = routeData
  const others = leftTrucks().filter((left) => left.truck !== truck)
  if (truck && miles) storeLeft([...others, { truck, miles, at: Date.now() }])
}

/** Call it when this truck's engine tells its odometer. True if it does so for the first time since the driver left the truck. */
export function isBackIn(truck: number): boolean {
  const left = leftTrucks()
  const others = left.filter((other) => other.truck !== truck)
  if (others.length === left.length) return false
  storeLeft(others)
  return true
}

/** This truck's odometer when the driver left it; 0 if he hasn't left it in the last 24 hours. */
export const lastOdometerOf = (truck: number) => leftTrucks().find((left) => left.truck === truck)?.miles ?? 0

/** Odometers by truck id: that of the route's truck now, and those of others when the driver left them. Counts from 0 are left out. */
export function knownMiles(): Record<number, number> {
  const { routeTractorID: truck, routeODEnd } = routeData
  const known = [...leftTrucks(), { truck, miles: routeODEnd ?? 0 }].filter(({ miles }) => !isFromZero(miles))
  return Object.fromEntries(known.map(({ truck, miles }) => [truck, miles]))
}

/** The last odometer that an engine has told. `engine`: its name by `nameOf`. */
const lastReading = record(() => ({ engine: '', miles: 0 }))

export const noteEngineOdometer = (engine: string, miles: number) =>
  Object.assign(lastReading, { engine, miles })

/** 0 if the last odometer came from another engine. */
export const odometerToldBy = (engine: string) => (lastReading.engine === engine ? lastReading.miles : 0)
