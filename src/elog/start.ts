/*
 * Only `changeDay.ts` writes the log's rows. A row is stored first, and its place looked up afterwards: no tap
 * waits for a server.
 *
 * `changeDay` refuses a plan that shortens recorded driving (`driving stands`), unless its caller names a right
 * to (`mayCutDriving`).
 *
 * A change that the database can't take is tried again. No later change is made before it.
 *
 * A carrier may have duty rows without length. So ask `tellsTime`, not `isDutyRow`, whether a day has begun.
 *
 * Two copies of a log day meet when the phone has one and the server, a second phone, the office, a backup or a
 * restore point has another. `joinDay` (`plans/`) joins them. Whose duty counts, `joinDuties` decides minute by
 * minute: each duty row tells who said it, and when (`rows/claim.ts`). Of notes, odometers and the like, each
 * side keeps what it has changed since phone and carrier last agreed (`config/agreed.ts`). A plan that takes in
 * the carrier's copy returns it as `agreed`. A signature stays only under the duties for which it was given.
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
  // The carrier gets the last two weeks anew every six hours, whatever it has of them.
  driverLoops: [[6 * HOUR, () => queueAgain(twoWeeksAgo(), todayMidnight())]],
} satisfies Folder
