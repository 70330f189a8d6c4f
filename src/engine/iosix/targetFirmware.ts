// Tells which firmware the connected device should get: each family of devices has its own.
import { configText } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'

const TARGETS = { V1: 'UPDATE_FW', V2: 'UPDATE_FW2', V5: 'UPDATE_FW5' } as const

export function deviceFamily(): keyof typeof TARGETS {
  // A long serial shows the second generation. A browser may hide the serial, but only the second generation has Bluetooth LE.
  const isSecond = configText('MODEM_SN').length >= 12 || hearing.road === 'Bluetooth LE'
  // The agriculture server's editions work with no device of the first generation.
  if (!isSecond && !build.server40) return 'V1'
  return String(firmware.ioSixFwVersion).includes('B') ? 'V5' : 'V2'
}

/** The version that the carrier wants on this device; empty if it wants none. */
export const targetFirmware = (): string => firmware[TARGETS[deviceFamily()]]
