/*
 * Only `changeDay.ts` writes the log's rows. A row is stored first and its place looked up afterwards: no tap
 * waits for a server.
 *
 * The door answers `driving stands` to a plan that shortens recorded driving, unless its caller names a
 * right to (`mayCutDriving`). Only the carrier's time (`Http.timeAt`) lets the driver's word move driving back;
 * driving that meets other driving takes the free minutes before (`layInto.ts`).
 *
 * A change that the store refuses is tried again, and no later one overtakes it.
 *
 * A duty row without any length marks a day that a clock had run ahead to, until the carrier has heard of it: ask
 * `tellsTime`, not `isDutyRow`, whether a day has begun.
 *
 * Wherever two copies of a log day meet (phone and server, a second phone, the office, a backup, a restore
 * point), `joinDay` (`plans/`) joins them minute by minute. Each duty row knows who said it, and when
 * (`rows/claim.ts`); `joinDuties` says by that whose word counts. Of all else each keeps what it has changed
 * since the copy on which phone and carrier last agreed (`config/agreed.ts`); a plan that takes the carrier's
 * copy in answers with it as `agreed`. A signature stays only under the duties for which it was given.
 *
 * An edit and its audit event are one transaction: `eldEdit` (`events/`) goes into `changeDay`'s `alongside`.
 */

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
