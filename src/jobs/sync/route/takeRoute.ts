import { build } from '../../../core/build.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { dayHere, todayMidnight } from '../../../core/time/clock.ts'
import { logDayFromText } from '../../../core/time/dateTexts.ts'
import { hearOf, pastStops } from '../../../location/stops/routeDay.ts'
import { hasJobList } from '../../../papers/followVehicle.ts'
import { wizards } from '../../../records/app/wizards.ts'
import { eldSummaryObj } from '../../../records/log/eldSummaryObj.ts'
import { logLoading } from '../../../records/log/logLoading.ts'
import { idsOf, jobList, stopOf } from '../../../records/route/jobList.ts'
import { beginRoute, routeData } from '../../../records/route/routeData.ts'
import { textOf, wholeOf } from '../../../server/fields.ts'
import { isLocalID } from '../../../server/lists/localIDs.ts'
import { instant } from '../../../server/reader.ts'
import type { Reply } from '../../../server/request.ts'
import { knownPlace, withRouteChanges } from '../../made/changes/withRouteChanges.ts'
import { createMissingReportingLocations } from '../../made/reportingLocations.ts'
import { hasRouteChanges, openRouteChanges, uploadRouteChanges } from '../../made/upload/stopUpload.ts'
import { setRouteDays } from '../../route/dayLists.ts'
import { isBehindCarrier, noteHeard } from '../../times/carriersTimes.ts'
import { keepRouteTimes, uploadPastRouteTimes, withUntoldTimes } from '../../times/pastRouteTimes.ts'
import { logCopyWished } from '../wishes.ts'
import { createHomeTerminal } from './homeTerminal.ts'
import { mergeJobs, sentJobs } from './sentJobs.ts'
import { storePresentIDs } from './storePresentIDs.ts'

/** Whether the carrier's route may replace the phone's. Not while the carrier hasn't heard of the driver's changes. */
export async function isRouteWelcome(reply: Reply): Promise<boolean> {
  if (!hasJobList(reply)) return false
  const held = jobList.joblistAll
  if (held.length === 0 || held.some(({ RouteID }) => isLocalID(RouteID))) return true
  const isAhead = await hasRouteChanges()
  if (isAhead) deviceLog('JOBS: the phone is ahead')
  return !isAhead
}

export function followRoute({ RouteID, RouteDate }: Reply): void {
  if (wholeOf(RouteID) !== 0) beginRoute(wholeOf(RouteID), dayOf(RouteDate) ?? routeData.RouteDate)
}

/** Takes over the carrier's route days. `sixMonths`: all of them were asked for, so that older ones on the phone go. */
export async function takeStops(reply: Reply, { sixMonths }: { sixMonths: boolean }): Promise<void> {
  const changes = await openRouteChanges()
  const held = jobList.joblistAll
  const sent = sentJobs(reply, held)
  if (sent) {
    const kept = build.server40 ? (sixMonths ? [] : held) : pastStops(1)
    const stops = withRouteChanges(mergeJobs(kept, sent), changes, knownPlace)
    const staying = new Set(stops.map(({ RouteDetailID }) => RouteDetailID))
    // A stop of a day to come may have times if the office has put it off. Nobody has been there on that day.
    const present = sent.filter(({ routeDay }) => routeDay <= todayMidnight()).map(withUntoldTimes)
    const news = present.filter((item) => isBehindCarrier(stopOf(idsOf(item)[0]), item))
    // All but the times that this phone has still to tell.
    news.filter((item) => sent.includes(item)).forEach(noteHeard)
    hearOf(news)
    void keepRouteTimes(held.filter(({ RouteDetailID }) => !staying.has(RouteDetailID)))
    setRouteDays(stops)
    await storePresentIDs(stops)
    // He may take another phone in a minute, and that one asks the carrier.
    void uploadPastRouteTimes()
  }

  void settleReporting()
  if (isSummaryOld()) logCopyWished.emit()
  void uploadRouteChanges({ routeCame: sent !== undefined })
}

/** The carrier may still send the midnight of the driver's former home terminal. */
function dayOf(date: unknown): number | undefined {
  const midnight = instant(date) ?? logDayFromText(textOf(date))
  return midnight === undefined ? undefined : dayHere(midnight)
}

/** On the first start after the terms of use, the carrier's days have no reporting location yet. */
async function settleReporting(): Promise<void> {
  const isFirst = wizards.firstSetup
  wizards.firstSetup = false
  await createHomeTerminal()
  if (isFirst) await createMissingReportingLocations()
}

/** Whether the newest day's summary is missing. Not while the log is being loaded: the summaries come with it. */
function isSummaryOld(): boolean {
  const [newest] = eldSummaryObj.days
  return logLoading.downloadEldDay === -1 && newest !== undefined && newest.RouteDay !== todayMidnight()
}
