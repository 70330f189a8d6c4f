import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { noteSettings } from '../settings.ts'
import {
  getAssetIDFromOVin,
  getAssetLPFromID,
  getAssetNameFromID,
  getAssetOVinDVinFromID,
  getAssetVinFromID,
  getOdometerOffsetsFromAssetID,
} from './assets.ts'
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
  Object.assign(routeData, changesWithTruck(routeData, truck))
  if (truck.id === before) return
  const { dash = 0, engine = 0 } = getOdometerOffsetsFromAssetID(truck.id) ?? {}
  Object.assign(dashboard, { dashBoardOffset: dash, engineOffset: engine })
  if (routeData.currDistance === null) noteSettings({ CURR_DISTANCE: 0, CURR_MILEAGE: 0 })
  truckChanged.emit({ before, now: truck.id })
}

/** The truck whose engine was heard last: by its VIN, where the carrier knows that, and else the route's. */
export function truckOfEngine(): number {
  const { routeTractorID } = routeData
  if (getAssetOVinDVinFromID(routeTractorID) === `-${obdData.lastVIN}`) return routeTractorID
  const told = getAssetIDFromOVin(obdData.lastVIN)
  return told > 0 ? told : routeTractorID
}

/** Its odometer is the route's then. A route without a truck takes any. */
export const isEngineOfRoute = () => [0, truckOfEngine()].includes(routeData.routeTractorID)

/** 0 until its engine tells one. What it told before somebody else drove it is none. */
const odometerOf = (truck: number) =>
  getAssetIDFromOVin(obdData.lastVIN) === truck &&
  Date.now() - obdData.lastTruckDistanceTimeStamp < 10 * SECOND
    ? Math.max(0, obdData.lastTruckDistance)
    : 0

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
type Changes = Partial<RouteData>

function changesWithTruck({ routeTractorID }: RouteData, { id, license, vin }: Vehicle): Changes {
  const papers = { truckLicense: license, driverEnteredVin: vin }
  if (!isOther(routeTractorID, id)) return { routeTractorID: id, ...filled(papers) }
  const odometer = id > 0 ? odometerOf(id) : 0
  const readings = { routeODStart: odometer, routeODEnd: odometer, currMileage: null, currDistance: null }
  return { routeTractorID: id, ...papers, ...readings, editedOdometer: 0 }
}

function changesWithTrailer({ routeTrailerID }: RouteData, { id, license, vin }: Vehicle): Changes {
  const papers = { trailerLicense: license, trailerVin: vin }
  return { routeTrailerID: id, ...(isOther(routeTrailerID, id) ? papers : filled(papers)) }
}

/** What a route without a vehicle knows is the first one's. */
const isOther = (before: number, now: number) => before > 0 && now !== before

const filled = (papers: Changes): Changes =>
  Object.fromEntries(Object.entries(papers).filter(([, value]) => value !== ''))
