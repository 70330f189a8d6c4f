/*
 * One list of visits tells where and when the truck stood, and what the driver said of his stops: `stops/visits.ts` begins with an example.
 * `processRoute.ts` keeps the halts, by the live positions (`followStops.ts`) and by the replay of a day (`replayRoute.ts`), whose track has
 * a point every two minutes. The stops have no times of their own: whenever the list or the plan changes, `stays.ts` tells anew at which halt he
 * served which stop, from yesterday's route to tomorrow's. So a better halt, a word or a new plan corrects what the carrier has heard before.
 * Hand news of a visit to `setVisits`, and the times that the carrier has for a stop to `hearOf`.
 *
 * The position that is posted every 5 s is most of what a drive costs the phone: `npm run bench -- drive` (`DRIVE_MINUTES`, `DRIVE_SPEED`)
 * measures it. A position is written to disk only if the carrier hasn't taken it after two seconds.
 */

import { truckChanged } from '../config/lookups/routeVehicle.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { setTrackLoader } from '../hos/violations.ts'
import { phone } from '../platform/phone.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startRapidPing } from './post/pings.ts'
import { setGpsOdometer } from './track/gpsOdometer.ts'
import { readTrack } from './track/pointList.ts'
import { startPositions } from './track/startPositions.ts'
import { getBackgroundPoint, restartBgGeo } from './tracker.ts'

const { after } = ownTimers()

export default {
  listen() {
    holdsInMemory(async () => phone.backgroundPosition?.storeQueued())
    setTrackLoader(readTrack)
    truckChanged.on(({ before }) => before > 0 && void setGpsOdometer())
    settingsApplied.on(({ positionService, rapidPing }) => {
      if (positionService) void restartBgGeo()
      if (rapidPing) startRapidPing()
    })
  },
  start: () => void startPositions(),
  startWithDriver: () =>
    after('position service after the start', 5 * SECOND, async () => {
      await restartBgGeo()
      // Before the driver signed in, positions didn't count. A phone that stands still sends no other one for minutes.
      await getBackgroundPoint()
    }),
} satisfies Folder
