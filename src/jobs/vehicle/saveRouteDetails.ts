import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID, hasDriver } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { signal } from '../../core/signal.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { gpsOdometer, tellGpsOdometer } from '../../location/track/gpsOdometer.ts'
import { restartBgGeo } from '../../location/tracker.ts'
import { isClockBehind } from '../../recording/clock/trustedClock.ts'
import {
  type DaySummary,
  eldSummaryObj,
  storeELDSummary,
  summaryOf,
} from '../../records/log/eldSummaryObj.ts'
import { beginRoute, type PastRoute, type RouteData, routeData } from '../../records/route/routeData.ts'
import { papersOf, TODAYS_VEHICLE } from '../../records/route/routeSaves.ts'
import { storeRoute } from './routeRows.ts'
import { storeSurely } from './storeSurely.ts'

const { after } = ownTimers()

const RETRY = 10 * SECOND

/** The route waits for the server. */
export const routeStored = signal()

/**
 * Makes lasting what `routeData` says of today's route and vehicle, and sends it to the carrier. With `pastRoute`, also
 * what the driver adds to a past day. False when the phone couldn't store it.
 */
export async function saveRouteDetails({ pastRoute }: { pastRoute?: PastRoute } = {}): Promise<boolean> {
  // An engine may go on talking when nobody is signed in: the next driver has a route of his own.
  if (!hasDriver()) return false
  if (isUnknown(routeData)) {
    after(nameOf(pastRoute), RETRY, () => void saveRouteDetails({ pastRoute }))
    return false
  }
  // A phone that slept over midnight hasn't begun the day yet: what he says now would count for the last one.
  if (routeData.RouteDate < todayMidnight() && !isClockBehind()) beginRoute(todayMidnight())
  if (build.liteVer && eldSummaryObj.days.length === 0) return false
  void beginGpsOdometer()
  summariseToday(pastRoute)
  const storing = storeFor(getPeopleID(), pastRoute)
  // Each position tells whose truck it is.
  void restartBgGeo()

  return storing
}

/**
 * After a sign-in the engine speaks before the first job list has come: the carrier would forget truck, trailer and document.
 */
const isUnknown = ({ RouteID, routeTractorID, routeTrailerID, routeTrackingID }: RouteData) =>
  !(RouteID || routeTractorID || routeTrailerID || routeTrackingID)

/** What he added to a past day stands nowhere else. */
const nameOf = (added: PastRoute | undefined) =>
  added && added.date !== todayMidnight() ? papersOf(added.date) : TODAYS_VEHICLE

const storeFor = (driver: number, pastRoute?: PastRoute) =>
  storeSurely(nameOf(pastRoute), async () => {
    if (driver !== getPeopleID()) return true
    const isStored = await storeRoute(pastRoute)
    routeStored.emit()
    return isStored
  })

/** Once a day, for a phone that no engine has told the odometer: its own count goes on from there. */
async function beginGpsOdometer(): Promise<void> {
  const { routeODStart } = routeData
  const today = todayMidnight()
  if (!routeODStart || gpsOdometer.gpsOdometerIntialized) return
  if (configNumber('LAST_GPS_ODOMETER_RESET') === today) return
  if (await tellGpsOdometer(routeODStart, 'saveRouteDetails'))
    void storeSettings({ LAST_GPS_ODOMETER_RESET: today })
}

/** As the log and an officer's view read it. */
export const summariseToday = (pastRoute?: PastRoute) =>
  storeELDSummary(todayMidnight(), summaryOfToday(routeData, pastRoute))

function summaryOfToday(route: RouteData, pastRoute: PastRoute | undefined): Partial<DaySummary> {
  const { routeODStart, routeTrailerID, routeCoDriverID, CoDriverName } = route
  return {
    RouteODStart: rounded(routeODStart),
    RouteTrailerID: [routeTrailerID],
    CoDriverID: routeCoDriverID,
    CoDriverName: build.liteVer ? CoDriverName : getDriverNameFromID(routeCoDriverID),
    ...papersOfAnotherTruck(route),
    ...vehicleOfToday(route, pastRoute),
  }
}

/** Whatever has changed the truck: an officer would read the last one's plate. */
function papersOfAnotherTruck({ routeTractorID, truckLicense }: RouteData): Partial<DaySummary> {
  const before = summaryOf(todayMidnight())?.RouteTractorID
  if (!before || before === routeTractorID) return {}
  return { RouteTractorLicense: cleanReason(truckLicense), DriverEnteredVIN: '' }
}

/** What the driver adds to a past day says nothing of today, and he may add it to today itself. */
function vehicleOfToday(route: RouteData, pastRoute: PastRoute | undefined): Partial<DaySummary> {
  if (pastRoute && pastRoute.date !== todayMidnight()) return {}
  const { routeODEnd, routeTractorID, routeTrackingID } = pastRoute ?? route
  return {
    RouteODEnd: rounded(routeODEnd),
    RouteTractorID: routeTractorID,
    RouteTrackingID: cleanReason(routeTrackingID),
    StartOdometerAOBRD: route.startOdometerAOBRD,
    EndOdometerAOBRD: route.endOdometerAOBRD,
  }
}

const rounded = (odometer: number | null) => (odometer === null ? null : Math.round(odometer))
