import { truckChanged } from '../config/lookups/routeVehicle.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { setTrackLoader } from '../hos/violations.ts'
import { phone } from '../platform/phone.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startRapidPing } from './post/pings.ts'
import { countsFor } from './track/gpsOdometer.ts'
import { readTrack } from './track/pointList.ts'
import { startPositions } from './track/startPositions.ts'
import { restartBgGeo } from './tracker.ts'

const { after } = ownTimers()

export default {
  listen() {
    holdsInMemory(async () => phone.backgroundPosition?.storeQueued())
    setTrackLoader(readTrack)
    truckChanged.on(({ before }) => countsFor(before))
    settingsApplied.on(({ positionService, rapidPing }) => {
      if (positionService) void restartBgGeo()
      if (rapidPing) startRapidPing()
    })
  },
  start: () => void startPositions(),
  startWithDriver: () => after('position service after the start', 5 * SECOND, restartBgGeo),
} satisfies Folder
