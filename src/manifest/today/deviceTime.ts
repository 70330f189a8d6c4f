import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { roadNow } from '../../link_wifi_ble/road.ts'
import { giveWifiToDevice } from '../../link_wifi_ble/wifiTurns.ts'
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
  if (roadNow() === 'access point') after(LINK, 15 * SECOND, giveWifiToDevice)
  return () => {
    cancel(LINK)
    Object.assign(mobileSettings, { IoSixRuntime, InternetRuntime })
  }
}
