import { configNumber } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { isOffline } from '../../core/screen/connection.ts'
import { SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { text } from '../../i18n/text.ts'
import { dutyClock } from '../panels/dutyClock.ts'
import { waiting } from '../panels/waiting.ts'

/** `begunAt`: when the driver last asked to synchronise. */
export const sync = record(() => ({ begunAt: 0 }))

/** Includes the time to leave the engine device's Wi-Fi. After that, a server that doesn't answer is given up. */
const LONGEST = 30 * SECOND

export const isSyncing = () =>
  configNumber('LAST_SERVER_UPLOAD') < sync.begunAt && timeSince(sync.begunAt, dutyClock.now) < LONGEST

export function syncState(): string {
  if (isSyncing()) return text('Synchronizing . . .')
  if (isOffline()) return text('Offline. What waits is sent when the phone has a network again.')
  return waiting.count > 0
    ? text('{0} still to be sent. The app goes on by itself.', waiting.count)
    : text('All sent')
}
