// Shows app and carrier that the engine device is alive. This serves devices of every make.
import { noteSettings } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import { isDue } from '../core/time/timeSince.ts'
import { engineExtras } from '../location/post/postFields.ts'
import { addExtras, type PostExtras } from '../location/serviceOptions.ts'
import { refreshGPSConfig } from '../location/tracker.ts'
import { engineLink } from '../records/engine/engineLink.ts'

const lastTimes = record(() => ({ lastIoSixMessageUpdate: 0, lastStored: 0, lastSetGPSConfig: 0 }))

export const isLiveTextDue = () => isDue(lastTimes.lastIoSixMessageUpdate, 15 * SECOND)

/** Keeps the device's last live record. The carrier gets it with the next request for jobs. */
export function keepLiveText(text: string): void {
  const now = Date.now()
  lastTimes.lastIoSixMessageUpdate = now
  engineLink.lastIoSixMsg = `${formatDate(now, 'YYYY-MM-DD HH:mm:ss')},${text}`
  if (!isDue(lastTimes.lastStored, MINUTE)) return
  lastTimes.lastStored = now
  noteSettings({ LAST_PLUGIN_COMMUNICATION: now })
}

/** Renews what goes to the carrier with each position. `named`: fields that only some devices tell. */
export function refreshPostExtras(named: PostExtras = {}): void {
  addExtras(named)
  if (!isDue(lastTimes.lastSetGPSConfig, 5 * SECOND)) return
  lastTimes.lastSetGPSConfig = Date.now()
  void refreshGPSConfig({ p: engineExtras() })
}
