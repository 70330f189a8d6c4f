import { dateDiffInDays, dayDelta } from '../../core/time/clock.ts'
import type { DaySummary } from '../../records/log/eldSummaryObj.ts'
import { type In, noPapers, papersAs } from '../../records/route/papers.ts'

const KEPT_DAYS = 15

type Now = {
  driver: number
  /** The carrier lets the driver edit driving. Only then a day has odometers that he entered. */
  isAOBRD: boolean
}

/** The summaries of the last 15 log days, today's first. A day without one begins as the day before it ended. */
export function shiftSummaries(days: DaySummary[], today: number, { driver, isAOBRD }: Now): DaySummary[] {
  const oldest = days.at(-1)
  if (!oldest) return []
  const length = Math.min(dateDiffInDays(oldest.RouteDay, today) + 1, KEPT_DAYS)
  return Array.from({ length }, (_, back) => {
    const RouteDay = dayDelta(today, -back)
    const known = days.find((day) => day.RouteDay <= RouteDay) ?? oldest
    if (known.RouteDay === RouteDay) return known
    const entered = isAOBRD ? known.EndOdometerAOBRD : null
    return { ...carriedOver(known, entered), RouteDay, PeopleForAsset: [driver] }
  })
}

const carriedOver = (
  { RouteODEnd, RouteTractorID, RouteTrailerID }: DaySummary,
  entered: DaySummary['EndOdometerAOBRD'],
) => ({
  ...(papersAs('summary', noPapers()) as In<'summary'>),
  LogID: 0,
  RouteODStart: RouteODEnd,
  RouteODEnd,
  StartOdometerAOBRD: entered,
  EndOdometerAOBRD: entered,
  RouteTractorID,
  DriverEnteredVIN: '',
  // The first is the one that he has still.
  RouteTrailerID: RouteTrailerID.slice(0, 1),
  RouteTrailerLicense: '',
  Inspections: [],
  FMCSAAuth: '',
  DrivingDutyCount: 0,
  CertDateTime: 0,
  LoginList: [],
})
