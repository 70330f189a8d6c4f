import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { roadNow } from '../../link_wifi_ble/road.ts'
import { giveWifiToDevice } from '../../link_wifi_ble/wifiTurns.ts'
import type { Stop } from '../../platform/stop.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'

const { after, cancel } = ownTimers()

const LINK = 'engine link'

/**
 * An old engine device has a Wi-Fi of its own, and takes turns with the internet. While the driver has the manifest open,
 * the device gets longer turns, and the first one soon. Call the returned function to end that.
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
