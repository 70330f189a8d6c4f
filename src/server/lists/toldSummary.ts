// A log day as the carrier tells it.
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import type { DayInspection, DaySummary } from '../../records/log/eldSummaryObj.ts'
import { INSPECTIONS } from '../../records/log/elogRow.ts'
import { listOf, numberOrNull, objectOf, textOf, wholeOf } from '../fields.ts'
import { fields, instant, such, whole } from '../reader.ts'
import type { Reply } from '../request.ts'

/**
 * The server's value may be of any type, so it is made a text before `cleanReason` gets it.
 */
const clean = (value: unknown) => cleanReason(textOf(value))

/**
 * Turns the server's reply for one day into a `DaySummary`. The four odometer readings at the
 * start and end of the day may be null, and the AOBRD ones lose their fraction. Inspections that
 * `inspectionOf` can't identify drop out of the list. Without a list in `PFA` the day belongs to
 * `driver` alone, but an empty list stays empty.
 */
export const toldSummary = (day: Reply, driver: number): DaySummary => ({
  RouteDay: wholeOf(day.ROUTEDAY),
  LogID: wholeOf(day.LOGID),
  RouteODStart: numberOrNull(day.STARTODOMETER),
  RouteODEnd: numberOrNull(day.ENDODOMETER),
  StartOdometerAOBRD: wholeOrNull(day.STARTODOMETERAOBRD),
  EndOdometerAOBRD: wholeOrNull(day.ENDODOMETERAOBRD),
  EditedOdometer: wholeOf(day.EDITEDODOMETER),
  RouteTractorID: wholeOf(day.TRACTORID),
  RouteTractorLicense: clean(day.TRACTORLICENSE),
  RouteTruckNumber: clean(day.TRUCKNUMBER),
  DriverEnteredVIN: clean(day.DEV),
  RouteTrailerID: listOf(day.TRAILERID).map(wholeOf),
  RouteTrailerLicense: clean(day.TRAILERLICENSE),
  LteTrailerNumber: clean(day.LTETRAILERNUMBER),
  CoDriverID: wholeOf(day.CODRIVERID),
  CoDriverName: cleanReason(coDriverOf(day)),
  RouteTrackingID: clean(day.ROUTETRACKINGID),
  Inspections: listOf(day.INSPECTIONS).flatMap((sent) => inspectionOf(sent) ?? []),
  FMCSAAuth: textOf(day.FMCSAAUTH),
  DrivingDutyCount: wholeOf(day.DRIVINGDUTYCOUNT),
  CertDateTime: wholeOf(day.CDT),
  PeopleForAsset: Array.isArray(day.PFA) ? day.PFA.map(wholeOf) : [driver],
  LoginList: listOf(day.LI).map(textOf),
})

/**
 * Both fields must be readable, and the status must be one of `INSPECTIONS`, or the entry is left
 * out of the day.
 */
const identity = fields({
  InspTime: instant,
  DutyStatus: such(whole, (status) => INSPECTIONS.includes(status)),
})

/** Undefined for one without a time or a kind: it is nobody's. */
function inspectionOf(sent: unknown): DayInspection | undefined {
  const told = identity(sent)
  if (!told) return undefined
  const entry = objectOf(sent)
  return {
    ...told,
    AssetID: wholeOf(entry.AssetID),
    AssetID2: wholeOf(entry.AssetID2),
    AssetType: wholeOf(entry.AssetType),
    ODReading: numberOrNull(entry.ODReading),
    Defects: wholeOf(entry.Defects),
    DefectList: listOf(entry.DefectList).map(wholeOf),
    Comment: textOf(entry.Comment),
    TrailerName: textOf(entry.TrailerName),
    Location: textOf(entry.Location),
    Lat: textOf(entry.Lat),
    Lon: textOf(entry.Lon),
    StartTime: wholeOf(entry.StartTime),
    EndTime: wholeOf(entry.EndTime),
  }
}

/**
 * Null stays null, so that a missing reading isn't taken for 0. A reading of 1204.9 becomes 1204.
 */
const wholeOrNull = (value: unknown) => {
  const number = numberOrNull(value)
  return number === null ? null : Math.trunc(number)
}

/** A full build knows the carrier's drivers; the server's word counts where it names nobody. */
function coDriverOf({ CODRIVERID, CODRIVERNAME }: Reply): string {
  // The name is looked at before the id: null, or the word "null" as a text, means no co-driver,
  // even if an id came with it. A name that is missing altogether goes on to the lines below.
  if (CODRIVERNAME === null || CODRIVERNAME === 'null') return ''
  // In a lite build the id counts as 0, which leads to the name that the server sent.
  const id = build.liteVer ? 0 : wholeOf(CODRIVERID)
  return id === 0 ? textOf(CODRIVERNAME) : getDriverNameFromID(id)
}
