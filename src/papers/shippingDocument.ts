import { takeDocuments } from '../config/lookups/routePapers.ts'
import { configText, storeSettings } from '../config/settings.ts'
import { addToString, withoutEntries } from '../core/lists.ts'
import { cleanReason } from '../core/text/texts.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { checkElogLock } from '../elog/certification.ts'
import { summaryOf } from '../records/log/eldSummaryObj.ts'
import { beginRoute, routeData } from '../records/route/routeData.ts'
import { beginToday } from './present.ts'
import { completeDay, saveRouteDetails } from './saveRouteDetails.ts'

/**
 * Adds the number of a check that the driver received at a stop to that day's shipping documents, on the log and at the carrier. `before`:
 * what he had written there, if he corrects it.
 */
export async function addShippingDocument(day: number, checkNumber: string, before = ''): Promise<void> {
  const isToday = day === todayMidnight()
  if (isToday) beginToday()
  const summary = summaryOf(day)
  const document = (isToday && routeData.routeTrackingID) || summary?.RouteTrackingID || ''
  // What the next day has taken over of a past day's documents is no check.
  const checks = isToday ? routeData.checksOfDay : withoutEntries(document, routeData.routeTrackingID)
  const corrected = withCheck({ document, checks }, cleanReason(checkNumber), cleanReason(before))
  if (corrected.document === document) return
  if (isToday) {
    takeDocuments(corrected.document, corrected.checks)
    await saveRouteDetails()
  }
  // The driver may type the number before midnight, and save it after.
  else if (summary && !(await checkElogLock(day))) await completeDay(day, { document: corrected.document })
}

/** After a sign-in, the documents come from the carrier. Only the phone knows which of them are checks, and of which day. */
export function recallChecks(): void {
  const { RouteID, RouteDate, routeTrackingID } = routeData
  const [day, checks] = JSON.parse(configText('CHECKS_OF_DAY') || '[0, ""]')
  if (!checks) return
  beginRoute(RouteID, day)
  takeDocuments(routeTrackingID, checks)
  beginRoute(RouteID, RouteDate)
  void forgetChecks()
}

/** Once the new day's documents are stored without them: a later document may have the number of an old check. */
export async function forgetChecks(): Promise<void> {
  const haveEnded = configText('CHECKS_OF_DAY') !== '' && !routeData.checksOfDay
  if (haveEnded && (await saveRouteDetails())) await storeSettings({ CHECKS_OF_DAY: '' })
}

type Documents = { document: string; checks: string }

/** A number that stood among the documents before any check had it stays there, whatever the driver corrects. */
function withCheck({ document, checks }: Documents, now: string, before: string): Documents {
  const staying = withoutEntries(checks, withoutEntries(before, now))
  const left = withoutEntries(document, withoutEntries(checks, staying))
  const added = withoutEntries(now, left).split(', ')
  return { document: added.reduce(addToString, left), checks: added.reduce(addToString, staying) }
}
