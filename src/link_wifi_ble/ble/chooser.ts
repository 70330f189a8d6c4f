import { isSerialDevice } from '../../config/facts/engineDevice.ts'
import { build } from '../../core/build.ts'
import { phone } from '../../platform/phone.ts'
import { checkFob } from '../devices/fobCheck.ts'
import { deviceOf, IOSIX_NAME, PT30_NAME } from '../devices/names.ts'
import { linkState } from '../linkState.ts'
import { serialRoad } from '../serialRoad.ts'
import { ble, SERVICES } from './connection.ts'
import { linkOverBle } from './iosixLink.ts'
import { refusePick } from './otherTruck.ts'

/** For a browser: it shows the devices near it only in a chooser of its own, and opens that only right after a tap. */
export async function chooseDevice(): Promise<void> {
  if (isSerialDevice()) return serialRoad()?.connectAdapter({ byTap: true })
  const names = build.pacificTrackEnabled ? [IOSIX_NAME, PT30_NAME] : [IOSIX_NAME]
  const picked = await phone.bluetoothLe?.choose?.({ names, services: SERVICES })
  if (!picked) return
  const device = deviceOf(picked)
  if (device.serial && !checkFob(device.serial)) return refusePick()

  ble.connection?.close()
  Object.assign(linkState, { chosenByDriver: device, bleTriedAt: 0 })
  return linkOverBle()
}
