// What an engine is to the driver. Whoever links to one, believes it, stores its records or gives its device a program, asks here.
import { computed } from 'vue'
import { record } from '../../core/record.ts'
import { validateVin } from '../../core/text/validation.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isSerialDevice } from '../facts/engineDevice.ts'
import { configText, storeSettings } from '../settings.ts'
import { plainVin } from './assets.ts'
import { sameText } from './names.ts'

/** His truck's, another one's, or nobody can tell yet: that one becomes his by riding along. */
export type Whose = 'his' | 'other' | 'unknown'

/** What is known of it; a silent engine tells no VIN. No list has a device over Bluetooth serial, nor a browser's own name for one. */
export type Engine = { serial: string; vin: string; isNeverListed?: boolean; countsElsewhere?: boolean }

/** The odometer that the linked engine told last, where that can't be his truck's; else Infinity. */
export const strange = record(() => ({ odometer: Infinity }))

/** An engine that is known to sit in a truck: it rode with him there, or he has said so. */
type Seat = { truck: number; engine: string }

export type TruckFacts = {
  /** 0 while nobody has named one. */
  truck: number
  seats: Seat[]
  assets: (Pick<Asset, 'ID' | 'VIN'> & Partial<Pick<Asset, 'FI' | 'OVIN'>>)[]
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
  const seats = [tablets, ...readSeats(configText('PAIRED_BY_DRIVER')), ...rode()].filter(
    ({ engine }) => engine,
  )
  return { truck, seats, assets: [...referenceLists.assetList, { ID, VIN }] }
}

export const nameOf = ({ serial, vin }: Engine) => serial || vin

const vinOf = ({ OVIN, VIN }: TruckFacts['assets'][number]) => plainVin(OVIN || VIN)

const trucksWith = ({ serial, vin }: Engine, assets: TruckFacts['assets']) =>
  assets
    .filter((asset) => asset.ID && (sameText(asset.FI, serial) || (validateVin(vin) && vinOf(asset) === vin)))
    .map(({ ID }) => ID)

/** Device list and engine may disagree: whichever of them names his truck is believed. */
export function whoseEngine(engine: Engine, { truck, seats, assets } = truckFacts()): Whose {
  const ofTruck = seats.filter((seat) => seat.truck === truck)
  if (!engine.countsElsewhere && ofTruck.some((seat) => seat.engine === nameOf(engine))) return 'his'
  if (!truck) return 'unknown'
  // A device that was moved to another truck keeps its serial, and its place in the carrier's list.
  const rodeElsewhere = seats.some((seat) => seat.truck && seat.engine === engine.serial)
  if (engine.countsElsewhere || rodeElsewhere)
    return whoseEngine({ serial: '', vin: engine.vin }, { truck, seats: [], assets })
  const own = assets.filter(({ ID }) => ID === truck)
  if (trucksWith(engine, own).length > 0) return 'his'
  if (trucksWith(engine, assets).length > 0) return 'other'

  const hasAnother =
    (nameOf(engine) && ofTruck.length > 0) ||
    (engine.serial && !engine.isNeverListed && own.some(({ FI }) => FI)) ||
    (engine.vin && own.some((asset) => validateVin(vinOf(asset))))
  return hasAnother ? 'other' : 'unknown'
}

/** The engine that the phone is linked to, or was so last. A "-" tells that the VIN is the list's. */
export const linkedEngine = (): Engine => ({
  serial: obdData.lastOBDLinkSN || configText('MODEM_ADDRESS').replaceAll(':', ''),
  vin: obdData.lastVIN.includes('-') ? '' : plainVin(obdData.lastVIN),
  isNeverListed: isSerialDevice() || !obdData.lastOBDLinkSN,
  countsElsewhere: strange.odometer !== Infinity,
})

/** Would it be his if he were in that truck? By its names: each truck has its own odometer. */
export const isEngineOf = (truck: number) =>
  whoseEngine({ ...linkedEngine(), countsElsewhere: false }, truckFacts(truck)) === 'his'

// Each word of the engine asks these, and a carrier may have thousands of trucks: they are reckoned anew only after a change.
const hasHisName = computed(() => isEngineOf(ownTruck()))
const isHis = computed(() => whoseEngine(linkedEngine()) === 'his')
const truckNow = computed(() => {
  const { countsElsewhere, vin, serial } = linkedEngine()
  const known = { vin, serial: countsElsewhere ? '' : serial }
  return isHis.value ? ownTruck() : (trucksWith(known, referenceLists.assetList).at(-1) ?? -1)
})

/** Its odometer may become the route's: that tells whether it is. */
export const isNamedAsRoutes = () => hasHisName.value

/** What it tells is the route's then. */
export const isEngineOfRoute = () => isHis.value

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
  const trucks = trucksWith({ serial: engine.serial, vin: plainVin(vin) }, referenceLists.assetList)
  return trucks.findLast((truck) => truck !== truckNow.value) ?? -1
}

/** Whatever the lists say, it sits in his truck. */
export function seatEngine(engine: Engine): void {
  const seat = { truck: ownTruck(), engine: nameOf(engine) }
  if (rode().some(({ truck, engine }) => truck === seat.truck && engine === seat.engine)) return
  storeSeats([seat, ...rode().filter(({ truck, engine }) => truck !== seat.truck && engine !== seat.engine)])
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
  const listed = trucksWith(engine, referenceLists.assetList)
  const isHis = whoseEngine(engine) === 'his'
  if (isHis ? listed.some((truck) => truck !== ownTruck()) : listed.length === 0) seatEngine(engine)
}

/** Who had no truck yet has ridden in this one. */
export const nameTruckOfRide = (truck: number) =>
  storeSeats(rode().map((seat) => (seat.truck === 0 ? { ...seat, truck } : seat)))
