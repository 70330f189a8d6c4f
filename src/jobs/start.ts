import { takeTruck } from '../config/lookups/routeVehicle.ts'
import { snapshotRestored } from '../config/snapshot/loadMemorySnapShot.ts'
import { build } from '../core/build.ts'
import type { Folder } from '../core/folder.ts'
import { MINUTE } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { routeSaveWished } from '../engine/wishes.ts'
import { dashboardRead } from '../link_wifi_ble/screens/deviceCheck.ts'
import { jobListWanted } from '../location/post/postReply.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dayBegan, dayCameBack } from '../recording/day/midnight.ts'
import { breakTaken } from '../recording/popup/restBreak.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { bringBackBillingTimer } from './billing/billingTimer.ts'
import { bringBackMadeThings } from './made/bringBackMadeThings.ts'
import { beginRouteDay } from './made/routeDays.ts'
import { carrySourcesOn } from './route/carrySourcesOn.ts'
import { setupJobListAll } from './route/dayLists.ts'
import { getFirstJobs, getJobs, WHOLE_LIST } from './sync/getJobs.ts'
import { followBreak } from './times/breakStop.ts'
import { endRouteDay } from './times/endOfRoute.ts'
import { uploadPastRouteTimes } from './times/pastRouteTimes.ts'
import { reprocessFullRoute, setAllRouteTimes } from './times/replay.ts'
import { initDashBoard } from './vehicle/initDashBoard.ts'
import { saveRouteDetails } from './vehicle/saveRouteDetails.ts'

export default {
  pages: {
    jobdetails: () => import('./delivery/JobDetailsPage.vue'),
    scanload: () => import('./delivery/ScanLoadPage.vue'),
    billingtimer: () => import('./billing/BillingTimerPage.vue'),
    job: () => import('./clock/JobClockPage.vue'),
    clockin: () => import('./clock/JobClockPage.vue'),
    clockout: () => import('./clock/JobClockPage.vue'),
  },
  listen() {
    snapshotRestored.on(bringBackRoute)
    breakTaken.on((turn) => void followBreak(turn))
    dayClocked.on((clocked) => clocked === 'out' && endRouteDay())
    dayBegan.on(({ day }) => void beginRouteDay(day))
    // The carrier believes that the phone still holds today's route.
    dayCameBack.on(({ day }) => void beginRouteDay(day).then(() => getJobs(WHOLE_LIST)))
    jobListWanted.on(() => void getJobs(WHOLE_LIST))
    settingsApplied.on(({ occasion }) => occasion === 'start' && void getJobs(WHOLE_LIST))
    routeSaveWished.on(() => void saveRouteDetails())
    dashboardRead.on(({ dash, engine }) => void initDashBoard(dash, engine))
  },
  driverLoops: [
    [MINUTE, carrySourcesOn],
    [5 * MINUTE, replayToday],
    [5 * MINUTE, uploadPastRouteTimes],
    [30 * MINUTE, () => build.server40 && setAllRouteTimes(), 5 * MINUTE],
  ],
  startWithDriver() {
    void bringBackBillingTimer()
    void getFirstJobs()
  },
} satisfies Folder

function replayToday(): Promise<void> {
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  return reprocessFullRoute(todayMidnight(), { send: true })
}

function bringBackRoute(): void {
  setupJobListAll()
  void bringBackMadeThings()
}
