// Which program the connected device is to run: each family has its own.
import { configText } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { firmware } from '../../records/engine/firmware.ts'

const TARGETS = { V1: 'UPDATE_FW', V2: 'UPDATE_FW2', V5: 'UPDATE_FW5' } as const

export function deviceFamily(): keyof typeof TARGETS {
  // A browser may keep the serial to itself, but the first generation has no Bluetooth LE.
  const isSecond = configText('MODEM_SN').length >= 12 || hearing.road === 'Bluetooth LE'
  if (!isSecond && !build.server40) return 'V1'
  return String(firmware.ioSixFwVersion).includes('B') ? 'V5' : 'V2'
}

/** Empty while the carrier wants none. */
export const targetFirmware = (): string => firmware[TARGETS[deviceFamily()]]
