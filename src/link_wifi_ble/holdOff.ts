import { getCurrentEngineConnection } from '../config/facts/engineDevice.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import { stopIoSixConnection } from './engineLink.ts'
import { IOSIX_WIFI, isIos } from './linkState.ts'

/** Ends a link over the device's Wi-Fi, and keeps the phone from joining it again. */
export async function holdOffDeviceWifi(): Promise<void> {
  if (getCurrentEngineConnection() !== IOSIX_WIFI || (await isIos())) return
  engineLink.disableIoSixConnection = true
  await stopIoSixConnection()
}

export function allowDeviceWifi(): void {
  engineLink.disableIoSixConnection = false
}
