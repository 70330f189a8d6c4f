import { snapshotRestored } from '../config/snapshot/loadMemorySnapShot.ts'
import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE } from '../core/units.ts'
import { routeSaveWished } from '../engine/wishes.ts'
import { jobListWanted } from '../location/postReply.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { breakTaken } from '../recording/popup/restBreak.ts'
import { beginRouteDay, endRouteDay } from './made/routeDays.ts'
import { setupJobListAll, setupTodayList } from './route/dayLists.ts'
import { getJobs } from './sync/getJobs.ts'
import { followBreak } from './times/breakStop.ts'
import { saveRouteDetails } from './vehicle/saveRouteDetails.ts'

export default {
  listen() {
    snapshotRestored.on(bringBackRoute)
    breakTaken.on(followBreak)
    dayClocked.on((clocked) => clocked === 'out' && endRouteDay())
    dayBegan.on(({ day }) => void beginRouteDay(day))
    jobListWanted.on(() => void getJobs({ forceDownload: true, fullJobComm: true }))
    routeSaveWished.on(() => void saveRouteDetails())
  },
  loops: [[5 * MINUTE, () => notBuilt('setAllRouteTimes')]],
  startWithDriver() {
    notBuilt('running billing timer')
    void getJobs()
  },
} satisfies Folder

function bringBackRoute(): void {
  setupJobListAll()
  setupTodayList()
}
