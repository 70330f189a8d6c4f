// Tells whether an engine belongs to the driver's truck. Ask here before you link to an engine, believe what it tells, store its records or
// update the firmware of its device.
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
import { isBelieved, isFromZero, knownMiles, NO_TRUCK, told } from './odometerReadings.ts'

/** In whose truck an engine sits. `his`: the driver's. `unknown`: nobody can tell yet; if the phone rides along, it becomes his. */
export type Whose = 'his' | 'other' | 'unknown'

/**
 * What is known of an engine. A silent one tells neither VIN nor miles. `isNeverListed`: its serial can't stand in the carrier's list. That
 * is so for a device over Bluetooth serial, and for one that a browser names in its own way.
 */
export type Engine = { serial: string; vin: string; isNeverListed?: boolean; miles?: number }

export type TruckFacts = {
  /** The driver's truck; 0 while nobody has named one. */
  truck: number
  /** By `seatOf`. */
  seats: string[]
  assets: (Pick<Asset, 'ID' | 'VIN'> & Partial<Pick<Asset, 'FI' | 'OVIN'>>)[]
  /** The trucks' odometers by their ids, as far as the phone knows them. */
  counted: Record<number, number>
}

/** The route's truck. If it has none, the truck that the tablet is paired with; 0 if there is none either. */
export const ownTruck = () => routeData.routeTractorID || tabletPair.assetID

/**
 * "118 SN42": this engine is known to sit in Truck 118, as the driver has said so, or his phone rode along with it. "0 SN42": he hadn't
 * named the truck.
 */
export const seatOf = (truck: number, engine: string) => `${truck} ${engine}`
const isIn = (truck: number) => (seat: string) => seat.startsWith(`${truck} `)
const engineIn = (seat: string) => seat.split(' ')[1]

const MOST_SEATS = 20
/** The engine that the driver rode with last comes first. */
const rode = () => configText('RODE_ALONG').split(',').filter(Boolean)

function truckFacts(): TruckFacts {
  const { routeTractorID: ID, driverEnteredVin: VIN } = routeData
  const lastOf = (seat: string, place: number, seats: string[]) =>
    seats.findIndex((other) => engineIn(other) === engineIn(seat)) === place
  const { assetID, fobID } = tabletPair
  const said = [fobID && seatOf(assetID, fobID), configText('PAIRED_BY_DRIVER')].filter(Boolean)
  const seats = [...said, ...rode().filter(lastOf)]
  const assets = [...referenceLists.assetList, { ID, VIN }]
  return { truck: ownTruck(), seats, assets, counted: knownMiles() }
}

export const nameOf = ({ serial, vin }: Engine) => serial || vin

const vinOf = ({ OVIN, VIN }: TruckFacts['assets'][number]) => plainVin(OVIN || VIN)

/** In miles. */
const CLOSE = 2
/** Whether the engine's odometer is the one that a truck had last. That tells more than the carrier's list, which may be old. */
const countsThere = ({ miles = 0 }: Engine, stands = 0) =>
  miles > 0 && stands > 0 && Math.abs(miles - stands) <= CLOSE
/** Whether the odometer allows that the engine sits in this truck. If nobody knows where the truck stood, it may be that of another one. */
const fitsIn = (truck: number, engine: Engine, counted: TruckFacts['counted']) =>
  counted[truck]
    ? !engine.miles || isBelieved(engine.miles, counted[truck])
    : !Object.values(counted).some((stands) => countsThere(engine, stands))

/**
 * The trucks that the engine may sit in, by its serial or VIN. The serial alone doesn't prove it: a device that was moved to another truck
 * still stands beside the old one in the carrier's list. If the odometer doesn't fit that truck, the serial doesn't count.
 */
const trucksWith = (engine: Engine, { assets, counted }: Pick<TruckFacts, 'assets' | 'counted'>) =>
  assets
    .filter(
      (asset) =>
        (sameText(asset.FI, engine.serial) && fitsIn(asset.ID, engine, counted)) ||
        (validateVin(engine.vin) && vinOf(asset) === engine.vin),
    )
    .map(({ ID }) => ID)

/** The device's serial and the engine's VIN may name two trucks. If one of them is the driver's, the engine is his. */
export function whoseEngine(engine: Engine, facts = truckFacts()): Whose {
  const { truck, seats, assets, counted } = facts
  // The phone rode along with this engine before the driver had named a truck. If he names one now, it may be his next truck. The route has
  // counted on from this engine, so its odometer fits, and proves nothing.
  const rodeUnnamed = seats.includes(seatOf(0, nameOf(engine)))
  if (!rodeUnnamed && countsThere(engine, counted[truck])) return 'his'
  const isSeated = [engine.serial, engine.vin].some((name) => name && seats.includes(seatOf(truck, name)))
  if (isSeated && fitsIn(truck, engine, counted)) return 'his'
  if (!truck) return 'unknown'
  const trucks = trucksWith(engine, facts)
  if (trucks.length > 0) return trucks.includes(truck) ? 'his' : 'other'

  // Its odometer fits no truck under which the list has this device. That was moved, and only the VIN of its engine tells anything.
  const isMoved = assets.some(({ FI }) => sameText(FI, engine.serial))
  const own = assets.filter(({ ID }) => ID === truck)
  const hasAnotherDevice =
    (nameOf(engine) && seats.some(isIn(truck)) && !isSeated) ||
    (engine.serial && !engine.isNeverListed && own.some(({ FI }) => FI))
  const hasAnotherVin = engine.vin && own.some((asset) => validateVin(vinOf(asset)))
  return hasAnotherVin || (hasAnotherDevice && !isMoved) ? 'other' : 'unknown'
}

/** The engine of the phone's present or last link. A VIN with a "-" comes from the carrier's list, not from the engine, and is left out. */
export function linkedEngine(): Engine {
  const serial = obdData.lastOBDLinkSN || configText('MODEM_ADDRESS').replaceAll(':', '')
  const vin = obdData.lastVIN.includes('-') ? '' : plainVin(obdData.lastVIN)
  const isNeverListed = isSerialDevice() || !obdData.lastOBDLinkSN
  return { serial, vin, isNeverListed, miles: told.engine === (serial || vin) ? told.miles : 0 }
}

// Every line from the engine asks for these, and a carrier may have thousands of trucks. So they are computed only after a change.
const whoseNow = computed(() => whoseEngine(linkedEngine()))
const truckNow = computed(() =>
  isEngineOfRoute() ? ownTruck() : (trucksListed(linkedEngine()).at(-1) ?? NO_TRUCK),
)

/** The trucks of the carrier's list that the engine may sit in. */
export const trucksListed = (engine: Engine) =>
  trucksWith(engine, { assets: referenceLists.assetList, counted: knownMiles() })

/** Whether the linked engine is that of the route's truck: then its speed and odometer count for the route. */
export const isEngineOfRoute = () => whoseNow.value === 'his'
/** Whether the driver has ridden with the linked engine in the route's truck before. Others may have driven it far since. */
export const isEngineKnownHere = (name = nameOf(linkedEngine())) => rode().includes(seatOf(ownTruck(), name))

/** Whether the route's odometer comes from an engine that isn't its truck's: the driver named the truck only after the ride. */
export const isCountBorrowed = () =>
  !isEngineOfRoute() && countsThere(linkedEngine(), routeData.routeODEnd ?? 0)

/** The truck whose id goes into the linked engine's records; -1 if nobody knows in which truck the engine sits. */
export const truckOfEngine = () => truckNow.value

/** In miles. No truck comes farther in the time that a device remembers. */
const REMEMBERED = 5000

/**
 * The truck of a record that the device has stored; -1 if nobody knows it. A device that was moved to another truck still has records of
 * the one before. Their VIN or odometer tells them apart.
 */
export function truckOfStored({ vin, miles }: { vin: string; miles: number }): number {
  const [truck, engine] = [truckNow.value, linkedEngine()]
  const way = Math.abs(miles - (knownMiles()[truck] ?? miles))
  const isHere = vin && engine.vin ? plainVin(vin) === engine.vin : isFromZero(miles) || way < REMEMBERED
  return isHere ? truck : (trucksListed({ serial: '', vin: plainVin(vin) }).at(-1) ?? NO_TRUCK)
}

/** Notes that this engine sits in the driver's truck, whatever the carrier's list says. */
export function seatEngine(engine: Engine): void {
  const [truck, name] = [ownTruck(), nameOf(engine)]
  const seat = seatOf(truck, name)
  if (rode().find((other) => engineIn(other) === name) === seat) return
  const others = rode().filter((other) => other !== seat)
  void storeSettings({ RODE_ALONG: [seat, ...others].slice(0, MOST_SEATS).join() })
}

/**
 * Call it when engine and phone move together: then it is noted that the engine sits in the driver's truck. If the carrier's list gives the
 * engine to another truck, the list is believed, unless the engine is known as his.
 */
export function noteRide(): void {
  const [engine, truck] = [linkedEngine(), ownTruck()]
  const listed = trucksListed(engine)
  const mayBeHis = isEngineOfRoute() || (listed.length === 0 && fitsIn(truck, engine, knownMiles()))
  if (!mayBeHis) return
  // The workshop may move the device, but not the VIN.
  for (const one of [
    { serial: '', vin: engine.vin },
    { ...engine, vin: '' },
  ])
    if (nameOf(one) && !trucksListed(one).includes(truck)) seatEngine(one)
}
