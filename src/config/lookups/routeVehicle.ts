// Today's truck and trailer. Only this file writes them. Another truck or trailer comes with its own papers and odometer.
import { signal } from '../../core/signal.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import type { DaySummary } from '../../records/log/eldSummaryObj.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import { noteSettings } from '../settings.ts'
import {
  getAssetIDFromName,
  getAssetNameFromID,
  getBobFromID,
  getOdometerOffsetsFromAssetID,
  plainVin,
} from './assets.ts'
import { sameText } from './names.ts'
import { keepOdometers, odometersOf, replaceIDsInOdometers } from './odometerReadings.ts'

/** The driver leaves the route's truck for another one, or for none. It is still on the route. */
export const truckLeft = signal()

/** The route has got its first truck, another one, or none: 0. The driver, the carrier or the app may have changed it. */
export const truckChanged = signal<{ before: number; now: number }>()

/** The driver or the carrier names another truck; 0 is none. The driver has left the one before. */
export function takeTruck(assetID: number): void {
  if (isOther(routeData.routeTractorID, Math.max(0, assetID))) truckLeft.emit()
  putOnRoute(assetID)
}

/**
 * Puts on the route the truck in which the driver sits already, so that no drive ends. If it replaces another one, plate, VIN and odometer of
 * that one go, even if the new truck's are unknown. Who knows its odometer writes it afterwards. If the truck was on the route already, what the driver typed stays.
 */
export function putOnRoute(assetID: number): void {
  const truck = Math.max(0, assetID)
  const before = routeData.routeTractorID
  Object.assign(routeData, { routeTractorID: truck }, isOther(before, truck) && beginningOf(truck))
  takePapersFromList()
  if (truck === before) return
  // The first truck of a route has moved with the odometers that it has already.
  keepOdometers(routeData.routeODStart)
  const { dash = 0, engine = 0 } = getOdometerOffsetsFromAssetID(truck) ?? {}
  Object.assign(dashboard, { dashBoardOffset: dash, engineOffset: engine })
  // The next run must not find the calibration of the truck before.
  const { currDistance, currMileage } = routeData
  noteSettings({ CURR_DISTANCE: Number(currDistance), CURR_MILEAGE: Number(currMileage) })
  truckChanged.emit({ before, now: truck })
}

/**
 * Puts this trailer on the route, as `takeTruck` does. A driver with several trailers has one here, and the names of all in
 * `lteTrailerNumber`: "T1, T2". The names stay if the new one is among them.
 */
export function takeTrailer(assetID: number): void {
  const trailer = Math.max(0, assetID)
  const isAnother = isOther(routeData.routeTrailerID, trailer)
  const names = isAmongSeveral(getAssetNameFromID(trailer)) ? routeData.lteTrailerNumber : ''
  const papers = { lteTrailerNumber: names, trailerLicense: '', trailerVin: '' }
  Object.assign(routeData, { routeTrailerID: trailer }, isAnother && papers)
  takePapersFromList()
}

/**
 * Fills empty plates and VINs of the route from the carrier's list. `before`: the list until now. A plate that came from there follows the
 * new list; one that the driver has typed stays. True if anything changed.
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

/** Puts the carrier's ids in place of the phone's, for a truck and a trailer that were made on the phone. */
export function replaceIDsInRoute(carriersID: (id: number) => number): void {
  replaceIDsInOdometers(carriersID)
  Object.assign(routeData, {
    routeTractorID: carriersID(routeData.routeTractorID),
    routeTrailerID: carriersID(routeData.routeTrailerID),
  })
}

/** The lite app has only one truck, "Tractor", and one trailer, "Trailer". The route and all `days` get them. */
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
  const { first, last } = odometersOf(truck)
  const readings = { routeODStart: first, routeODEnd: last, currMileage: null, currDistance: null }
  return { ...papers, ...readings, editedOdometer: 0 }
}

/** The first vehicle of a route isn't another one: the plate and VIN that the route has already are its own. */
const isOther = (before: number, now: number) => before > 0 && now !== before

/** The route's truck runs without a trailer. */
export const isBobTail = () => getBobFromID(routeData.routeTractorID) === 1
