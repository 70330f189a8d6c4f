/*
 * What the driver and his office both say of a day's truck and load, today's or a past one's. `records/route/papers.ts` lists the facts, and
 * what each is called elsewhere. Today's stand in `routeData`, and change where they stand; a past day's through `correct`.
 *
 * What he has said waits in `words.ts`, fact by fact, until the carrier has it. Beside it waits a row that says what to send: `routedetails` for
 * today's vehicle, for the route of a day that has ended and for what completes a past day, `manifestupdate` for a past day's manifest. What is
 * sent is composed then (`upload/`), after the office has been heard: its word lies under his (`followVehicle`, `summaries/`).
 */

import { watch } from 'vue'
import { setOdometers } from '../config/lookups/routeOdometers.ts'
import { takePapersFromList } from '../config/lookups/routeVehicle.ts'
import { followsSnapshot } from '../config/snapshot/loadMemorySnapShot.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { dayBeginsWith, routeSaveWished } from '../engine/wishes.ts'
import { dashboardRead } from '../link_wifi_ble/screens/deviceCheck.ts'
import { dayBegan, dayCameBack } from '../recording/day/midnight.ts'
import { type Asset, referenceLists } from '../records/carrier/referenceLists.ts'
import { summaryOf } from '../records/log/eldSummaryObj.ts'
import { routeData } from '../records/route/routeData.ts'
import { correct, keepTodaysManifest, updateManifestFromSummary } from './declared.ts'
import { initDashBoard } from './odometers/initDashBoard.ts'
import { completeDay, routeStored, saveRouteDetails } from './saveRouteDetails.ts'
import { completeSummaries, getELDSummary } from './summaries/daySummaries.ts'
import { takeUpWords } from './takeUpWords.ts'
import { pastManifestsQueue } from './upload/manifestRow.ts'
import { storeOwed } from './upload/storeSurely.ts'
import { routesQueue, uploadRouteDetails } from './upload/uploadRouteDetails.ts'
import { noteSent } from './words.ts'

export default {
  queues: [routesQueue, pastManifestsQueue],
  listen() {
    holdsInMemory(storeOwed)
    followsSnapshot(takeUpWords)
    dayBegan.on(({ last }) => {
      updateManifestFromSummary()
      void keepLastOdometer(last)
    })
    dayCameBack.on(() => void getELDSummary())
    routeStored.on(() => {
      keepTodaysManifest()
      void uploadRouteDetails()
    })
    routeSaveWished.on(() => void saveRouteDetails())
    dayBeginsWith.on(beginDayWith)
    watch(() => referenceLists.assetList, followPlates)
    dashboardRead.on(({ dash, engine }) => void initDashBoard(dash, engine))
  },
  driverLoops: [[5 * MINUTE, completeSummaries, 30 * SECOND]],
} satisfies Folder

function followPlates(_: Asset[], before: Asset[]): void {
  if (takePapersFromList(before)) void saveRouteDetails()
}

/** How far the truck had come when this day ended: while nothing else of the vehicle changes, nobody saves it. */
async function keepLastOdometer(day: number): Promise<void> {
  const { routeTractorID, routeODEnd } = routeData
  // The office may have put him into another truck while his phone slept.
  if (routeODEnd && summaryOf(day)?.RouteTractorID === routeTractorID)
    await completeDay(day, { lastMiles: routeODEnd })
}

/** The engine's history has told it. */
function beginDayWith({ day, miles }: { day: number; miles: number }): void {
  if (day !== todayMidnight()) {
    correct(day, { firstMiles: miles })
    // It goes with the log's rows. What the carrier says of it from now on counts.
    void noteSent([{ day, told: { firstMiles: miles } }])
  } else {
    setOdometers({ routeODStart: miles })
    void saveRouteDetails()
  }
}
