import { releaseIoSixWifi, setIoSixWifi } from '../../core/bridges/engineWifi.ts'
import { connection } from '../../core/screen/connection.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { isDualCommunicationDevice } from '../../server/hosts/dualCommunication.ts'
import { isDownloading, isIos } from '../linkState.ts'

/** Where every device is on its own access point. */
export const DEVICE_HOST = '192.168.4.1'

/** The phone keeps its cellular link beside the device's network, and must be told what goes where. */
export const isRouted = async () =>
  connection.hasCellConnection && (await isDualCommunicationDevice()) && !(await isIos())

/** Sends what goes to this address over the device's Wi-Fi, on a phone that has another way beside it. */
export const registerForConnection = (address = DEVICE_HOST) => route(() => setIoSixWifi(address))

/** A device that gets a new program over it keeps it until the end. */
export const unregisterForConnection = async () => isDownloading() || (await route(releaseIoSixWifi))

async function route(change: typeof releaseIoSixWifi): Promise<void> {
  if (!(await isRouted())) return
  const changed = await change()
  if (!changed.ok) addToLog(`setIoSixWifi: e:${changed.why}`)
}
