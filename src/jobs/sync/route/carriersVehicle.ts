// What the carrier says of today's truck, trailer, co-driver and document, joined to what the driver has said of them since.
import { readAgreed } from '../../../config/agreed.ts'
import { db } from '../../../config/db.ts'
import { plainVin } from '../../../config/lookups/assets.ts'
import { joinOdometers, setOdometers } from '../../../config/lookups/routeOdometers.ts'
import { nameCoDriver, takeCoDriver, takePapers } from '../../../config/lookups/routePapers.ts'
import { takeTrailer, takeTruck } from '../../../config/lookups/routeVehicle.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { build } from '../../../core/build.ts'
import { agreedSince, isAlike, joinFields } from '../../../core/changes.ts'
import { cleanEntry } from '../../../core/text/texts.ts'
import { DAY_UNIX } from '../../../core/text/units.ts'
import { isLogInDoubt } from '../../../elog/joinedLog.ts'
import { dashboard } from '../../../records/app/dashboard.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { eldSummaryObj } from '../../../records/log/eldSummaryObj.ts'
import { routeData, type Vehicle, vehicleOf } from '../../../records/route/routeData.ts'
import { routeSaves, TODAYS_VEHICLE } from '../../../records/route/routeSaves.ts'
import { isOn, numberOrNull, textOf, wholeOf } from '../../../server/fields.ts'
import { getELDSummary } from '../../../server/lists/daySummaries.ts'
import type { Reply } from '../../../server/request.ts'
import { noteChanges } from '../../vehicle/changedByCarrier.ts'
import { agreeOnVehicle, type Known, knownVehicle, type Told } from '../../vehicle/knownVehicle.ts'
import { pastManifests } from '../../vehicle/pastPapers.ts'
import { presentRouteAnew } from '../../vehicle/routeRows.ts'
import { saveRouteDetails, summariseToday } from '../../vehicle/saveRouteDetails.ts'

/**
 * `whenAsked`: what the phone knew of it then. False where he may have heard the driver meanwhile: nobody can tell whether he
 * speaks of the time before.
 */
export async function followVehicle(reply: Reply, whenAsked: Known): Promise<boolean> {
  const [known, isWaiting] = [await knownVehicle(), await isVehicleOnItsWay()]
  const isOvertaken = known.overtaken !== undefined
  // It takes all that he did elsewhere to tell what still stands of what waits here.
  const isAllHeard = reply.NOCHANGE === 'F' && !isLogInDoubt(getPeopleID())
  if (!isAlike(known, whenAsked) || (isOvertaken && !isAllHeard)) return false

  if (build.liteVer && eldSummaryObj.days.length === 0) void getELDSummary()
  const told = vehicleIn(reply)
  const { agreed } = known
  const { routeTractorID: before } = routeData
  const isSeated = isOvertaken && (await hasMovedOn(known, told))
  const truck = takeVehicle({ known, told, isWaiting, isSeated })
  if (truck === routeData.routeTractorID) takeOffsets(reply)
  const heard = { ...(isWaiting ? agreed : vehicleOf(routeData)), ...told }
  if (isOvertaken || !isAlike(heard, await readAgreed('vehicle'))) {
    await agreeOnVehicle(heard, [presentRouteAnew(), ...saidOfLastDay(known)])
    summariseToday()
  }
  // The carrier puts him into a truck, and the phone knows how far that has come.
  const tellsOdometer = routeData.routeTractorID !== before && routeData.routeODEnd && !told.routeODEnd
  if ((isTruckUnknown(reply) && !isWaiting) || tellsOdometer) void saveRouteDetails()
  return true
}

/** The list may come only when the day is over of which he had spoken here. */
const saidOfLastDay = ({ agreed = {}, overtaken }: Known) =>
  overtaken && overtaken.RouteDate + DAY_UNIX <= Date.now()
    ? pastManifests.left(overtaken, agreed, getPeopleID())
    : []

/** What the driver has said is still on its way to the carrier. What he adds to a past day is no news of today's. */
async function isVehicleOnItsWay(): Promise<boolean> {
  if (TODAYS_VEHICLE in routeSaves.owed) return true
  const rows = await db.tryRead('SELECT 1 FROM routedetails WHERE fld1 IS NULL LIMIT 1')
  return !rows.ok || rows.value.length > 0
}

/** A truck that the carrier doesn't know yet, it learns from the phone. */
const isTruckUnknown = (reply: Reply) =>
  hasRoute(reply) && !build.liteVer && !textOf(reply.routeTractorID) && routeData.routeTractorID > 0

const hasRoute = ({ NOCHANGE, RouteID }: Reply) => NOCHANGE === 'F' && wholeOf(RouteID) !== 0

/** The route comes when it is news; some papers come with every answer. */
function vehicleIn(reply: Reply): Told {
  const { CoDriverName, routeTrackingID, ...route } = hasRoute(reply) ? reply : {}
  const ids = build.liteVer ? {} : route
  const told: Told = {
    routeTractorID: idIn(ids.routeTractorID),
    truckNumber: paperIn(reply.TRUCKNUMBER),
    truckLicense: paperIn(reply.TRUCKLICENSE),
    driverEnteredVin: plainVin(paperIn(reply.DRIVERENTEREDVIN)) || undefined,
    routeODStart: wholeMiles(route.routeODStart),
    routeODEnd: wholeMiles(route.routeODEnd),
    editedOdometer: isOn(reply.EDITEDODOMETER) ? 1 : 0,
    routeTrailerID: idIn(ids.routeTrailerID),
    lteTrailerNumber: paperIn(reply.TRAILERNUMBER),
    trailerLicense: paperIn(reply.TRAILERLICENSE),
    trailerVin: paperIn(reply.TRAILERVIN),
    routeCoDriverID: idIn(ids.CoDriverID),
    CoDriverName: build.liteVer ? entryIn(CoDriverName) : undefined,
    routeTrackingID: entryIn(routeTrackingID),
  }
  return Object.fromEntries(Object.entries(told).filter(([, value]) => value !== undefined))
}

const idIn = (sent: unknown) => (textOf(sent) ? wholeOf(sent) : undefined)
const entryIn = (sent: unknown) => ((sent ?? null) === null ? undefined : cleanEntry(textOf(sent)))
/** Where he knows no plate, VIN or number, also by the word "null", he tells none. */
const paperIn = (sent: unknown) => entryIn(sent) || undefined

/** Who has begun to work with another phone meanwhile sits in the truck that it named, and beside whom it named. */
async function hasMovedOn({ agreed, overtaken }: Known, told: Told): Promise<boolean> {
  const truck = told.routeTractorID ?? agreed?.routeTractorID ?? 0
  const sql = `SELECT 1 FROM elog WHERE peopleid = ? AND status IN (2, 3) AND starttime > ? AND starttime < ?
    AND assetid = ?`
  const begun = await db.tryRead(sql, [getPeopleID(), overtaken?.begun ?? 0, overtaken?.back ?? 0, truck])
  return !begun.ok || begun.value.length > 0
}

/** `isSeated`: it also knows better where he sits now. */
type News = { known: Known; told: Told; isWaiting: boolean; isSeated: boolean }

/** Answers with the truck that he speaks of. */
function takeVehicle({ known, told, isWaiting, isSeated }: News): number {
  const mine = vehicleOf(routeData)
  const theirs = { ...mine, ...known.agreed, ...told }
  const agreed = known.agreed && agreedSince(known.agreed as Vehicle, theirs, isWaiting ? known.sent : [])
  const { routeTractorID, routeCoDriverID, CoDriverName } = theirs
  const left = known.overtaken && vehicleOf(known.overtaken)
  const said = { ...(left ?? mine), ...(isSeated ? { routeTractorID, routeCoDriverID, CoDriverName } : {}) }
  const heard = joinFields({ agreed, mine: said, theirs }, isWaiting && !left ? 'mine' : 'theirs')
  // What he has said since he came back is later than either.
  const joined = left ? joinFields({ agreed: left, mine, theirs: heard }, 'mine') : heard
  if (build.liteVer) nameCoDriver(joined.CoDriverName)
  else {
    // A paired phone belongs to its truck.
    takeTruck(tabletPair.assetID || joined.routeTractorID)
    takeTrailer(joined.routeTrailerID)
    takeCoDriver(joined.routeCoDriverID)
    // His first word is no change.
    if (agreed) noteChanges(mine)
  }

  // What he says of another one is nothing of this one. Of one that the phone learns from him, all counts.
  const saidOf = (vehicle: 'routeTractorID' | 'routeTrailerID'): Told => {
    if (theirs[vehicle] !== routeData[vehicle]) return {}
    if (mine[vehicle] !== routeData[vehicle]) return told
    // After a sign-in the phone doesn't know them: that is no change of his.
    const [routeODStart, routeODEnd] = (['routeODStart', 'routeODEnd'] as const).map(
      (name) => joined[name] ?? theirs[name],
    )
    return { ...joined, routeODStart, routeODEnd }
  }
  const { lteTrailerNumber, trailerLicense, trailerVin } = saidOf('routeTrailerID')
  const { truckNumber, truckLicense, driverEnteredVin, ...readings } = saidOf('routeTractorID')
  takePapers({ lteTrailerNumber, trailerLicense, trailerVin, truckNumber, truckLicense, driverEnteredVin })
  takePapers({ routeTrackingID: joined.routeTrackingID })
  joinOdometers(readings)
  setOdometers({ editedOdometer: readings.editedOdometer ?? routeData.editedOdometer })
  return theirs.routeTractorID
}

function takeOffsets({ DASHBOARDOFFSET, ENGINEOFFSET }: Reply): void {
  if ((DASHBOARDOFFSET ?? null) !== null) dashboard.dashBoardOffset = wholeOf(DASHBOARDOFFSET)
  if ((ENGINEOFFSET ?? null) !== null) dashboard.engineOffset = wholeOf(ENGINEOFFSET)
}

function wholeMiles(sent: unknown): number | undefined {
  const miles = numberOrNull(sent)
  return miles === null ? undefined : Math.round(miles)
}
