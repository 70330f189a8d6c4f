import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { startIoSixConnection } from '../../link_wifi_ble/engineLink.ts'
import { IOSIX_WIFI, wiFiOnly } from '../../link_wifi_ble/linkState.ts'
import type { Stop } from '../../platform/stop.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'

const { after, cancel } = ownTimers()

const LINK = 'engine link'

/**
 * A device with a Wi-Fi network of its own takes turns with the internet. While the driver looks at his truck it gets
 * more of the phone's time, and is sought soon.
 */
export function giveDeviceTime(): Stop {
  const { IoSixRuntime, InternetRuntime } = mobileSettings
  Object.assign(mobileSettings, { IoSixRuntime: 5 * MINUTE, InternetRuntime: 30 * SECOND })
  if (getCurrentEngineConnection() === IOSIX_WIFI && wiFiOnly())
    after(LINK, 15 * SECOND, startIoSixConnection)
  return () => {
    cancel(LINK)
    Object.assign(mobileSettings, { IoSixRuntime, InternetRuntime })
  }
}
