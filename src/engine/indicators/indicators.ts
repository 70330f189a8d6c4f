// The malfunctions and data diagnostics that the driver is shown. The code that finds one notes it in records/. Here it is only read.
import { toRaw, watch } from 'vue'
import { getCurrentEngineConnection, NO_DEVICE, OBD_ADAPTER } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { motion } from '../../records/engine/motion.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import { routeData } from '../../records/route/routeData.ts'

/**
 * A recording fault has to last longer than this before the driver sees it, so a short one passes
 * unnoticed.
 */
const HOLD_OFF = 2 * MINUTE
/**
 * Three are still tolerated; the fourth turns the indicator on.
 */
const MOST_DAMAGED_PACKETS = 3

/**
 * Guards the faults that mean nothing without a device: what was noted earlier stays in the
 * records but isn't shown while there is none.
 */
const hasLink = () => getCurrentEngineConnection() !== NO_DEVICE

function noEngineConnection(now: number): boolean {
  // Relies on the order of the connection numbers: no device, and whatever is numbered up to the
  // OBD adapter, is never reported as silent.
  if (getCurrentEngineConnection() <= OBD_ADAPTER || configNumber('PLUGIN_POWERED_DETECTION_ON') === 0)
    return false
  // `toRaw`: `hearing` changes each second, and would draw the screen anew, which asks by its own clock anyway.
  const { silentSince } = toRaw(hearing)
  // Also relies on order: duties up to `SLEEPER` count as rest. A falsy `silentSince` means that
  // there is no silence to measure.
  if (duty.currentDuty <= SLEEPER || routeData.coDriverNotDriving || !silentSince) return false
  const patience = engineTuning.localReportPluginNotPowered
  // Both times must be old enough, so the later one decides: silent since 8:00 and checked at
  // 8:04, with a patience of ten minutes, it shows from about 8:14.
  return [silentSince, engineLink.lastPluginCheck].every((at) => isDue(at, patience, now))
}

/**
 * `now` is handed in so that one pass judges all indicators by the same moment. Without `isError`
 * an indicator is shown but not counted.
 */
type Source = { line: string; isOn(now: number): boolean; isError?: true }

/** In the order in which the driver reads them. */
const INDICATORS = {
  noEngineConnection: {
    line: 'Plugin not powered on or out of range',
    isOn: noEngineConnection,
    isError: true,
  },
  pluginSynchronizeError: {
    line: 'Plugin not able to synchronize',
    isOn: () => hasLink() && malfunctions.synchronizeError > MOST_DAMAGED_PACKETS,
    isError: true,
  },
  pluginTimingError: {
    line: 'Plugin timing not working correctly',
    isOn: () => hasLink() && malfunctions.pluginTimingErr,
    isError: true,
  },
  positioningError: {
    line: 'System is not able to determine positioning',
    isOn: () => hasLink() && !build.vorlDemo && positionLoss.locationErrorTime !== 0,
    isError: true,
  },
  notAbleToRecordData: {
    line: 'System is not able to record data',
    // Needs no link, but reporting must have started, and 0 stands for no fault.
    isOn(now) {
      const { unableToRecordData, startReportingEldEvents } = malfunctions
      return startReportingEldEvents && unableToRecordData !== 0 && isDue(unableToRecordData, HOLD_OFF, now)
    },
    isError: true,
  },
  pluginProgramFailure: {
    line: 'Plugin Program Failure',
    isOn: () => hasLink() && malfunctions.pluginProgramFail,
  },
  hardBrakingEvent: { line: 'Hard Braking Event Occurred', isOn: () => motion.hardBrakingEvent },
  multipleTruckAssigned: {
    line: 'Truck is assigned to another driver, confirm you have selected the correct asset',
    // Tied to the truck that was checked, so the notice goes away when the driver's route changes
    // to another truck.
    isOn: () =>
      malfunctions.multipleTruckAssignedCheck > 0 &&
      malfunctions.multipleTruckAssignedCheckID === routeData.routeTractorID,
  },
} satisfies Record<string, Source>

/**
 * The names come from the keys of `INDICATORS`, which `satisfies` keeps exact, so a new entry
 * there extends this type by itself.
 */
export type Indicator = { name: keyof typeof INDICATORS; line: string; isError: boolean }

/**
 * Built once, in the order of the entries above. The cast is needed because `Object.entries`
 * widens the names to plain strings.
 */
const ALL = Object.entries<Source>(INDICATORS).map(([name, { line, isOn, isError = false }]) => ({
  indicator: { name, line, isError } as Indicator,
  isOn,
}))

export const indicatorsOn = (now: number): Indicator[] =>
  ALL.filter(({ isOn }) => isOn(now)).map(({ indicator }) => indicator)

/**
 * Counts just what is on at `now`; a hard braking event alone gives one indicator and 0 errors.
 */
export const countErrors = (now: number) => indicatorsOn(now).filter(({ isError }) => isError).length

/**
 * Returns Vue's stop function, so the caller can end the watch.
 */
export const watchPositionErrors = () =>
  watch(
    () => positionLoss.locationError,
    (is, was) => deviceLog(`locationError: newVal = ${is}, oldVal = ${was}`),
  )
