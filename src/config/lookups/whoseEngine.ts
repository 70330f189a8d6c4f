// What an engine is to the driver. Whoever links to one, believes it, stores its records or gives its device a program, asks here.
import { computed } from 'vue'
import { validateVin } from '../../core/text/validation.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isSerialDevice } from '../facts/engineDevice.ts'
import { configText, storeSettings } from '../settings.ts'
import { plainVin } from './assets.ts'
import { sameText } from './names.ts'
import { countsOn, knownMiles, toldBy } from './odometerReadings.ts'

/** His truck's, another one's, or nobody can tell yet: that one becomes his by riding along. */
export type Whose = 'his' | 'other' | 'unknown'

/** What is known of it; a silent engine tells no VIN and no miles. No list has a device over Bluetooth serial, nor a browser's own name for one. */
export type Engine = { serial: string; vin: string; isNeverListed?: boolean; miles?: number }

/** An engine that is known to sit in a truck: it rode with him there, or he has said so. */
type Seat = { truck: number; engine: string }

export type TruckFacts = {
  /** 0 while nobody has named one. */
  truck: number
  seats: Seat[]
  assets: (Pick<Asset, 'ID' | 'VIN'> & Partial<Pick<Asset, 'FI' | 'OVIN'>>)[]
  /** Where each truck stands, as far as the phone knows. */
  counted: Record<number, number>
}

/** The route's truck, or the tablet's while there is no route; 0 for none. */
export const ownTruck = () => routeData.routeTractorID || tabletPair.assetID

const MOST_SEATS = 20
const rode = () => readSeats(configText('RODE_ALONG'))
const readSeats = (text: string): Seat[] =>
  text
    .split(',')
    .filter(Boolean)
    .map((seat) => seat.split(' '))
    .map(([truck, engine]) => ({ truck: Number(truck), engine }))

function truckFacts(truck = ownTruck()): TruckFacts {
  const { routeTractorID: ID, driverEnteredVin: VIN } = routeData
  const tablets = { truck: tabletPair.assetID, engine: tabletPair.fobID }
  const lastOf = ({ engine }: Seat, place: number, seats: Seat[]) =>
    seats.findIndex((seat) => seat.engine === engine) === place
  const seats = [
    ...[tablets, ...readSeats(configText('PAIRED_BY_DRIVER'))].filter(({ engine }) => engine),
    ...rode().filter(lastOf),
  ]
  return { truck, seats, assets: [...referenceLists.assetList, { ID, VIN }], counted: knownMiles() }
}

export const nameOf = ({ serial, vin }: Engine) => serial || vin

const vinOf = ({ OVIN, VIN }: TruckFacts['assets'][number]) => plainVin(OVIN || VIN)

const CLOSE = 2
/** The engine counts where this truck stands: a list may be old, or a device new. */
const countsThere = ({ miles = 0 }: Engine, stands = 0) =>
  stands > 0 && miles > 0 && Math.abs(miles - stands) <= CLOSE
const countsElsewhere = ({ miles = 0 }: Engine, stands = 0) =>
  stands > 0 && miles > 0 && !countsOn(stands, miles)

/** A device that was moved to another truck keeps its serial, and its place in the carrier's list. */
const trucksWith = (engine: Engine, { assets, counted }: Pick<TruckFacts, 'assets' | 'counted'>) =>
  assets
    .filter(
      (asset) =>
        asset.ID &&
        ((sameText(asset.FI, engine.serial) && !countsElsewhere(engine, counted[asset.ID])) ||
          (validateVin(engine.vin) && vinOf(asset) === engine.vin)),
    )
    .map(({ ID }) => ID)

/** Device list and engine may disagree: whichever of them names his truck is believed. */
export function whoseEngine(engine: Engine, facts = truckFacts()): Whose {
  const { truck, seats, assets, counted } = facts
  const ofTruck = seats.filter((seat) => seat.truck === truck)
  const isSeated = ofTruck.some((seat) => seat.engine === nameOf(engine))
  // Who names a truck after a ride may mean the next one, although the route counts on from that engine.
  const rodeUnnamed = seats.some((seat) => !seat.truck && seat.engine === nameOf(engine))
  if (!rodeUnnamed && countsThere(engine, counted[truck])) return 'his'
  if (isSeated && !countsElsewhere(engine, counted[truck])) return 'his'
  if (!truck) return 'unknown'
  const isListed = assets.some(({ FI }) => sameText(FI, engine.serial))
  const rodeElsewhere = seats.some((seat) => seat.truck && seat.engine === engine.serial)
  if (rodeElsewhere || (isListed && trucksWith({ ...engine, vin: '' }, facts).length === 0))
    return whoseEngine({ serial: '', vin: engine.vin }, { ...facts, seats: [] })
  const own = assets.filter(({ ID }) => ID === truck)
  if (trucksWith(engine, { assets: own, counted }).length > 0) return 'his'
  if (trucksWith(engine, facts).length > 0) return 'other'

  const hasAnother =
    (nameOf(engine) && ofTruck.length > 0) ||
    (engine.serial && !engine.isNeverListed && own.some(({ FI }) => FI)) ||
    (engine.vin && own.some((asset) => validateVin(vinOf(asset))))
  return hasAnother ? 'other' : 'unknown'
}

/** The engine that the phone is linked to, or was so last. A "-" tells that the VIN is the list's. */
export function linkedEngine(): Engine {
  const serial = obdData.lastOBDLinkSN || configText('MODEM_ADDRESS').replaceAll(':', '')
  const vin = obdData.lastVIN.includes('-') ? '' : plainVin(obdData.lastVIN)
  const isNeverListed = isSerialDevice() || !obdData.lastOBDLinkSN
  return { serial, vin, isNeverListed, miles: toldBy(serial || vin) }
}

/** Would it be his if he were in that truck? */
export const isEngineOf = (truck: number) => whoseEngine(linkedEngine(), truckFacts(truck)) === 'his'

// Each word of the engine asks these, and a carrier may have thousands of trucks: they are reckoned anew only after a change.
const isHis = computed(() => isEngineOf(ownTruck()))
const isNamedAsHis = computed(() => whoseEngine({ ...linkedEngine(), miles: undefined }) === 'his')
const truckNow = computed(() => (isHis.value ? ownTruck() : (trucksListed(linkedEngine()).at(-1) ?? -1)))

/** The carrier's, by its lists, that can be the one. */
export const trucksListed = (engine: Engine) =>
  trucksWith(engine, { assets: referenceLists.assetList, counted: knownMiles() })

/** Lists, VIN or driver name the linked engine as the route truck's, whatever it counts: `followEngine` judges its odometer. */
export const mayBeRoutes = () => isHis.value || isNamedAsHis.value

/** What it tells is the route's then. */
export const isEngineOfRoute = () => isHis.value

/** The route counts on from an engine that isn't known to be its truck's: he named that one after the ride. */
export const isCountBorrowed = () => !isHis.value && countsThere(linkedEngine(), routeData.routeODEnd ?? 0)

/** For the records of the engine that talks; -1 for one of which nobody knows the truck. */
export const truckOfEngine = () => truckNow.value

/** More than a device holds. */
const MOST_MILES_STORED = 15_000

/** For what its device has stored: one that was moved brings along records of its last truck, whose odometer differs. */
export function truckOfStored({ vin, miles }: { vin: string; miles: number }): number {
  const engine = linkedEngine()
  // While the device slips, the route knows better.
  const isHere = [obdData.lastTruckDistance, routeData.routeODEnd ?? 0]
    .map((now) => now - miles)
    .some((since) => since > -2 && since < MOST_MILES_STORED)
  const isCounted = miles > 1 && obdData.lastTruckDistance > 1
  if (isHere || !isCounted || (vin && plainVin(vin) === engine.vin)) return truckNow.value
  const { serial } = engine
  const rodeIn = rode()
    .filter((seat) => seat.engine === serial)
    .map(({ truck }) => truck)
  const trucks = [...trucksListed({ serial, vin: plainVin(vin) }).reverse(), ...rodeIn]
  return trucks.find((truck) => truck && truck !== truckNow.value) ?? -1
}

/** Whatever the lists say, it sits in his truck. */
export function seatEngine(engine: Engine): void {
  const seat = { truck: ownTruck(), engine: nameOf(engine) }
  const last = rode().find(({ engine }) => engine === seat.engine)
  if (last?.truck !== seat.truck) storeSeats([seat, ...rode().filter(({ truck }) => truck !== seat.truck)])
}

const storeSeats = (seats: Seat[]) =>
  void storeSettings({
    RODE_ALONG: seats
      .slice(0, MOST_SEATS)
      .map(({ truck, engine }) => `${truck} ${engine}`)
      .join(),
  })

/** The engine moves as the phone moves. One that a list gives to another truck is still that truck's. */
export function noteRide(): void {
  const engine = linkedEngine()
  const listed = trucksListed(engine)
  if (!listed.includes(ownTruck()) && (isHis.value || listed.length === 0)) seatEngine(engine)
}
