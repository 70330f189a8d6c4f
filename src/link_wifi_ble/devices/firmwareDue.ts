import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { openIOSixBLEDownload } from '../firmware/overBle.ts'
import { openIOSixSocketDownload } from '../firmware/webServer.ts'
import { getModemSNLen } from './nearDevices.ts'

const FIRST_OF_SECOND_GENERATION = 120

export function checkFirmware(): void {
  if (!isFirmwareDue()) return
  if (configNumber('USE_BLE_FW_UPDATE') === 1) void openIOSixBLEDownload()
  else void openIOSixSocketDownload()
}

export function isFirmwareDue(): boolean {
  const isSecond = getModemSNLen() >= 12 || build.server40 === 1
  const target = isSecond ? firmware.UPDATE_FW2 : firmware.UPDATE_FW
  const running = String(firmware.ioSixFwVersion)
  // Those with a "B" are of a generation that is updated another way.
  if (!target || !firmware.ioSixFwVersion || running.includes('B') || !isGoodMoment()) return false
  if (firmware.forceFWUpdate) return true

  const fits = Number.parseInt(running, 10) >= FIRST_OF_SECOND_GENERATION === isSecond
  const hasWaited = Date.now() - firmware.lastOpenIOSixSocketDownload > firmware.timeBetweenTries
  return running !== target && fits && hasWaited
}

const isGoodMoment = () =>
  (duty.currentDuty <= SLEEPER || configNumber('UPDATE_FW_ANY_DUTY') === 1) &&
  (obdData.rawSpeed === 0 || configNumber('UPDATE_FW_ANY_SPEED') === 1)
