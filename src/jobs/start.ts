import { snapshotRestored } from '../config/snapshot/loadMemorySnapShot.ts'
import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE } from '../core/units.ts'
import { routeSaveWished } from '../engine/wishes.ts'
import { jobListWanted } from '../location/postReply.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { breakTaken } from '../recording/popup/restBreak.ts'
import { followBreak } from './breakStop.ts'
import { getJobs } from './jobSync.ts'
import { beginRouteDay, endRouteDay } from './routeDays.ts'

export default {
  listen() {
    snapshotRestored.on(() => notBuilt('setupJobListAll'))
    breakTaken.on(followBreak)
    dayClocked.on((clocked) => clocked === 'out' && endRouteDay())
    dayBegan.on(({ day }) => void beginRouteDay(day))
    jobListWanted.on(getJobs)
    routeSaveWished.on(() => notBuilt('saveRouteDetails'))
  },
  loops: [[5 * MINUTE, () => notBuilt('setAllRouteTimes')]],
  startWithDriver() {
    notBuilt('running billing timer')
    void getJobs()
  },
} satisfies Folder
