import { dateDiffInDays, dayDelta } from '../../core/time/clock.ts'
import type { DaySummary } from '../../records/log/eldSummaryObj.ts'

const KEPT_DAYS = 15

/** The summaries of the last 15 log days, today's first. A day without one begins as the day before it ended. */
export function shiftSummaries(days: DaySummary[], today: number, driver: number): DaySummary[] {
  const oldest = days.at(-1)
  if (!oldest) return []
  const length = Math.min(dateDiffInDays(oldest.RouteDay, today) + 1, KEPT_DAYS)
  return Array.from({ length }, (_, back) => {
    const RouteDay = dayDelta(today, -back)
    const known = days.find((day) => day.RouteDay <= RouteDay) ?? oldest
    return known.RouteDay === RouteDay ? known : { ...carriedOver(known), RouteDay, PeopleForAsset: [driver] }
  })
}

const carriedOver = ({ RouteODEnd, EndOdometerAOBRD, RouteTractorID, RouteTrailerID }: DaySummary) => ({
  LogID: 0,
  RouteODStart: RouteODEnd,
  RouteODEnd,
  StartOdometerAOBRD: EndOdometerAOBRD,
  EndOdometerAOBRD,
  EditedOdometer: 0,
  RouteTractorID,
  RouteTractorLicense: '',
  RouteTruckNumber: '',
  DriverEnteredVIN: '',
  RouteTrailerID: [...RouteTrailerID],
  RouteTrailerLicense: '',
  LteTrailerNumber: '',
  CoDriverID: 0,
  CoDriverName: '',
  RouteTrackingID: '',
  Inspections: [],
  FMCSAAuth: '',
  DrivingDutyCount: 0,
  CertDateTime: 0,
  LoginList: [],
})
