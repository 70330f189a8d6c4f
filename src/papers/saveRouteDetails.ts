import { db } from '../config/db.ts'
import { getDriverNameFromID } from '../config/lookups/names.ts'
import { configNumber, storeSettings } from '../config/settings.ts'
import { getPeopleID, hasDriver } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { allOf } from '../core/lists.ts'
import { signal } from '../core/signal.ts'
import { cleanReason } from '../core/text/texts.ts'
import { SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { tellGpsOdometer } from '../location/track/gpsOdometer.ts'
import { restartBgGeo } from '../location/tracker.ts'
import type { Statement } from '../platform/storage/database.ts'
import { duty } from '../records/log/duty.ts'
import { type DaySummary, eldSummaryObj, storeELDSummary, summaryOf } from '../records/log/eldSummaryObj.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { type Papers, papersAs } from '../records/route/papers.ts'
import { type RouteData, routeData } from '../records/route/routeData.ts'
import { correct, keepTodaysManifest } from './declared.ts'
import { beginToday, hearPresent, presentPapers } from './present.ts'
import { completion, savedRoute } from './upload/routeRows.ts'
import { storeSurely, TODAYS_VEHICLE } from './upload/storeSurely.ts'
import { readWords, storedWords } from './words.ts'

const { after } = ownTimers()

const RETRY = 10 * SECOND

/** The route, or something about its truck, was saved and waits to be sent. */
export const routeStored = signal()

/** Stores what `routeData` says of today's route and vehicle, and has it sent. False while it isn't stored. */
export const saveRouteDetails = () => save(TODAYS_VEHICLE, savedRoute)

/** The same for what completes one log day: what the driver enters to certify it, as a shipping document, or its last odometer. */
export function completeDay(day: number, said: Partial<Papers>): Promise<boolean> {
  correct(day, said)
  return save(`what completes ${day}`, () => completion(day))
}

async function save(name: string, rows: () => Statement[]): Promise<boolean> {
  // An engine goes on talking when nobody is signed in. The next driver has a route of his own.
  if (!hasDriver()) return false
  if (isUnknown(routeData)) {
    after(name, RETRY, () => void save(name, rows))
    return false
  }
  beginToday()
  // In the lite edition a day's vehicle stands in its summary: before the first one has come, there is nothing to save.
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
  // The position service sends the truck with each position, and reads it when it starts.
  void restartBgGeo()
  return storing
}

/**
 * Whether nothing is known of the route yet. After a sign-in, the engine may wish a save before the first job list has come: an empty route
 * would make the carrier forget truck, trailer and document.
 */
const isUnknown = ({ RouteID, routeTractorID, routeTrailerID, routeTrackingID }: RouteData) =>
  !(RouteID || routeTractorID || routeTrailerID || routeTrackingID)

/** Once a day, the position service is told the route's first odometer. It counts on from there while no engine is heard. */
async function beginGpsOdometer(): Promise<void> {
  const { routeODStart } = routeData
  const today = todayMidnight()
  if (!routeODStart || configNumber('LAST_GPS_ODOMETER_RESET') === today) return
  if (await tellGpsOdometer(routeODStart, 'saveRouteDetails'))
    void storeSettings({ LAST_GPS_ODOMETER_RESET: today })
}

/** Writes today's papers into today's summary and manifest, where the log and the officer's view read them. */
export function summariseToday(): void {
  // The summary gets these three from the carrier, or from `editManifest` when the driver changes them.
  const { truckLicense, truckNumber, trailerNames, ...present } = presentPapers()
  const [firstMiles, lastMiles] = [present.firstMiles, present.lastMiles].map(rounded)
  const coDriverName = build.liteVer ? present.coDriverName : getDriverNameFromID(present.coDriver)
  const document = cleanReason(present.document)
  const papers = { ...present, firstMiles, lastMiles, coDriverName, document }
  storeELDSummary(todayMidnight(), { ...papersAs('summary', papers), ...papersOfAnotherTruck(routeData) })
  keepTodaysManifest()
}

/** A drive has begun, or goes on into a new day. An officer reads all trailers of the day, also after the driver has changed them. */
export function notePulledTrailer(): void {
  const summary = summaryOf(todayMidnight())
  if (summary && duty.currentDuty === DRIVING)
    summary.PulledTrailers = allOf(presentPapers().trailers, summary.PulledTrailers)
}

/** After a change of trucks, the summary gets the new one's plate, and no VIN. An officer would otherwise read the last one's. */
function papersOfAnotherTruck({ routeTractorID, truckLicense }: RouteData): Partial<DaySummary> {
  const before = summaryOf(todayMidnight())?.RouteTractorID
  if (!before || before === routeTractorID) return {}
  return { RouteTractorLicense: cleanReason(truckLicense), DriverEnteredVIN: '' }
}

const rounded = (odometer: number | null) => (odometer === null ? null : Math.round(odometer))
