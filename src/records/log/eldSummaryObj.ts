// The summaries of the last 15 log days. Written by server/, and at midnight by recording/; a screen changes
// what its driver declares for a day.

import { allOf } from '../../core/lists.ts'
import { record } from '../../core/record.ts'
import type { In } from '../route/papers.ts'
import type { ElogRow } from './elogRow.ts'

/** Odometers are miles. */
export type DaySummary = In<'summary'> & {
  RouteDay: number
  /** The server's id of the day's log; 0 is none. */
  LogID: number
  DriverEnteredVIN: string
  RouteTrailerLicense: string
  /** With these trailers a drive began on this day, the last one first. Only the phone knows them: the carrier is told the present one. */
  PulledTrailers?: number[]
  Inspections: DayInspection[]
  /** The ELD output file's authentication value comes from it. */
  FMCSAAuth: string
  DrivingDutyCount: number
  /** 0 while the day isn't certified. */
  CertDateTime: number
  /** Person ids of everybody who drove the day's truck. */
  PeopleForAsset: number[]
  LoginList: string[]
}

/** What was written about an inspection. When it was, and what it found, stands in its row of the log. */
export type DayInspection = {
  InspTime: number
  DutyStatus: number
  AssetID: number
  AssetID2?: number
  AssetType: number
  ODReading: number | null
  Defects: number
  DefectList?: number[]
  Comment: string
  TrailerName: string
  /** City, a comma, state. */
  Location: string
  Lat?: string
  Lon?: string
  /** The duty row that holds it, in what comes from the server. */
  StartTime?: number
  EndTime?: number
}

/** Whether what was written belongs to this inspection's row in the log. */
export const isEntryOf =
  ({ inspectiontime, inspectionassetid, status }: InspectionRow) =>
  ({ InspTime, AssetID, DutyStatus }: Pick<DayInspection, 'InspTime' | 'AssetID' | 'DutyStatus'>): boolean =>
    InspTime === Number(inspectiontime) && AssetID === (inspectionassetid ?? 0) && DutyStatus === status

type InspectionRow = Pick<ElogRow, 'inspectiontime' | 'inspectionassetid' | 'status'>

/** The day's trailers, the last one first. The others are those that he pulled before. */
export const allTrailers = (day: DaySummary) => allOf(day.RouteTrailerID, day.PulledTrailers)

/** The first is today's. */
export const eldSummaryObj = record<{ days: DaySummary[] }>(() => ({ days: [] }))

/** A day's summary. Don't take the first for today's: a phone that has slept over midnight still has yesterday's first. */
export const summaryOf = (day: number): DaySummary | undefined =>
  eldSummaryObj.days.find(({ RouteDay }) => RouteDay === day)

export function storeELDSummary(routeDay: number, changes: Partial<DaySummary>): void {
  const summary = summaryOf(routeDay)
  if (summary) Object.assign(summary, changes)
}
