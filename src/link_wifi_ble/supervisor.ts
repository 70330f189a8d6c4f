import { signal } from '../core/signal.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue } from '../core/time/timeSince.ts'
import { engineHeard, hearing } from '../records/engine/engineHeard.ts'
import { isFirmwareDue } from './devices/firmwareDue.ts'
import { isDownloading } from './linkState.ts'

const { every, cancel, isRunning } = ownTimers()

/** The link must be closed and opened again. */
export const streamLost = signal()

/** The device is to be given another program. */
export const firmwareDue = signal()

export function startIOSixHeartBeat(): void {
  if (!isRunning('heartbeat')) renewHeartBeat()
}

/** A new connection has a whole beat's time for its first word. */
export const renewHeartBeat = () => every('heartbeat', 30 * SECOND, beat)
export const stopIOSixHeartBeat = () => cancel('heartbeat')

function beat(): void {
  // A link that was just lost is being opened again.
  const isSilent = engineHeard() === 'open' || isDue(hearing.spokeAt, 30 * SECOND)
  if (!isDownloading() && isSilent) streamLost.emit()
  if (isFirmwareDue()) firmwareDue.emit()
}
