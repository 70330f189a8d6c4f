/*
 * `sync/` asks the carrier for the job list every minute. The answer also holds the carrier's orders to the phone: a field is a
 * line in `reply/switches.ts`, and what a later folder must do goes out through `wishes.ts`.
 *
 * Only `setRouteDays` (`route/`) writes the route days: hand it the new list. Each list brings new stop objects, so hold a
 * stop's id and ask `stopOf`. After each answer, or if none comes, `completeRoute` (`made/`) makes what today lacks. What it took
 * over from yesterday goes again when the office plans the day. A stop's times are those of the driver's visits
 * (`location/start.ts`), whatever list it came with. What is left of yesterday's stops stands before today's (`leftOver`). Until the
 * driver has rested, he works on yesterday's route (`unfinishedDay`).
 *
 * To add stops or take some off, call `changeStops` (`made/`) with the log day that is meant, which may not be the one on the
 * screen. It first asks the driver to unlock a certified day (`opensDay`).
 *
 * Stops, locations, trucks and trailers that are made on the phone get their ids from `newLocalID`; no such id is used twice.
 * Their rows are stored before a list shows them: if a list of the carrier's or an old snapshot lacks one, it comes back from the
 * queues. When the carrier answers with its own id, `replaceLocalIDs` puts that wherever the phone's stood. A new record that holds
 * such ids must join it, and a queue names such columns in `localIDsIn`. `sendable` keeps rows waiting that still name a phone's
 * id. A page that has held an id for long asks `carriersIDs` when it stores.
 *
 * Truck and papers stand in `papers/`. The route's vehicle changes through `takeTruck` and `takeTrailer`
 * (`config/lookups/routeVehicle.ts`): another truck brings its own plate, VIN and odometer, also where it has none, and
 * `truckChanged` tells all who follow it. Its papers, the document and the co-driver change through `routePapers.ts` beside it,
 * and `saveRouteDetails` stores and sends them. An engine's odometer and records belong to `truckOfEngine`, which may be another truck.
 */

import { takeTruck } from '../config/lookups/routeVehicle.ts'
import { snapshotRestored } from '../config/snapshot/loadMemorySnapShot.ts'
import { build } from '../core/build.ts'
import type { Folder } from '../core/folder.ts'
import { MINUTE } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { jobListWanted } from '../location/post/postReply.ts'
import { stopsReached } from '../location/stops/followStops.ts'
import { endRouteDay, unsettledStops } from '../location/stops/routeDay.ts'
import { saveRouteDetails } from '../papers/saveRouteDetails.ts'
import { vehicleList } from '../papers/upload/officeFirst.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dayBegan, dayCameBack } from '../recording/day/midnight.ts'
import { breakTaken } from '../recording/popup/takenBreak.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { joblist } from '../records/route/jobList.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { bringBackBillingTimer } from './billing/billingTimer.ts'
import { billedTimesQueue } from './billing/rateLog.ts'
import { bringBackMadeThings } from './made/bringBackMadeThings.ts'
import { newAssetsQueue } from './made/upload/assetUpload.ts'
import { newLocationsQueue } from './made/upload/locationUpload.ts'
import { routeChangesQueue } from './made/upload/stopUpload.ts'
import { setRouteDays } from './route/dayLists.ts'
import { goToTodayRoute } from './route/stepRouteDay.ts'
import { getFirstJobs, getJobs, WHOLE_LIST } from './sync/getJobs.ts'
import { checkForOfficeRequests } from './sync/reply/officeNews.ts'
import { arrivalsQueue } from './times/arrivalQueue.ts'
import { followBreak } from './times/breakStop.ts'
import { keepRouteTimes, noteWaiting, uploadPastRouteTimes } from './times/pastRouteTimes.ts'
import { replayDay, replayLastWeeks } from './times/replay.ts'
import { sendRouteTimes } from './times/routeTimes.ts'

export default {
  pages: {
    jobdetails: () => import('./delivery/JobDetailsPage.vue'),
    scanload: () => import('./delivery/ScanLoadPage.vue'),
    billingtimer: () => import('./billing/BillingTimerPage.vue'),
    job: () => import('./clock/JobClockPage.vue'),
    clockin: () => import('./clock/JobClockPage.vue'),
    clockout: () => import('./clock/JobClockPage.vue'),
  },
  queues: [newAssetsQueue, routeChangesQueue, newLocationsQueue, arrivalsQueue, billedTimesQueue],
  listen() {
    snapshotRestored.on(bringBackRoute)
    breakTaken.on((turn) => void followBreak(turn))
    dayClocked.on((clocked) => clocked === 'out' && endRouteDay())
    dayBegan.on(beginRouteDay)
    dayCameBack.on(beginRouteDay)
    // He may go on with another phone, which asks the carrier.
    stopsReached.on(() => void sendRouteTimes(joblist()))
    jobListWanted.on(() => void getJobs(WHOLE_LIST))
    settingsApplied.on(({ occasion }) => occasion === 'start' && void getJobs(WHOLE_LIST))
    vehicleList.ask = () => getJobs(WHOLE_LIST)
  },
  driverLoops: [
    [5 * MINUTE, replayToday],
    [5 * MINUTE, uploadPastRouteTimes],
    [30 * MINUTE, () => build.server40 && replayLastWeeks({ send: true }), 5 * MINUTE],
  ],
  startWithDriver() {
    void bringBackBillingTimer()
    void checkForOfficeRequests()
    void getFirstJobs()
  },
} satisfies Folder

/** Asks for the whole list: the carrier may have sent today's route before, and believe that the phone still holds it. */
function beginRouteDay(): void {
  goToTodayRoute()
  void saveRouteDetails()
  void getJobs(WHOLE_LIST)
}

async function replayToday(): Promise<void> {
  // A tablet that is paired with a truck always stays in it.
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  const today = todayMidnight()
  // The driver may have left a past day's stop since midnight. If he had certified that day before, no replay tells the carrier.
  await keepRouteTimes(unsettledStops())
  await replayDay(today, { send: true })
}

function bringBackRoute(): void {
  noteWaiting()
  setRouteDays()
  void bringBackMadeThings()
}
