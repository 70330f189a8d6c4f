import { takePapers } from '../../config/lookups/routePapers.ts'
import { addToString } from '../../core/lists.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { saveRouteDetails } from '../vehicle/saveRouteDetails.ts'

/** A check that the driver received goes with today's shipping documents, on the log and to the carrier. */
export function addShippingDocument(checkNumber: string): void {
  const held = routeData.routeTrackingID || summaryOf(todayMidnight())?.RouteTrackingID || ''
  const all = cleanReason(checkNumber)
    .split(',')
    .reduce((list, number) => addToString(list, number.trim()), held)
  if (all === held) return
  takePapers({ routeTrackingID: all })
  void saveRouteDetails()
}
