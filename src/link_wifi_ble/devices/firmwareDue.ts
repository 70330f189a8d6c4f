/*
 * Decides whether the linked device should get new firmware. `isFirmwareDue` gathers the live
 * state, and `decideUpdate` judges only what it is handed, which lets it run with any clock and
 * any state.
 */
import { configNumber } from '../../config/settings.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { deviceFamily } from '../../engine/iosix/targetFirmware.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { type Firmware, firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'

const FIRST_OF_SECOND_GENERATION = 120

type Moment = {
  now: number
  isSecondGeneration: boolean
  /** The driver rests and the truck stands, or the carrier allows updates all the same. */
  isGood: boolean
}

export function decideUpdate(known: Firmware, { now, isSecondGeneration, isGood }: Moment): boolean {
  const target = isSecondGeneration ? known.UPDATE_FW2 : known.UPDATE_FW
  const running = String(known.ioSixFwVersion)
  // A version with a "B" belongs to a generation that is updated in another way.
  if (known.updateBegunAt || !target || !known.ioSixFwVersion || running.includes('B') || !isGood)
    return false
  // Forcing skips the version, generation and waiting checks below, but not the conditions above:
  // a running update or a bad moment still blocks it.
  if (known.forceFWUpdate) return true

  // The comparison with 120 is made first, then matched with the flag. Version 118 fits only the
  // old generation, 312 only the second.
  const fits = Number.parseInt(running, 10) >= FIRST_OF_SECOND_GENERATION === isSecondGeneration
  const hasWaited = isDue(known.lastUpdateBegunAt, known.timeBetweenTries, now)
  // Any difference counts, not just a higher target: 325 with a target of 312 is due as well.
  return running !== target && fits && hasWaited
}

export const isFirmwareDue = () =>
  !appState.adminMode &&
  engineLink.pluginDeviceType === IOSIX &&
  decideUpdate(firmware, {
    now: Date.now(),
    isSecondGeneration: deviceFamily() !== 'V1',
    isGood:
      (duty.currentDuty <= SLEEPER || configNumber('UPDATE_FW_ANY_DUTY') === 1) &&
      (obdData.rawSpeed === 0 || configNumber('UPDATE_FW_ANY_SPEED') === 1),
  })
