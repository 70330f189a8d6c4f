// Reads the device's debug text, and sends the signs of life without which the device would fall silent.
import { isUsingV2 } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { deviceTalk, isAnsweringDebug } from '../../records/engine/deviceTalk.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { type DeviceLine, linkNews } from '../deviceLine.ts'

const CHATTER = /Sending COMM|Attempting OBD|Trying CAN|ERROR FREEING|End of search cycle/
const IPV4 = /^(25[0-5]|2[0-4]\d|1?\d?\d)(\.(25[0-5]|2[0-4]\d|1?\d?\d)){3}$/
const MOST_KEPT = 100_000

const sent = record(() => ({ lastWatchDog: 0 }))

export const isDeviceBusy = () => firmware.updateBegunAt !== 0 || isAnsweringDebug()

export function hearDebug(text: string): void {
  if (CHATTER.test(text)) return
  deviceTalk.iOSixDebugResponse = (deviceTalk.iOSixDebugResponse + text).slice(-MOST_KEPT)
}

export function noteWifiDirectAddress(text: string, { road }: DeviceLine): void {
  if (road !== 'access point' && road !== 'Wi-Fi Direct') return
  const address = /Station HAS IP (.*)/.exec(text)?.[1].trim() ?? ''
  // The phone will connect to this address, so nothing else is taken for one.
  if (IPV4.test(address)) deviceTalk.wifiDirectIP = address
  if (/DEBUG:.*Station NO AP FOUND/.test(text)) linkNews.emit('no group')
}

export function getDebugData(line: DeviceLine): void {
  if (isDeviceBusy() || line.road !== 'Bluetooth LE') return
  // The command goes out first: once `debugDataRequestInProgress` is set, nothing is sent to the device.
  void line.write('DEBUG')
  deviceTalk.debugDataRequest = 0
  deviceTalk.debugDataRequestInProgress = Date.now()
}

export function watchDog(line: DeviceLine): void {
  const period = configNumber('ENABLE_WATCH_DOG') * SECOND
  if (period <= 0 || !isDue(sent.lastWatchDog, period) || !isUsingV2()) return
  sent.lastWatchDog = Date.now()
  if (!isDeviceBusy() && line.road === 'Bluetooth LE') void line.write('W')
}
