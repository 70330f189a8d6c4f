/*
 * The links hand text to `deviceText.ts`; `iosix/` and `pt30/` parse it and feed `values/`, and what must
 * happen above goes out as a wish (`wishes.ts`, `deviceLine.ts`). A live line reads no database and writes
 * nothing to disk; a setting that changes all the time waits for the next write (`noteSettings`).
 *
 * A history record is deleted on the device only after `engineRows.ts` has answered `stored` or `known`, and
 * its test for a twin is part of the insert's transaction.
 *
 * The table `periodic` holds half a year of engine records. Read it a day or a block at a time, along an index, and add the loop to
 * `start/testing/historyBench.ts`. `upkeep/` dates its rows, and corrects the log's odometers by them.
 *
 * `motion/motionRule.ts` decides, every 10 s, when driving begins and ends: six minutes after the truck
 * stands. Ask `isTruckMoving` whether it moves: `lastTruckSpeed` alone stays 0 while the driver rests.
 *
 * Where a tap asks `mustWait`, a timer asks `whyNotNow`. Neither may keep the driver from leaving a page.
 *
 * A new warning line is a row of `indicators/indicators.ts`.
 */

import { watch } from 'vue'
import { truckChanged } from '../config/lookups/routeVehicle.ts'
import type { Folder } from '../core/folder.ts'
import { isTyping } from '../core/screen/keyboard.ts'
import { keepPromptsWhile } from '../core/screen/prompts/prompt.ts'
import { tapped } from '../core/screen/taps.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { logChanged } from '../elog/changeDay.ts'
import { becameCoDriver } from '../location/coDriver.ts'
import { positionServiceStarted } from '../location/tracker.ts'
import { obdData } from '../records/engine/obdData.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { watchPositionErrors } from './indicators/indicators.ts'
import { checkForEngineLink } from './indicators/linkPrompts.ts'
import { saveFeatureStreams } from './iosix/featureStreams.ts'
import { correctGuesses } from './motion/guessedDrives.ts'
import { forgetLock, isOnTheMove, startMotionTest, stopMotionTest } from './motion/motionTest.ts'
import { startSensors } from './motion/sensors.ts'
import { askForHighAccuracy, noteTap } from './motion/taps.ts'
import { endRide } from './motion/truck/ride.ts'
import { believeVin, findTruck } from './motion/truck/truckAssignment.ts'
import { watchMotionWithoutDriver } from './motion/truck/withoutDriver.ts'
import { fixLeapYear } from './upkeep/leapDay.ts'
import { saveMissedPowerCycles } from './upkeep/powerCycle.ts'
import { mergePeriodicToGPS } from './upkeep/trackGaps.ts'
import { keepUpHistory } from './upkeep/upkeep.ts'

const { after } = ownTimers()

export default {
  listen() {
    becameCoDriver.on(stopMotionTest)
    truckChanged.on(endRide)
    logChanged.on(forgetLock)
    keepPromptsWhile(() => isOnTheMove() || isTyping(), { but: 'evenInMotion' })
    positionServiceStarted.on(startMotionTest)
    tapped.on(noteTap)
    tapped.on(askForHighAccuracy)
    watchPositionErrors()
    // Before the engine's odometer and its stored records are taken for another truck's.
    watch(() => obdData.lastVIN, believeVin, { flush: 'sync' })
  },
  start() {
    startSensors()
  },
  loops: [
    [10 * MINUTE, keepUpHistory],
    [5 * MINUTE, fixLeapYear],
    [MINUTE, saveFeatureStreams],
    [MINUTE, watchMotionWithoutDriver],
  ],
  startWithDriver() {
    if (duty.currentDuty === SLEEPER) stopMotionTest()
    after('missing engine link', 70 * SECOND, checkForEngineLink)
  },
  driverLoops: [
    // Also while the driver rests by his log: he may drive another truck, and buy fuel for it. Where the phone saves power, the first look comes
    // before the engine is heard.
    [5 * SECOND, findTruck],
    [10 * SECOND, correctGuesses],
    [10 * MINUTE, saveMissedPowerCycles, SECOND],
    [5 * HOUR, mergePeriodicToGPS, 5 * MINUTE],
  ],
} satisfies Folder
