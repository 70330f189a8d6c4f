// What the carrier says of today's truck, trailer, co-driver and document, under what the driver has said of them since.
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
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { type Fact, NAMED, type Papers, papersAs } from '../records/route/papers.ts'
import { routeData } from '../records/route/routeData.ts'
import { isOn, numberOrNull, textOf, wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'
import { noteChanges } from './changedByCarrier.ts'
import { hearPresent, notePresent, presentPapers } from './present.ts'
import { saveRouteDetails, summariseToday } from './saveRouteDetails.ts'
import { getELDSummary } from './summaries/daySummaries.ts'
import { presentRouteAnew } from './upload/routeRows.ts'
import { isOwed, TODAYS_VEHICLE } from './upload/storeSurely.ts'
import { vehicleTold } from './upload/uploadRouteDetails.ts'
import { byCarriersIDs } from './vehicleIDs.ts'
import { keepWords, layOver, pick, readWords, storedWords, wordsOn } from './words.ts'

/** When he had last begun to work with this phone before he went on with another one, and when he came back. */
export type Away = { begun: number; back: number }

/** `isKnown`: from the carrier, or from the last run. */
export const vehicle = record(() => ({ isKnown: false }))

/**
 * `whenAsked`: how often the carrier had been told of it then. False where it may have heard the driver meanwhile: nobody can tell whether
 * it speaks of the time before.
 */
export async function followVehicle(reply: Reply, whenAsked: number): Promise<boolean> {
  const [away] = await Promise.all([readAgreed<Away>('overtaken'), readWords()])
  // It takes all that he did elsewhere to tell what still stands of what waits here.
  const isAllHeard = reply.NOCHANGE === 'F' && !isLogInDoubt(getPeopleID())
  if (vehicleTold.times !== whenAsked || (away && !isAllHeard)) return false

  if (build.liteVer && eldSummaryObj.days.length === 0) void getELDSummary()
  const told = (await byCarriersIDs())(vehicleIn(reply))
  const isSeated = away && (await hasMovedOn(away, told.truck))
  const [isWaiting, before] = [await isVehicleOnItsWay(), routeData.routeTractorID]
  hearPresent()
  if (isSeated) forget(['truck', ...NAMED.truck, 'coDriver', 'coDriverName'])
  const last = presentPapers()
  const truck = takeVehicle(last, told)
  if (truck === routeData.routeTractorID) takeOffsets(reply)
  notePresent()
  vehicle.isKnown = true
  if (away || !isAlike(last, presentPapers())) {
    await db.transact([presentRouteAnew(), ...storedWords(), ...agreeOn('overtaken', 0)])
    void storeJobState('forced')
    summariseToday()
  }
  // The carrier puts him into a truck, and the phone knows how far that has come.
  const tellsOdometer = routeData.routeTractorID !== before && routeData.routeODEnd && !told.lastMiles
  if ((isTruckUnknown(reply) && !isWaiting) || tellsOdometer) void saveRouteDetails()
  return true
}

const forget = (facts: Fact[]) => {
  const words = Object.entries(wordsOn(routeData.RouteDate)).filter(([fact]) => !facts.includes(fact as Fact))
  keepWords(routeData.RouteDate, Object.fromEntries(words))
}

/** What the driver has said is still on its way to the carrier. What he adds to a past day is no news of today's. */
async function isVehicleOnItsWay(): Promise<boolean> {
  if (isOwed(TODAYS_VEHICLE)) return true
  const rows = await db.tryRead('SELECT 1 FROM routedetails WHERE fld1 IS NULL LIMIT 1')
  return !rows.ok || rows.value.length > 0
}

/** A truck that the carrier doesn't know yet, it learns from the phone. */
const isTruckUnknown = (reply: Reply) =>
  hasRoute(reply) && !build.liteVer && !textOf(reply.routeTractorID) && routeData.routeTractorID > 0

const hasRoute = ({ NOCHANGE, RouteID }: Reply) => NOCHANGE === 'F' && wholeOf(RouteID) !== 0

/** The route comes when it is news; some papers come with every answer. */
function vehicleIn(reply: Reply): Partial<Papers> {
  const { CoDriverName, routeTrackingID, ...route } = hasRoute(reply) ? reply : {}
  const ids = build.liteVer ? {} : route
  const trailer = idIn(ids.routeTrailerID)
  const told: Partial<Papers> = {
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
  return Object.fromEntries(Object.entries(told).filter(([, value]) => value !== undefined))
}

const idIn = (sent: unknown) => (textOf(sent) ? wholeOf(sent) : undefined)
const entryIn = (sent: unknown) => ((sent ?? null) === null ? undefined : cleanEntry(textOf(sent)))
/** Where he knows no plate, VIN or number, also by the word "null", he tells none. */
const paperIn = (sent: unknown) => entryIn(sent) || undefined

/** Who has begun to work with another phone meanwhile sits in the truck that it named, and beside whom it named. */
async function hasMovedOn({ begun, back }: Away, truck = routeData.routeTractorID): Promise<boolean> {
  const sql = `SELECT 1 FROM elog WHERE peopleid = ? AND status IN (2, 3) AND starttime > ? AND starttime < ?
    AND assetid = ?`
  const found = await db.tryRead(sql, [getPeopleID(), begun, back, truck])
  return !found.ok || found.value.length > 0
}

/** Answers with the truck that the carrier speaks of. */
function takeVehicle(mine: Papers, told: Partial<Papers>): number {
  const [{ RouteDate }, before] = [
    routeData,
    pick(routeData, ['routeTractorID', 'routeTrailerID', 'routeCoDriverID']),
  ]
  const theirs = { ...mine, ...told }
  const { papers, words } = layOver(mine, theirs, wordsOn(RouteDate))
  keepWords(RouteDate, words)
  if (build.liteVer) nameCoDriver(papers.coDriverName)
  else {
    // A paired phone belongs to its truck.
    takeTruck(tabletPair.assetID || papers.truck)
    takeTrailer(papers.trailers[0] ?? 0)
    takeCoDriver(papers.coDriver)
    // Its first word is no change.
    if (vehicle.isKnown) noteChanges(before)
  }

  // What the carrier says of another one is nothing of this one, and what stood there belonged to the last.
  const saidOf = (now: number, theirs = 0, last = 0) => (now !== theirs ? {} : now === last ? papers : told)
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
  if ((DASHBOARDOFFSET ?? null) !== null) dashboard.dashBoardOffset = wholeOf(DASHBOARDOFFSET)
  if ((ENGINEOFFSET ?? null) !== null) dashboard.engineOffset = wholeOf(ENGINEOFFSET)
}

function wholeMiles(sent: unknown): number | undefined {
  const miles = numberOrNull(sent)
  return miles === null ? undefined : Math.round(miles)
}
