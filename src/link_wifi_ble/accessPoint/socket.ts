// The text link to an old device, over the device's own Wi-Fi.
import { markRaw } from 'vue'
import { getCurrentEngineConnection, IOSIX_WIFI } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { beginDeviceRecords } from '../../engine/deviceText.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { engineHeard, linkEnded, linkOpened } from '../../records/engine/engineHeard.ts'
import { addToLog, engineLink, IOSIX } from '../../records/engine/engineLink.ts'
import { routeData } from '../../records/route/routeData.ts'
import { forgetEngineValues } from '../ble/afterLoss.ts'
import { checkFob } from '../devices/fobCheck.ts'
import { isIoSixName, serialOf } from '../devices/names.ts'
import { noteLinked, storeModem } from '../devices/nearDevices.ts'
import { isIos, isUpdateStarting, linkState, wiFiOnly } from '../linkState.ts'
import { wifiControl as wifi } from '../wifi/wifiControl.ts'
import { DEVICE_HOST, endRouteToDevice, isRouted, routeToDevice } from './routing.ts'
import { openTextSocket, PORT, type TextSocket } from './textSocket.ts'

const { after, cancel } = ownTimers()

const link = record<{ openingSince: number; socket?: TextSocket }>(() => ({ openingSince: 0 }))

/** Opens the link if the phone is on the network of a device that it may talk to. */
export async function openAccessPointLink(): Promise<void> {
  // Some phones never answer an attempt: after a minute the next one may begin.
  if (link.socket || !isDue(link.openingSince, MINUTE)) return
  link.openingSince = Date.now()
  try {
    const name = await wifi.joinedName()
    if (!(await mayOpen()) || !isIoSixName(name) || !checkFob(name)) return
    if (await isRouted()) await routeToDevice()
    else await wait(2500)
    if (await mayOpen()) await open(serialOf(name))
  } finally {
    link.openingSince = 0
  }
}

/** Whether the link may be opened. Ask again after each wait: it may have been stopped meanwhile, or another road taken. */
const mayOpen = async () =>
  (linkState.mayJoinDevice || (await isIos())) &&
  getCurrentEngineConnection() === IOSIX_WIFI &&
  // With Wi-Fi Direct, a known device is invited into the phone's group instead (`direct/group.ts`).
  (wiFiOnly() || !configText('MODEM_NAME')) &&
  !engineLink.isDeviceWifiBarred &&
  !routeData.coDriverNotDriving &&
  engineHeard() === 'none' &&
  !isUpdateStarting()

async function open(serial: string): Promise<void> {
  addToLog(`openIOSixSocketService: Trying to connect port ${PORT} on = ${serial}`)
  const socket = await openTextSocket('access point', DEVICE_HOST, serial, lose)
  if (!socket) return void endRouteToDevice()
  if (!(await mayOpen())) return socket.close()
  link.socket = markRaw(socket)
  beginDeviceRecords()
  linkOpened('access point')
  engineLink.pluginDeviceType = IOSIX
  noteLinked(serial, { make: IOSIX })
  storeModem({ serial })
  await askForDetails(socket)
}

/** Asks the device about itself, but not in the first seconds: some phones need its Wi-Fi to themselves for a while. */
async function askForDetails({ line }: TextSocket): Promise<void> {
  const settles = (await isIos()) ? 18 * SECOND : 8 * SECOND
  // The open socket stays on the device's Wi-Fi when the routing ends.
  after('release the routing', settles, endRouteToDevice)
  after('DEBUG', settles + ((await isIos()) ? 15 : 8) * SECOND, () => {
    deviceTalk.iOSixDebugResponse = ''
    void line.write('DEBUG')
  })
  after('INFO', settles + 20 * SECOND, () => line.write('INFO'))
}

function lose(): void {
  forget()
  forgetEngineValues()
}

function forget(): void {
  cancel('DEBUG')
  cancel('INFO')
  link.socket = undefined
  linkEnded('access point')
}

export async function closeAccessPointLink(): Promise<void> {
  const { socket } = link
  forget()
  await socket?.close()
}
