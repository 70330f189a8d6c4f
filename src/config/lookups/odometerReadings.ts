// Which odometer readings are believed: those that count on from where the truck stood. `isBelieved` tells it of an engine that talks, of
// what its device has stored and of the driver's log; `countsSince` (routeOdometers.ts) tells when another count begins.
//
// The driver has left Truck 118 at 256,400 miles for another one. When he is back, an engine that the lists name as 118's tells
// - 256,431: the truck counts on. Others have driven it 31 miles.
// - 116,945: the device may have slipped, or have been moved to the truck beside his. The route stays at 256,400.
// - 116,946 right after that, with the driver's phone on the way, too: 118 has a new dashboard. The route counts on from there, and what was
//   reckoned since 256,400 was read follows: the drive that is under way begins with 116,945.
// An engine that was never heard in 118 is believed only near 256,400: else the driver sits in another truck, and has forgotten to name it.
// A phone without an engine counts from 0. That tells nothing of an engine's odometer, so the engine's first reading is believed.
//
// What is believed is kept by truck and log day (`TruckDay`), and `odometersOf` answers from it. He parks 118 at 256,410 on Monday, rides home with
// his phone, and on Tuesday its engine tells 256,720: Monday has ended with 256,410, and Tuesday begins with 256,720.
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'
import { dayDelta, roundLastMin, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { routeData } from '../../records/route/routeData.ts'
import { configText, noteSettings } from '../settings.ts'
import { getPeopleID } from '../signIn.ts'

/** In miles. */
const MOST_IN_A_DAY = 1500

/** Two readings farther apart are of two engine computers, or one was misread. */
export const isSameCount = (one: number, other: number, days = 1) =>
  Math.abs(one - other) <= days * MOST_IN_A_DAY

/** How far a truck has driven between two odometers; 0 if they are of two trucks. */
export const wayBetween = (from: number, to: number) => (isSameCount(from, to) ? to - from : 0)

/** A phone that hears no engine counts the way from 0. */
export const isFromZero = (miles: number) => miles <= MOST_IN_A_DAY

/** In miles. While the engine was silent, the phone counted by its positions, and may have counted too much. */
export const MISCOUNTED = 20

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

/**
 * What a driver of this phone knows of a truck on one log day: the odometer with which he found it, and the last one. `engine` told its own
 * last one `at` that time; '' and 0 if none did that day. `heard`: that one, or the last one before. `place`: where the truck was known to be last.
 */
export type TruckDay = Reading & { driver: number; day: number; first: number; heard?: number; place?: Stand }

/** Where the truck was when it stood at `miles`, with their fraction. */
export type Stand = { lat: number; lon: number; miles: number }

/** The one that was changed last stands last. */
const truckDays = (): TruckDay[] => JSON.parse(configText('TRUCK_STANDS') || '[]')

/** The engine that has told this truck's odometer last; undefined if the phone has heard none. */
export const engineOf = (truck: number) =>
  truckDays().findLast((one) => one.truck === truck && one.engine)?.engine

const isHisDay = (truck: number, day: number) => (one: TruckDay) =>
  one.truck === truck && one.day === day && one.driver === getPeopleID()

/** With which odometer the driver left this truck on that log day; undefined if this phone doesn't know it. */
export const leftWith = (truck: number, day: number) => truckDays().find(isHisDay(truck, day))?.miles

/** The driver has left his truck with another odometer on that log day than this phone has counted, perhaps in another car. */
export const lastMilesCorrected = signal<number>()

export function correctLastMiles(truck: number, day: number, miles: number): void {
  const days = truckDays()
  const known = days.find(isHisDay(truck, day))
  if (known?.miles === miles) return
  if (known) known.miles = miles
  else days.unshift({ truck, driver: getPeopleID(), day, first: miles, miles, engine: '', at: 0 })
  noteSettings({ TRUCK_STANDS: JSON.stringify(days) })
  lastMilesCorrected.emit(day)
}

/**
 * With which odometers the driver found this truck today, and left it. If he wasn't in it, both are the last one before. `engine` and `at`: as in
 * `TruckDay`.
 */
export function odometersOf(truck: number) {
  const known = truckDays().filter((one) => one.truck === truck)
  const { first = 0, engine = '', at = 0 } = known.find(isHisDay(truck, todayMidnight())) ?? {}
  const { miles: last = 0, heard = 0, place } = known.at(-1) ?? {}
  return { first: first || last, last, engine, at, heard, place }
}

/** Keeps what is known of the route's truck today. `begin`: the day's first odometer is known now. `read`: its engine has just told it. */
export function keepOdometers(begin?: number | null, read?: Reading, here?: Stand): void {
  const { routeTractorID: truck, routeODEnd } = routeData
  const miles = routeODEnd ?? 0
  if (!miles && !here) return
  const before = odometersOf(truck)
  const { engine, at, miles: heard } = read ?? { ...before, miles: before.heard }
  const [day, oldest] = [todayMidnight(), twoWeeksAgo()]
  const stands = { first: begin || before.first, miles, heard, place: here ?? before.place }
  // Whole minutes: whose engine it is needn't be found out anew with each line that the engine tells.
  const present = { truck, driver: getPeopleID(), day, ...stands, engine, at: roundLastMin(at) }
  const others = truckDays().filter((one) => one.day >= oldest && !isHisDay(truck, day)(one))
  noteSettings({ TRUCK_STANDS: JSON.stringify([...others, present]) })
}

/** Puts the carrier's ids in place of the phone's, for trucks that were made on the phone. */
export function replaceIDsInOdometers(carriersID: (id: number) => number): void {
  const days = truckDays().map((one) => ({ ...one, truck: carriersID(one.truck) }))
  noteSettings({ TRUCK_STANDS: JSON.stringify(days) })
  told.truck = carriersID(told.truck)
}

/** Odometers by truck id, of today and yesterday. Counts from 0 are left out. */
export function knownMiles(): Record<number, number> {
  const { routeTractorID: truck, routeODEnd } = routeData
  const recent = truckDays().filter(({ day }) => day >= dayDelta(todayMidnight(), -1))
  const known = [...recent, { truck, miles: routeODEnd ?? 0 }].filter(({ miles }) => !isFromZero(miles))
  return Object.fromEntries(known.map(({ truck, miles }) => [truck, miles]))
}
