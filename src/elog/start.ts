import { settingsLoaded } from '../config/store/loadSettings.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { todayMidnight, twoWeeksAgo } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { storeWaitingChanges } from './changeDay.ts'
import { cleanEndTimes } from './day/cleanEndTimes.ts'
import { missingCerts } from './day/missingCerts.ts'
import { updatePendingLocations } from './day/pendingLocations.ts'
import { followShownDay } from './day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from './events/eldEvents.ts'
import { queueAgain } from './wholeDays.ts'

const { after } = ownTimers()

export default {
  listen() {
    followShownDay()
    holdsInMemory(storeWaitingChanges)
    settingsLoaded.on(({ endedInInspection }) => {
      const note = 'App was killed while in Roadside Inspection'
      if (endedInInspection) void saveEldEdits(note, { type: AUDIT_NOTE })
    })
  },
  loops: [
    [MINUTE, updatePendingLocations],
    [30 * MINUTE, cleanEndTimes],
    [HOUR, missingCerts, 30 * SECOND],
  ],
  startWithDriver() {
    after('events count from now on', 30 * SECOND, () => {
      malfunctions.startReportingEldEvents = true
    })
  },
  driverLoops: [[6 * HOUR, () => queueAgain(twoWeeksAgo(), todayMidnight())]],
} satisfies Folder
