import { takePapers } from '../config/lookups/routePapers.ts'
import { addToString } from '../core/lists.ts'
import { cleanReason } from '../core/text/texts.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { checkElogLock } from '../elog/certification.ts'
import { summaryOf } from '../records/log/eldSummaryObj.ts'
import { routeData } from '../records/route/routeData.ts'
import { completeDay, saveRouteDetails } from './saveRouteDetails.ts'

/** Adds the number of a check that the driver received at a stop to that day's shipping documents, on the log and at the carrier. */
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
  }
  // The driver may type the number before midnight, and save it after.
  else if (summary && !(await checkElogLock(day))) await completeDay(day, { document: all })
}
