// Takes what the carrier says of today's truck, trailer, co-driver and document. What the driver has said since lies over it.
import { agreeOn, readAgreed } from '../config/agreed.ts'
import { db } from '../config/db.ts'
import { plainVin } from '../config/lookups/assets.ts'
import { joinOdometers, setOdometers } from '../config/lookups/routeOdometers.ts'
import { nameCoDriver, takeCoDriver, takePapers } from '../config/lookups/routePapers.ts'
import { takeTrailer, takeTruck } from '../config/lookups/routeVehicle.ts'
import { getPeopleID } from '../config/signIn.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { build } from '../core/build.ts'
import { isAlike } from '../core/changes.ts'
import { record } from '../core/record.ts'
import { cleanEntry } from '../core/text/texts.ts'
import { isLogInDoubt } from '../elog/joinedLog.ts'
import { dashboard } from '../records/app/dashboard.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { type Fact, NAMED, type Papers, papersAs } from '../records/route/papers.ts'
import { routeData } from '../records/route/routeData.ts'
import { isOn, numberOrNull, textOf, wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'
import { noteChanges } from './changedByCarrier.ts'
import { hearPresent, notePresent, presentPapers } from './present.ts'
import { saveRouteDetails, summariseToday } from './saveRouteDetails.ts'
import { recallChecks } from './shippingDocument.ts'
import { presentRouteAnew } from './upload/routeRows.ts'
import { vehicleTold } from './upload/uploadRouteDetails.ts'
import { byCarriersIDs } from './vehicleIDs.ts'
import { keepWords, layOver, pick, readWords, storedWords, wordsOn } from './words.ts'

/**
 * The driver has worked on another phone while a change of his truck or load waited on this one. `begun`: when his last work on this phone
 * began. `back`: when he signed in here again.
 */
export type Away = { begun: number; back: number }

/** `isKnown`: the carrier has told today's vehicle, or this phone knows it from its last run. */
export const vehicle = record(() => ({ isKnown: false }))

/**
 * `reply` answers a request for the job list, and `whenAsked` is what `vehicleTold.times` was at that request. If the carrier has been told
 * of today's vehicle since, its answer may be older than that: then this takes nothing, and returns false.
 */
export async function followVehicle(reply: Reply, whenAsked: number): Promise<boolean> {
  const [away] = await Promise.all([readAgreed<Away>('overtaken'), readWords()])
  // After work on another phone, only the whole job list and the joined log tell which of the changes that wait here still count.
  const isAllHeard = hasJobList(reply) && !isLogInDoubt(getPeopleID())
  if (vehicleTold.times !== whenAsked || (away && !isAllHeard)) return false

  const news = (await byCarriersIDs())(vehicleIn(reply))
  const isInTheirTruck = away && (await hasMovedOn(away, news.truck))
  hearPresent()
  if (isInTheirTruck) forget(['truck', ...NAMED.truck, 'coDriver', 'coDriverName'])
  const last = presentPapers()
  const truck = takeVehicle(last, news)
  if (truck === routeData.routeTractorID) takeOffsets(reply)
  notePresent()
  if (!vehicle.isKnown) recallChecks()
  vehicle.isKnown = true
  if (away || !isAlike(last, presentPapers())) {
    await db.transact([presentRouteAnew(), ...storedWords(), ...agreeOn('overtaken', 0)])
    void storeJobState('forced')
    summariseToday()
  }
  if (isTruckUnknown(reply)) void saveRouteDetails()
  return true
}

const forget = (facts: Fact[]) => {
  const words = Object.entries(wordsOn(routeData.RouteDate)).filter(([fact]) => !facts.includes(fact as Fact))
  keepWords(routeData.RouteDate, Object.fromEntries(words))
}

/** Whether the carrier's route has no truck, and the phone's has one: then the carrier is to learn it from the phone. */
const isTruckUnknown = (reply: Reply) =>
  hasRoute(reply) && !build.liteVer && !textOf(reply.routeTractorID) && routeData.routeTractorID > 0

/** The carrier sends the job list only when it has changed. `NOCHANGE` is "F" then, for "false". */
export const hasJobList = ({ NOCHANGE }: Reply) => NOCHANGE === 'F'

const hasRoute = (reply: Reply) => hasJobList(reply) && wholeOf(reply.RouteID) !== 0

/** What an answer says of today's vehicle. The route comes only when it has changed; plates, VINs and numbers come with every answer. */
function vehicleIn(reply: Reply): Partial<Papers> {
  const { CoDriverName, routeTrackingID, ...route } = hasRoute(reply) ? reply : {}
  const ids = build.liteVer ? {} : route
  const trailer = idIn(ids.routeTrailerID)
  const news: Partial<Papers> = {
    truck: idIn(ids.routeTractorID),
    truckNumber: paperIn(reply.TRUCKNUMBER),
    truckLicense: paperIn(reply.TRUCKLICENSE),
    truckVin: plainVin(paperIn(reply.DRIVERENTEREDVIN)) || undefined,
    firstMiles: wholeMiles(route.routeODStart),
    lastMiles: wholeMiles(route.routeODEnd),
    isEdited: isOn(reply.EDITEDODOMETER) ? 1 : 0,
    trailers: trailer === undefined ? undefined : [trailer].filter(Boolean),
    trailerNames: paperIn(reply.TRAILERNUMBER),
    trailerLicense: paperIn(reply.TRAILERLICENSE),
    trailerVin: paperIn(reply.TRAILERVIN),
    coDriver: idIn(ids.CoDriverID),
    coDriverName: build.liteVer ? entryIn(CoDriverName) : undefined,
    document: entryIn(routeTrackingID),
  }
  return Object.fromEntries(Object.entries(news).filter(([, value]) => value !== undefined))
}

const idIn = (sent: unknown) => (textOf(sent) ? wholeOf(sent) : undefined)
const entryIn = (sent: unknown) => ((sent ?? null) === null ? undefined : cleanEntry(textOf(sent)))
/** An empty text or "null" tells nothing: the carrier sends that where it knows no plate, VIN or number. */
const paperIn = (sent: unknown) => entryIn(sent) || undefined

/**
 * Whether the driver has driven with the other phone in the truck that the carrier tells now. Then that truck and its co-driver count, and
 * not what waits here of them. If he has only worked, that phone may not have heard yet of his next truck.
 */
async function hasMovedOn({ begun, back }: Away, truck = routeData.routeTractorID): Promise<boolean> {
  const sql =
    'SELECT 1 FROM elog WHERE peopleid = ? AND status = ? AND starttime > ? AND starttime < ? AND assetid = ?'
  const found = await db.tryRead(sql, [getPeopleID(), DRIVING, begun, back, truck])
  return !found.ok || found.value.length > 0
}

/**
 * Lays the driver's changes over the carrier's `news`, and writes the result into today's route. Returns the carrier's truck, even
 * if the driver's own stands.
 */
function takeVehicle(mine: Papers, news: Partial<Papers>): number {
  const [{ RouteDate }, before] = [
    routeData,
    pick(routeData, ['routeTractorID', 'routeTrailerID', 'routeCoDriverID']),
  ]
  const theirs = { ...mine, ...news }
  const { papers, words } = layOver(mine, theirs, wordsOn(RouteDate))
  keepWords(RouteDate, words)
  if (build.liteVer) nameCoDriver(papers.coDriverName)
  else {
    // A phone that is paired with a truck stays with that one.
    takeTruck(tabletPair.assetID || papers.truck)
    takeTrailer(papers.trailers[0] ?? 0)
    takeCoDriver(papers.coDriver)
    // The driver is shown what the carrier changes. What it tells for the first time is no change.
    if (vehicle.isKnown) noteChanges(before)
  }

  // Plate, VIN and odometer belong to one vehicle. If another vehicle stands now than the carrier means, its papers are ignored. If the
  // phone has just taken this vehicle from the carrier, all of the carrier's count: the phone's own belong to the vehicle before.
  const saidOf = (now: number, theirs = 0, last = 0) => (now !== theirs ? {} : now === last ? papers : news)
  const ofTruck = saidOf(routeData.routeTractorID, theirs.truck, mine.truck)
  const ofTrailer = saidOf(routeData.routeTrailerID, theirs.trailers[0], mine.trailers[0])
  const { truckLicense, truckNumber, truckVin, firstMiles, lastMiles, isEdited } = ofTruck
  const { trailerNames, trailerLicense, trailerVin } = ofTrailer
  const named = { truckLicense, truckNumber, truckVin, trailerNames, trailerLicense, trailerVin }
  takePapers(papersAs('route', { ...named, document: papers.document }))
  joinOdometers({ routeODStart: firstMiles, routeODEnd: lastMiles })
  setOdometers({ editedOdometer: isEdited ?? routeData.editedOdometer })
  return theirs.truck
}

function takeOffsets({ DASHBOARDOFFSET, ENGINEOFFSET }: Reply): void {
  const { dashBoardOffset, engineOffset } = dashboard
  dashboard.dashBoardOffset = wholeOf(DASHBOARDOFFSET ?? dashBoardOffset)
  dashboard.engineOffset = wholeOf(ENGINEOFFSET ?? engineOffset)
}

function wholeMiles(sent: unknown): number | undefined {
  const miles = numberOrNull(sent)
  return miles === null ? undefined : Math.round(miles)
}
