// Today's truck and trailer. Nobody else writes them, and each other one comes with its own papers and odometer.
import { signal } from '../../core/signal.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import type { DaySummary } from '../../records/log/eldSummaryObj.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { noteSettings } from '../settings.ts'
import { getAssetIDFromName, getAssetNameFromID, getOdometerOffsetsFromAssetID, plainVin } from './assets.ts'
import { sameText } from './names.ts'
import { lastOdometerOf, noteLeft } from './odometerReadings.ts'
import { isEngineOf } from './whoseEngine.ts'

/** The route has another truck, or its first one: whoever said so. 0 is none. */
export const truckChanged = signal<{ before: number; now: number }>()

/**
 * The route's truck is this one; 0 is none. Another truck brings all that is its own, an empty plate and VIN included,
 * and its odometer begins anew: who knows it writes it afterwards. The same one keeps what the driver typed.
 */
export function takeTruck(assetID: number): void {
  const truck = Math.max(0, assetID)
  const before = routeData.routeTractorID
  if (truck !== before) noteLeft()
  Object.assign(routeData, { routeTractorID: truck }, isOther(before, truck) && beginningOf(truck))
  takePapersFromList()
  if (truck === before) return
  const { dash = 0, engine = 0 } = getOdometerOffsetsFromAssetID(truck) ?? {}
  Object.assign(dashboard, { dashBoardOffset: dash, engineOffset: engine })
  if (routeData.currDistance === null) noteSettings({ CURR_DISTANCE: 0, CURR_MILEAGE: 0 })
  truckChanged.emit({ before, now: truck })
}

/** Until its engine tells one, it stands where he left it. What it told before somebody else drove it is none. */
function odometerOf(truck: number): number {
  const { lastTruckDistance: miles, lastTruckDistanceTimeStamp: toldAt } = obdData
  const isTold = isEngineOf(truck) && timeSince(toldAt) < 10 * SECOND
  return isTold ? Math.max(0, miles) : lastOdometerOf(truck)
}

/** As `takeTruck`. Several trailers stand by their names beside the one, until it is one that isn't among them. */
export function takeTrailer(assetID: number): void {
  const trailer = Math.max(0, assetID)
  const isAnother = isOther(routeData.routeTrailerID, trailer)
  const names = isAmongSeveral(getAssetNameFromID(trailer)) ? routeData.lteTrailerNumber : ''
  const papers = { lteTrailerNumber: names, trailerLicense: '', trailerVin: '' }
  Object.assign(routeData, { routeTrailerID: trailer }, isAnother && papers)
  takePapersFromList()
}

/**
 * What the route lacks stands in the carrier's list, and what that says otherwise than `before` counts where nobody has typed
 * another. True when there was any.
 */
export function takePapersFromList(before: Asset[] = []): boolean {
  const old = papersIn(before)
  const news = papersIn(referenceLists.assetList).filter(
    ([name, text], place) =>
      text && text !== routeData[name] && ['', old[place][1]].includes(routeData[name]),
  )
  Object.assign(routeData, Object.fromEntries(news))
  return news.length > 0
}

function papersIn(list: Asset[]) {
  const [truck, trailer] = [routeData.routeTractorID, routeData.routeTrailerID].map((id) =>
    list.find(({ ID }) => id && ID === id),
  )
  return [
    ['truckLicense', cleanReason(truck?.LP ?? '')],
    ['driverEnteredVin', plainVin(truck?.VIN)],
    ['trailerLicense', cleanReason(trailer?.LP ?? '')],
    ['trailerVin', plainVin(trailer?.VIN)],
  ] as const
}

/** The carrier has given vehicles that were made on the phone ids of its own. */
export const renameVehicles = (own: (id: number) => number) =>
  Object.assign(routeData, {
    routeTractorID: own(routeData.routeTractorID),
    routeTrailerID: own(routeData.routeTrailerID),
  })

/** A lite app knows one truck and one trailer: the route and these days get them. */
export function takeLiteAssets(days: DaySummary[]): void {
  const [tractor, trailer] = ['Tractor', 'Trailer'].map(getAssetIDFromName)
  Object.assign(routeData, { routeTractorID: tractor, routeTrailerID: trailer })
  for (const day of days) {
    day.RouteTractorID = tractor
    if (!day.RouteTrailerID.includes(trailer)) day.RouteTrailerID.push(trailer)
  }
}

const isAmongSeveral = (trailer: string) =>
  routeData.lteTrailerNumber.split(',').some((name) => sameText(name.trim(), trailer))

function beginningOf(truck: number): Partial<RouteData> {
  const papers = { truckNumber: '', truckLicense: '', driverEnteredVin: '' }
  const odometer = truck > 0 ? odometerOf(truck) : 0
  const readings = { routeODStart: odometer, routeODEnd: odometer, currMileage: null, currDistance: null }
  return { ...papers, ...readings, editedOdometer: 0 }
}

/** What a route without a vehicle knows is the first one's. */
const isOther = (before: number, now: number) => before > 0 && now !== before
