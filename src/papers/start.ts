/*
 * A day's papers: what the driver and his office both say of its truck, trailers, co-driver, shipping documents and odometers.
 * `records/route/papers.ts` lists these facts, with their names in each table and message.
 *
 * - Today's papers stand in `routeData`, and change there. A past day's change through `correct`.
 * - What the driver has said waits in `words.ts`, fact by fact, until the carrier has it.
 * - Beside it waits a row that tells what to send. `routedetails`: today's vehicle, the route of a day that has ended, or what completes a
 *   past day. `manifestupdate`: a past day's manifest.
 * - A message is composed when it is sent (`upload/`). The office is asked for its own changes first, and what the driver has said is laid
 *   over them (`followVehicle`, `summaries/`).
 */

import { watch } from 'vue'
import { correctLastMiles, lastMilesCorrected, leftWith } from '../config/lookups/odometerReadings.ts'
import { setOdometers } from '../config/lookups/routeOdometers.ts'
import { takePapersFromList } from '../config/lookups/routeVehicle.ts'
import { followsSnapshot } from '../config/snapshot/loadMemorySnapShot.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { logChanged } from '../elog/changeDay.ts'
import { isDutyOrMove } from '../elog/rows/dayRows.ts'
import { routeSaveWished } from '../engine/wishes.ts'
import { dashboardRead } from '../link_wifi_ble/screens/deviceCheck.ts'
import { dayBegan, dayCameBack } from '../recording/day/midnight.ts'
import { type Asset, referenceLists } from '../records/carrier/referenceLists.ts'
import { duty } from '../records/log/duty.ts'
import { eldSummaryObj, summaryOf } from '../records/log/eldSummaryObj.ts'
import { DRIVING, type ElogRow, OFF_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { isTeamToday, routeData } from '../records/route/routeData.ts'
import { layWordsOver, updateManifestFromSummary } from './declared.ts'
import { vehicle } from './followVehicle.ts'
import { initDashBoard } from './odometers/initDashBoard.ts'
import { notePresent } from './present.ts'
import { completeDay, notePulledTrailer, routeStored, saveRouteDetails } from './saveRouteDetails.ts'
import { forgetChecks } from './shippingDocument.ts'
import { completeSummaries, getELDSummary } from './summaries/daySummaries.ts'
import { pastManifestsQueue } from './upload/manifestRow.ts'
import { storeOwed } from './upload/storeSurely.ts'
import { routesQueue, uploadRouteDetails } from './upload/uploadRouteDetails.ts'
import { readWords, spokenDays } from './words.ts'

export default {
  queues: [routesQueue, pastManifestsQueue],
  listen() {
    holdsInMemory(storeOwed)
    followsSnapshot(takeUpWords)
    dayBegan.on(({ last }) => {
      updateManifestFromSummary()
      notePulledTrailer()
      void forgetChecks()
      void keepLastOdometer(last)
    })
    dayCameBack.on(() => void getELDSummary())
    routeStored.on(() => void uploadRouteDetails())
    routeSaveWished.on(() => void saveRouteDetails())
    logChanged.on(beginAsLogged)
    logChanged.on(endAsLogged)
    lastMilesCorrected.on(keepLastOdometer)
    watch(() => referenceLists.assetList, followPlates)
    watch(() => duty.currentDuty, notePulledTrailer)
    dashboardRead.on(({ dash, engine }) => void initDashBoard(dash, engine))
  },
  driverLoops: [[5 * MINUTE, completeSummaries, 30 * SECOND]],
} satisfies Folder

function followPlates(_: Asset[], before: Asset[]): void {
  if (takePapersFromList(before)) void saveRouteDetails()
}

/** Stores the last odometer of a day that has ended. Nobody else does, unless something more of the vehicle changes. */
async function keepLastOdometer(day: number): Promise<void> {
  const lastMiles = leftWith(summaryOf(day)?.RouteTractorID ?? 0, day)
  if (lastMiles) await completeDay(day, { lastMiles })
}

/**
 * The day's first odometer is the one with which the driver went to work in his truck, or drove it for himself. In a team, he may have slept in it before.
 * His log tells it.
 */
function beginAsLogged({ day, rows }: { day: number; rows: ElogRow[] }): void {
  const { routeTractorID: truck, routeODStart, editedOdometer } = routeData
  const restsOutside = isTeamToday() ? OFF_DUTY : SLEEPER
  const isBegin = (row: ElogRow) => row.assetid === truck && isDutyOrMove(row) && row.status > restsOutside
  const miles = rows.find(isBegin)?.odometer
  if (day !== todayMidnight() || !miles || editedOdometer || miles === routeODStart) return
  setOdometers({ routeODStart: miles })
  void saveRouteDetails()
}

/** If the driver tells later that he drove over midnight, his log knows how far the truck had come by then. */
function endAsLogged({ day, rows }: { day: number; rows: ElogRow[] }): void {
  const drive = rows.find(({ status, starttime }) => status === DRIVING && starttime === day)
  if (drive?.odometer) correctLastMiles(Number(drive.assetid), dayDelta(day, -1), drive.odometer)
}

/** A snapshot of the last run has come back. What the driver has said may be newer, so it is laid over the days of the snapshot. */
async function takeUpWords(isFirst: boolean): Promise<void> {
  if (isFirst) {
    notePresent()
    vehicle.isKnown = eldSummaryObj.days.length > 0
  }
  await readWords()
  layWordsOver(spokenDays())
}
