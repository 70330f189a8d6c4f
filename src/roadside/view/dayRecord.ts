import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { ShowViolationRoadside } from '../../config/facts/ruleChoices.ts'
import { getAssetLPFromID, getAssetNameFromID, getAssetVinFromID } from '../../config/lookups/assets.ts'
import { getCompanyID, getCompanyName, getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { entersOdometers, isDateAOBRD } from '../../elog/aobrd.ts'
import { readDay } from '../../elog/changeDay.ts'
import { type DayEvent, getEventsForDate } from '../../elog/day/dayEvents.ts'
import type { DayView } from '../../elog/day/dayView.ts'
import { drivenDay, endOf, type TruckMiles } from '../../elog/day/drivenDay.ts'
import { viewOfDay } from '../../elog/day/shownDay.ts'
import { trucksOn } from '../../manifest/fields/trucksOn.ts'
import type { InspectionItem } from '../../records/log/eLogData.ts'
import { allTrailers, type DaySummary, eldSummaryObj, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { TRAILER_POST_TRIP, TRAILER_PRE_TRIP } from '../../records/log/elogRow.ts'
import { noPapers, papersAs } from '../../records/route/papers.ts'
import { routeData } from '../../records/route/routeData.ts'

/** Everything that an officer is shown of one log day, on the screen and on paper. */
export type DayRecord = Readonly<
  ReturnType<typeof headerOf> & {
    /** The instant at which the log day begins. */
    day: number
    isAOBRD: boolean
    /** Where the driver was at the end of the day; today, where he is now. */
    place: string
    /** With their odometers, in miles. */
    trucks: TruckMiles[]
    /** The name of a truck, by its `assetid` in this record. */
    nameOf: NameOf
    /** What the driver himself drove, in all trucks of the day. In his unit. */
    eLogDist: number
    exemption: 'Yes' | 'No'
    /** Without violations if the carrier doesn't want officers to see them. */
    log: DayView
    Inspections: RecordInspection[]
    eventsToday: DayEvent[]
  }
>

type NameOf = (truck: number) => string

export type RecordInspection = InspectionItem & {
  AssetName: string
  /** One line for each defect, or only their number. "None" without defects. */
  parseComment: string
}

const NOT_CERTIFIED = 'Not Certified'
const OF_TRAILER = [TRAILER_PRE_TRIP, TRAILER_POST_TRIP]

/** For a day of which the carrier has told nothing: the fields of truck and papers are empty. */
const UNTOLD = {
  ...papersAs('summary', noPapers()),
  LogID: 0,
  FMCSAAuth: '',
  DriverEnteredVIN: '',
  RouteTrailerLicense: '',
} as DaySummary

/** Reads the record of a log day. */
export async function recapOf(day: number): Promise<DayRecord> {
  const [{ truckAt, nameOf }, view, rows, eventsToday] = await Promise.all([
    trucksOn([day]),
    viewOfDay(day),
    readDay(day, { lastDay: dayDelta(day, 1) }),
    getEventsForDate(day),
  ])
  const summary = summaryOf(day) ?? UNTOLD
  const end = endOf(day, rows)
  const inTruck = <Row extends { startTime: number; assetid: number | null }>(row: Row): Row => ({
    ...row,
    assetid: truckAt(row.startTime, row.assetid),
  })
  const vehiclesOf = ({ status, inspectionTime, inspectionassetid, assetID2 }: InspectionItem) => {
    const isTrailers = OF_TRAILER.includes(status)
    const inspected = isTrailers ? inspectionassetid : truckAt(inspectionTime, inspectionassetid)
    return [inspected, assetID2 ?? 0].map(nameOf).filter(named).join('/')
  }
  const read = drivenDay(day, view.items.map(inTruck), end)
  const log = {
    ...view,
    fuelItems: view.fuelItems.map(inTruck),
    items: read
      .flatMap((truck) => truck.rows)
      .map((item) => ({ ...item, status: item.exemptStatus }))
      .toSorted((one, other) => one.startTime - other.startTime),
    violations: ShowViolationRoadside() ? view.violations : [],
  }
  const trucks = entersOdometers(day) ? drivenDay(day, view.items, end, enteredFor(summary)) : read
  return {
    day,
    isAOBRD: isDateAOBRD(day),
    place: [end, log.items.at(-1)].map((at) => (at ? placeOf(at) : '')).find(Boolean) ?? '',
    ...headerOf(summary, log, nameOf),
    trucks,
    nameOf,
    eLogDist: trucks.reduce((sum, driven) => sum + distanceOf(driven), 0),
    exemption: view.isExempt ? 'Yes' : 'No',
    log,
    Inspections: log.elogInspItems
      .toSorted((one, other) => one.inspectionTime - other.inspectionTime)
      .map((made) => ({ ...made, AssetName: vehiclesOf(made), parseComment: commentOf(made) })),
    eventsToday,
  }
}

export const placeOf = ({ city, state }: { city: string | null; state: string | null }) =>
  [city, state].filter(Boolean).join(', ')

/** Some rows of the carrier's have the word "null" for a missing value. */
const named = (text: string | null | undefined) => (!text || text === 'null' ? '' : text)
const plate = (text: string) => named(cleanReason(text))

/** Unknown values are empty texts. */
function headerOf(summary: DaySummary, log: DayView, nameOf: NameOf) {
  const truck = summary.RouteTractorID
  const routeTrailerLicense = trailerPlateOf(summary)
  return {
    LogID: summary.LogID ? String(summary.LogID) : NOT_CERTIFIED,
    FMCSAAuth: summary.FMCSAAuth,
    CompanyName: getCompanyName(),
    DriverID: `C${getCompanyID()}D${getPeopleID()}`,
    CoDriverName: named(summary.CoDriverName),
    CoDriverID: summary.CoDriverID ? String(summary.CoDriverID) : 'None',
    /** The shipping documents. */
    RouteTrackingID: named(summary.RouteTrackingID),
    routeTractorName: trucksOf(truck, log, nameOf),
    vin: getAssetVinFromID(truck) || summary.DriverEnteredVIN,
    RouteTractorIDToday: truck,
    routeTruckLicense: truckPlateOf(summary),
    routeTrailerLicense,
    /** All trailers, with the plate: "Trailer 4807/Plate: T41 07W". */
    routeTrailerName: trailersOf(summary, log, routeTrailerLicense),
  }
}

/** The plate of the day's truck. If the summary lacks it: the route's plate belongs to today's truck only, so others are looked up in the carrier's list. */
function truckPlateOf({ RouteTractorLicense, RouteTractorID }: DaySummary): string {
  if (RouteTractorLicense) return plate(RouteTractorLicense)
  return RouteTractorID === routeData.routeTractorID
    ? plate(routeData.truckLicense)
    : getAssetLPFromID(RouteTractorID)
}

function trailerPlateOf(summary: DaySummary): string {
  if (summary.RouteTrailerLicense) return plate(summary.RouteTrailerLicense)
  return summary === eldSummaryObj.days[0] ? plate(routeData.trailerLicense) : ''
}

/** All trucks of the day. The first is the one to which plate and VIN belong. */
const trucksOf = (truck: number, { items }: DayView, nameOf: NameOf): string =>
  [...new Set([truck, ...items.map(({ assetid }) => assetid ?? 0)])].map(nameOf).filter(named).join(', ')

/** All trailers of the day. `license` is the plate of the route's trailer. */
function trailersOf(summary: DaySummary, { elogInspItems }: DayView, license: string): string {
  const pulled = build.liteVer ? [] : allTrailers(summary).map(getAssetNameFromID)
  const inspected = elogInspItems.flatMap(({ trailername, status, inspectionassetid, assetID2 }) => {
    const trailer = OF_TRAILER.includes(status) ? inspectionassetid : assetID2
    // The lite edition lists all trailers as one, "Trailer". That is nobody's name for it.
    return [trailername, getAssetNameFromID(trailer ?? 0).replace(/^Trailer$/, '')]
  })
  const [present = '', ...before] = [...new Set(pulled), summary.LteTrailerNumber].filter(named)
  const own = present + (license ? `/Plate: ${license}` : '')
  const others = new Set(inspected.filter((name) => ![present, ...before].includes(name)))
  return [own, ...before, ...others].filter(Boolean).join(',')
}

/** The difference of the rounded odometers, so that the officer can check the sum. */
const distanceOf = ({ lowest, miles }: TruckMiles) =>
  convertOdometerToCountry(lowest + miles) - convertOdometerToCountry(lowest)

const enteredFor = ({ StartOdometerAOBRD, EndOdometerAOBRD }: DaySummary) => ({
  start: StartOdometerAOBRD ?? 0,
  end: EndOdometerAOBRD ?? 0,
})

const commentOf = (made: InspectionItem) => defectLines(made).join('\n') || String(made.defects || 'None')

function defectLines({ defects, comment }: InspectionItem): string[] {
  if (!defects) return []
  const [report] = comment.split(/^.*Vehicle Condition Post Inspection/m)
  // What is left of the last line tells the vehicle's condition.
  const lines = report.split(/\r?\n/).slice(0, -1)
  const start = lines.findIndex((line) => line.includes('Check List Items that Need Repair'))
  return start < 0 ? [] : lines.slice(start + 1).filter(Boolean)
}
