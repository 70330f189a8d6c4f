import { signal } from '../../core/signal.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { getAssetIDFromOVin, getAssetLPFromID, getAssetNameFromID, getAssetVinFromID } from './assets.ts'
import { sameText } from './names.ts'

/** The route has another truck, or its first one: whoever said so. 0 is none. */
export const truckChanged = signal<{ before: number; now: number }>()

/**
 * The route's truck is this one; 0 is none. Another truck brings all that is its own, an empty plate and VIN included,
 * and its odometer begins anew: who knows it writes it afterwards. The same one keeps what the driver typed.
 */
export function takeTruck(assetID: number): void {
  const truck = vehicleOf(assetID)
  const before = routeData.routeTractorID
  const isHeard = truck.id > 0 && getAssetIDFromOVin(obdData.lastVIN) === truck.id
  const odometer = isHeard ? Math.max(0, obdData.lastTruckDistance) : 0
  Object.assign(routeData, changesWithTruck(routeData, { ...truck, odometer }))
  if (truck.id !== before) truckChanged.emit({ before, now: truck.id })
}

/** As `takeTruck`. Several trailers stand by their names beside the one, until it is one that isn't among them. */
export function takeTrailer(assetID: number): void {
  if (isOther(routeData.routeTrailerID, assetID) && !isAmongSeveral(getAssetNameFromID(assetID)))
    routeData.lteTrailerNumber = ''
  Object.assign(routeData, changesWithTrailer(routeData, vehicleOf(assetID)))
}

const isAmongSeveral = (trailer: string) =>
  routeData.lteTrailerNumber.split(',').some((name) => sameText(name.trim(), trailer))

const vehicleOf = (id: number): Vehicle =>
  id > 0 ? { id, license: getAssetLPFromID(id), vin: getAssetVinFromID(id) } : { id: 0, license: '', vin: '' }

type Vehicle = { id: number; license: string; vin: string }
/** `odometer`: 0 until its engine tells one. */
type Truck = Vehicle & { odometer: number }
type Changes = Partial<RouteData>

function changesWithTruck({ routeTractorID }: RouteData, { id, license, vin, odometer }: Truck): Changes {
  const papers = { truckLicense: license, driverEnteredVin: vin }
  if (!isOther(routeTractorID, id)) return { routeTractorID: id, ...filled(papers) }
  return { routeTractorID: id, ...papers, routeODStart: odometer, routeODEnd: odometer, editedOdometer: 0 }
}

function changesWithTrailer({ routeTrailerID }: RouteData, { id, license, vin }: Vehicle): Changes {
  const papers = { trailerLicense: license, trailerVin: vin }
  return { routeTrailerID: id, ...(isOther(routeTrailerID, id) ? papers : filled(papers)) }
}

/** What a route without a vehicle knows is the first one's. */
const isOther = (before: number, now: number) => before > 0 && now !== before

const filled = (papers: Changes): Changes =>
  Object.fromEntries(Object.entries(papers).filter(([, value]) => value !== ''))
