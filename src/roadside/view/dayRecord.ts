import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { new2020Rules, ShowViolationRoadside } from '../../config/facts/ruleChoices.ts'
import {
  getAssetLPFromID,
  getAssetNameFromID,
  getAssetVinFromID,
  getOdometerOffsetsFromAssetID,
} from '../../config/lookups/assets.ts'
import { getCompanyID, getCompanyName, getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { calendarOf } from '../../core/time/clock.ts'
import { claimsShortHaul } from '../../eldfile/load/load.ts'
import { entersOdometers, isDateAOBRD } from '../../elog/aobrd.ts'
import { type DayEvent, getEventsForDate } from '../../elog/day/dayEvents.ts'
import type { DayView } from '../../elog/day/dayView.ts'
import { viewOfDay } from '../../elog/day/shownDay.ts'
import { shortHaulNote } from '../../hos/notes/shortHaulNotes.ts'
import { shownOnDash } from '../../jobs/vehicle/odometerScales.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import { type DayInspection, type DaySummary, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { odometerRange } from './odometers.ts'

/** All that an officer is shown of one log day, on the screen and on paper. Odometers are in the driver's unit, whole. */
export type DayRecord = Readonly<
  DayHeader &
    DayOdometers & {
      /** Its start. */
      day: number
      isAOBRD: boolean
      exemption: 'Yes' | 'No'
      /** Each duty as an exemption has it; no violations where the carrier doesn't show them at the roadside. */
      log: DayView
      Inspections: RecordInspection[]
      eventsToday: DayEvent[]
    }
>

/** What is not known is an empty text. */
type DayHeader = {
  /** "Not Certified" without one. */
  LogID: string
  FMCSAAuth: string
  CompanyName: string
  DriverID: string
  CoDriverName: string
  /** "None" without one. */
  CoDriverID: string
  /** The shipping documents. */
  RouteTrackingID: string
  routeTractorName: string
  vin: string
  RouteTractorIDToday: number
  routeTruckLicense: string
  /** With their plate behind them. */
  routeTrailerName: string
  routeTrailerLicense: string
  dashOffset: number
  engineOffset: number
}

type DayOdometers = {
  /** Of the day's readings, in miles: one that lies far from it is none of this truck's. */
  midOdometer: number
  RouteODStart: number
  RouteODEnd: number
  RouteODStartDash: number
  RouteODEndDash: number
  eLogDist: number
}

export type RecordInspection = DayInspection & {
  AssetName: string
  /** The defects, one a line; "None" without any. */
  parseComment: string
  /** The time of day that the clock showed, in ms. */
  Elapsed: number
  ODReadingDash: number | undefined
}

const NOT_CERTIFIED = 'Not Certified'

/** The record of the log day that starts then. Without the carrier's summary of that day its values are empty. */
export async function recapOf(day: number): Promise<DayRecord> {
  const [view, eventsToday] = await Promise.all([viewOfDay(day), getEventsForDate(day)])
  const summary = eldSummaryObj.days.find(({ RouteDay }) => RouteDay === day)
  const log = {
    ...view,
    items: view.items.map((item) => ({ ...item, status: item.exemptStatus })),
    violations: ShowViolationRoadside() ? view.violations : [],
  }
  return {
    day,
    isAOBRD: isDateAOBRD(day),
    ...headerOf(summary),
    ...odometersOf(day, log.items, summary),
    exemption: isExempt(day, log.items) ? 'Yes' : 'No',
    log,
    Inspections: (summary?.Inspections ?? []).filter(Boolean).map(inspectionOf),
    eventsToday,
  }
}

/** What stands for a missing value in some rows of the carrier's. */
const named = (text: string | null | undefined) => (!text || text === 'null' ? '' : text)
const plate = (text: string) => named(cleanReason(text))

function headerOf(summary: DaySummary | undefined): DayHeader {
  const truck = summary?.RouteTractorID ?? 0
  const offsets = getOdometerOffsetsFromAssetID(truck)
  const routeTrailerLicense = trailerPlateOf(summary)
  return {
    LogID: summary?.LogID ? String(summary.LogID) : NOT_CERTIFIED,
    FMCSAAuth: summary?.FMCSAAuth ?? '',
    CompanyName: getCompanyName(),
    DriverID: `C${getCompanyID()}D${getPeopleID()}`,
    CoDriverName: named(summary?.CoDriverName),
    CoDriverID: summary?.CoDriverID ? String(summary.CoDriverID) : 'None',
    RouteTrackingID: named(summary?.RouteTrackingID),
    routeTractorName: build.liteVer
      ? summary?.RouteTruckNumber || routeData.truckNumber
      : getAssetNameFromID(truck),
    vin: getAssetVinFromID(truck) || (summary?.DriverEnteredVIN ?? ''),
    RouteTractorIDToday: truck,
    routeTruckLicense: summary ? truckPlateOf(summary) : '',
    routeTrailerLicense,
    routeTrailerName:
      trailersOf(summary).join(',') + (routeTrailerLicense ? `/Plate: ${routeTrailerLicense}` : ''),
    dashOffset: Math.trunc(offsets?.dash ?? 0),
    engineOffset: Math.trunc(offsets?.engine ?? 0),
  }
}

/** The plate of today's truck is not that of another one. */
function truckPlateOf({ RouteTractorLicense, RouteTractorID }: DaySummary): string {
  if (RouteTractorLicense) return plate(RouteTractorLicense)
  const isTodaysTruck = !RouteTractorID || RouteTractorID === routeData.routeTractorID
  return isTodaysTruck ? plate(routeData.truckLicense) : getAssetLPFromID(RouteTractorID)
}

function trailerPlateOf(summary: DaySummary | undefined): string {
  if (summary?.RouteTrailerLicense) return plate(summary.RouteTrailerLicense)
  return summary && summary === eldSummaryObj.days[0] ? plate(routeData.trailerLicense) : ''
}

/** Each once, but for the one that the driver has typed. */
function trailersOf(summary: DaySummary | undefined): string[] {
  if (!summary) return []
  const pulled = build.liteVer ? [] : summary.RouteTrailerID.map(getAssetNameFromID).filter(named)
  const inspected = summary.Inspections.filter(Boolean).flatMap(({ TrailerName, AssetID2 }) => [
    TrailerName,
    AssetID2 ? getAssetNameFromID(AssetID2).replace(/^Trailer$/, '') : '',
  ])
  const typed = named(summary.LteTrailerNumber)
  const before = [...new Set(pulled), ...(typed ? [typed] : [])]
  return [...before, ...new Set(inspected.filter((name) => name && !before.includes(name)))]
}

function odometersOf(day: number, items: LogItem[], summary: DaySummary | undefined): DayOdometers {
  const truck = summary?.RouteTractorID ?? 0
  const { midOdometer, ...measured } = odometerRange(items)
  const typed = entersOdometers(day) && summary
  const lowest = typed ? (summary.StartOdometerAOBRD ?? 0) : measured.lowest
  const highest = typed ? (summary.EndOdometerAOBRD ?? 0) : measured.highest
  const RouteODStart = convertOdometerToCountry(lowest)
  const RouteODEnd = convertOdometerToCountry(highest)
  return {
    midOdometer,
    RouteODStart,
    RouteODEnd,
    RouteODStartDash: shownOnDash(lowest, truck),
    RouteODEndDash: shownOnDash(highest, truck),
    eLogDist: RouteODEnd - RouteODStart,
  }
}

const AGRICULTURE = 'Agriculture Exemption 395.1(k)'

function isExempt(day: number, items: LogItem[]): boolean {
  const shortHaul = shortHaulNote('CDL', new2020Rules())
  const isAllExempt = items.every(({ reason }) => reason.includes(shortHaul) || reason.includes(AGRICULTURE))
  return isAllExempt || isDateAOBRD(day) || claimsShortHaul()
}

function inspectionOf(made: DayInspection): RecordInspection {
  const { AssetID, AssetID2 = 0, ODReading, InspTime } = made
  const { hour, minute } = calendarOf(InspTime)
  return {
    ...made,
    DutyStatus: Math.trunc(made.DutyStatus),
    AssetName: getAssetNameFromID(AssetID) + (AssetID2 > 0 ? `/${getAssetNameFromID(AssetID2)}` : ''),
    parseComment: defectLines(made).join('\n') || 'None',
    Elapsed: hour * HOUR + minute * MINUTE,
    ODReadingDash: ODReading === null ? undefined : shownOnDash(ODReading, AssetID),
  }
}

/** The comment is a report of several lines, of which the last is none. */
function defectLines({ Defects, Comment }: DayInspection): string[] {
  if (!Defects) return []
  const lines = Comment.split(/\r?\n/).slice(0, -1)
  const end = lines.findIndex((line) => line.includes('Vehicle Condition Post Inspection'))
  const report = end < 0 ? lines : lines.slice(0, end)
  const start = report.findIndex((line) => line.includes('Check List Items that Need Repair'))
  return start < 0 ? [] : report.slice(start + 1).filter(Boolean)
}
