import { db } from '../config/db.ts'
import { getDriverNameFromID } from '../config/lookups/names.ts'
import { configNumber, storeSettings } from '../config/settings.ts'
import { getPeopleID, hasDriver } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { signal } from '../core/signal.ts'
import { cleanReason } from '../core/text/texts.ts'
import { SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { gpsOdometer, tellGpsOdometer } from '../location/track/gpsOdometer.ts'
import { restartBgGeo } from '../location/tracker.ts'
import type { Statement } from '../platform/storage/database.ts'
import { type DaySummary, eldSummaryObj, storeELDSummary, summaryOf } from '../records/log/eldSummaryObj.ts'
import { type Papers, papersAs } from '../records/route/papers.ts'
import { type RouteData, routeData } from '../records/route/routeData.ts'
import { correct } from './declared.ts'
import { beginToday, hearPresent, presentPapers } from './present.ts'
import { completion, savedRoute } from './upload/routeRows.ts'
import { storeSurely, TODAYS_VEHICLE } from './upload/storeSurely.ts'
import { readWords, storedWords } from './words.ts'

const { after } = ownTimers()

const RETRY = 10 * SECOND

/** The route waits for the server. */
export const routeStored = signal()

/** Makes lasting what `routeData` says of today's route and vehicle, and sends it to the carrier. False when the phone couldn't store it. */
export const saveRouteDetails = () => save(TODAYS_VEHICLE, savedRoute)

/** So does what the driver says of a past day in order to certify it, and that day's last odometer. */
export function completeDay(day: number, said: Partial<Papers>): Promise<boolean> {
  correct(day, said)
  return save(`what completes ${day}`, () => completion(day))
}

async function save(name: string, rows: () => Statement[]): Promise<boolean> {
  // An engine may go on talking when nobody is signed in: the next driver has a route of his own.
  if (!hasDriver()) return false
  if (isUnknown(routeData)) {
    after(name, RETRY, () => void save(name, rows))
    return false
  }
  beginToday()
  if (build.liteVer && eldSummaryObj.days.length === 0) return false
  void beginGpsOdometer()
  hearPresent('saved')
  summariseToday()
  const driver = getPeopleID()
  const storing = storeSurely(name, async () => {
    if (driver !== getPeopleID()) return true
    if (!(await readWords())) return false
    const { ok } = await db.transact([...rows(), ...storedWords()])
    routeStored.emit()
    return ok
  })
  // Each position tells whose truck it is.
  void restartBgGeo()
  return storing
}

/**
 * After a sign-in the engine speaks before the first job list has come: the carrier would forget truck, trailer and document.
 */
const isUnknown = ({ RouteID, routeTractorID, routeTrailerID, routeTrackingID }: RouteData) =>
  !(RouteID || routeTractorID || routeTrailerID || routeTrackingID)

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
export function summariseToday(): void {
  const { truckLicense, truckNumber, trailerNames, ...present } = presentPapers()
  const [firstMiles, lastMiles] = [present.firstMiles, present.lastMiles].map(rounded)
  const coDriverName = build.liteVer ? present.coDriverName : getDriverNameFromID(present.coDriver)
  const document = cleanReason(present.document)
  const papers = { ...present, firstMiles, lastMiles, coDriverName, document }
  storeELDSummary(todayMidnight(), { ...papersAs('summary', papers), ...papersOfAnotherTruck(routeData) })
}

/** Whatever has changed the truck: an officer would read the last one's plate. */
function papersOfAnotherTruck({ routeTractorID, truckLicense }: RouteData): Partial<DaySummary> {
  const before = summaryOf(todayMidnight())?.RouteTractorID
  if (!before || before === routeTractorID) return {}
  return { RouteTractorLicense: cleanReason(truckLicense), DriverEnteredVIN: '' }
}

const rounded = (odometer: number | null) => (odometer === null ? null : Math.round(odometer))
