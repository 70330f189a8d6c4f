import { takePapers } from '../../config/lookups/routePapers.ts'
import { addToString } from '../../core/lists.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { type DaySummary, storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from '../vehicle/saveRouteDetails.ts'

/** A check that the driver received goes with the shipping documents of the stop's day, on the log and to the carrier. */
export async function addShippingDocument(day: number, checkNumber: string): Promise<void> {
  const isToday = day === todayMidnight()
  const summary = summaryOf(day)
  const held = (isToday && routeData.routeTrackingID) || summary?.RouteTrackingID || ''
  const all = cleanReason(checkNumber)
    .split(',')
    .reduce((list, number) => addToString(list, number.trim()), held)
  if (all === held) return
  if (isToday) {
    takePapers({ routeTrackingID: all })
    await saveRouteDetails()
  } else if (summary && !(await checkElogLock(day))) await addToPastDay(summary, all)
}

/** He may write it down before midnight, and save it after. */
async function addToPastDay(summary: DaySummary, routeTrackingID: string): Promise<void> {
  const { RouteDay: date, LogID, RouteODEnd, RouteTractorID: routeTractorID } = summary
  storeELDSummary(date, { RouteTrackingID: routeTrackingID })
  const known = { date, routeID: LogID ?? 0, routeODEnd: RouteODEnd ?? 0, routeTractorID }
  await saveRouteDetails({ pastRoute: { ...known, routeTrackingID } })
}
