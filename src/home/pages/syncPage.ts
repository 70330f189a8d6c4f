import { configNumber } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { connection } from '../../core/screen/connection.ts'
import { SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { text } from '../../i18n/text.ts'
import { dutyClock } from '../panels/dutyClock.ts'
import { waiting } from '../panels/waiting.ts'

/** When the driver last asked for it. */
export const sync = record(() => ({ begunAt: 0 }))

/** The way to the internet must be free first, and a server that says nothing is not waited for. */
const LONGEST = 30 * SECOND

export const isSyncing = () =>
  configNumber('LAST_SERVER_UPLOAD') < sync.begunAt && timeSince(sync.begunAt, dutyClock.now) < LONGEST

export function syncState(): string {
  if (isSyncing()) return text('menu.syncing')
  if (connection.lastConnectTime === -1) return text('pages.syncOffline')
  return waiting.count > 0 ? text('pages.syncWaits', waiting.count) : text('home.sent')
}
