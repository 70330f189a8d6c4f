import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { isInternetsTurn } from './accessPoint/alternation.ts'
import { startIoSixConnection, stopIoSixConnection } from './engineLink.ts'
import { IOSIX_WIFI, isIos } from './linkState.ts'

/** Ends a link over the device's Wi-Fi, and keeps the phone from joining it again. */
export async function holdOffDeviceWifi(): Promise<void> {
  if (getCurrentEngineConnection() !== IOSIX_WIFI || (await isIos())) return
  engineLink.disableIoSixConnection = true
  await stopIoSixConnection()
}

export function allowDeviceWifi(): void {
  if (!engineLink.disableIoSixConnection) return
  engineLink.disableIoSixConnection = false
  if (!isInternetsTurn()) void startIoSixConnection()
}
