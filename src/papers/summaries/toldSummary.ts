// Reads the summary of a log day as the carrier sends it.
import { getDriverNameFromID } from '../../config/lookups/names.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import type { DayInspection, DaySummary } from '../../records/log/eldSummaryObj.ts'
import { INSPECTIONS } from '../../records/log/elogRow.ts'
import { type In, noPapers, type Papers, papersAs, papersIn } from '../../records/route/papers.ts'
import { listOf, numberOrNull, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import { fields, instant, such, whole } from '../../server/reader.ts'
import type { Reply } from '../../server/request.ts'

const clean = (value: unknown) => cleanReason(textOf(value))

export const toldSummary = (day: Reply, driver: number): DaySummary => ({
  ...(papersAs('summary', papersTold(day)) as In<'summary'>),
  RouteDay: wholeOf(day.ROUTEDAY),
  LogID: wholeOf(day.LOGID),
  DriverEnteredVIN: clean(day.DEV),
  RouteTrailerLicense: clean(day.TRAILERLICENSE),
  Inspections: listOf(day.INSPECTIONS).flatMap((sent) => inspectionOf(sent) ?? []),
  FMCSAAuth: textOf(day.FMCSAAUTH),
  DrivingDutyCount: wholeOf(day.DRIVINGDUTYCOUNT),
  CertDateTime: wholeOf(day.CDT),
  PeopleForAsset: Array.isArray(day.PFA) ? day.PFA.map(wholeOf) : [driver],
  LoginList: listOf(day.LI).map(textOf),
})

/**
 * `'answer'` are the names of the facts in the carrier's answer (`records/route/papers.ts`). Each fact is read as the kind of value that
 * `noPapers` has for it: ids, a number or null, a number, or a text.
 */
function papersTold(day: Reply): Partial<Papers> {
  const read = (first: unknown, sent: unknown) => {
    if (Array.isArray(first)) return listOf(sent).map(wholeOf)
    if (first === null) return numberOrNull(sent)
    return typeof first === 'number' ? wholeOf(sent) : clean(sent)
  }
  const first = papersAs('answer', noPapers())
  const values = Object.entries(first).map(([name, value]) => [name, read(value, day[name])])
  const papers = papersIn('answer', Object.fromEntries(values))
  const [startOdometer, endOdometer] = [papers.startOdometer, papers.endOdometer].map(wholeOrNull)
  return { ...papers, startOdometer, endOdometer, coDriverName: cleanReason(coDriverOf(day)) }
}

const identity = fields({
  InspTime: instant,
  DutyStatus: such(whole, (status) => INSPECTIONS.includes(status)),
})

/** Undefined if the entry lacks its time or its kind: no inspection in the log could match it. */
function inspectionOf(sent: unknown): DayInspection | undefined {
  const known = identity(sent)
  if (!known) return undefined
  const entry = objectOf(sent)
  return {
    ...known,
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

const wholeOrNull = (miles: number | null = null) => miles && Math.trunc(miles)

/**
 * A full build looks the name up in the carrier's list of drivers. The name that the server sends counts in a lite one, or without an id.
 */
function coDriverOf({ CODRIVERID, CODRIVERNAME }: Reply): string {
  if (CODRIVERNAME === null || CODRIVERNAME === 'null') return ''
  const id = build.liteVer ? 0 : wholeOf(CODRIVERID)
  return id === 0 ? textOf(CODRIVERNAME) : getDriverNameFromID(id)
}
