import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { signal } from '../core/signal.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue } from '../core/time/timeSince.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { obdData } from '../records/engine/obdData.ts'
import { ble } from './ble/connection.ts'
import { isFirmwareDue } from './devices/firmwareDue.ts'
import { IOSIX_BLE, isDownloading } from './linkState.ts'

const { every, cancel, isRunning } = ownTimers()

/** The link must be closed and opened again. */
export const streamLost = signal()

/** The device is to be given another program. */
export const firmwareDue = signal()

export const isSilent = () => isDue(obdData.lastStreamResponse, 30 * SECOND)

export function startIOSixHeartBeat(): void {
  if (!isRunning('heartbeat')) renewHeartBeat()
}

/** A new connection has a whole beat's time for its first word. */
export const renewHeartBeat = () => every('heartbeat', 30 * SECOND, beat)
export const stopIOSixHeartBeat = () => cancel('heartbeat')

function beat(): void {
  const isDumb = !ble.connection?.hasSpoken && isDue(engineLink.lastSerialMsg, 10 * SECOND)
  const hasNeverSpoken = getCurrentEngineConnection() === IOSIX_BLE && isDumb
  if (!isDownloading() && (isSilent() || hasNeverSpoken)) streamLost.emit()
  if (isFirmwareDue()) firmwareDue.emit()
}
