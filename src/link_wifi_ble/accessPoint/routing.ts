import { connection } from '../../core/screen/connection.ts'
import type { NetworkBinder } from '../../platform/links/wifi.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { isDualCommunicationDevice } from '../../server/hosts/dualCommunication.ts'
import { isUpdateStarting } from '../linkState.ts'

/** Each device has this address on its own Wi-Fi. */
export const DEVICE_HOST = '192.168.4.1'

/** The phone keeps its cellular link beside the device's Wi-Fi, and must be told what goes over which. */
export const isRouted = async () => connection.hasCellConnection && (await isDualCommunicationDevice())

/** From now on, what goes to that address goes over the device's Wi-Fi. */
export const routeToDevice = () => route((binder) => binder.route(DEVICE_HOST))

/** It goes over the phone's other networks again. Not while new firmware goes to the device over its Wi-Fi. */
export const endRouteToDevice = async () => isUpdateStarting() || (await route((binder) => binder.release()))

async function route(change: (binder: NetworkBinder) => ReturnType<NetworkBinder['release']>): Promise<void> {
  if (!phone.networkBinder || !(await isRouted())) return
  const changed = await change(phone.networkBinder)
  if (!changed.ok) addToLog(`setIoSixWifi: e:${changed.why}`)
}
