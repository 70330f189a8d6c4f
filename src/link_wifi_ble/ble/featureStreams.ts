import { isUsingV2 } from '../../config/facts/engineDevice.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { isDeviceBusy } from '../../engine/iosix/debugTalk.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { ble } from './connection.ts'

const { after } = ownTimers()

/** The device numbers its features. This one is its own Wi-Fi; the others are streams of data. */
const ACCESS_POINT = 2
/** Ms between the commands for two features that are switched at once. */
const STAGGER = 200

/** Switches a stream of the device. One that is switched on goes off again after the time that the carrier has set. */
export function switchStream({ idx, on }: { idx: number; on: boolean }): void {
  const length = engineTuning.eLDFeatureStreamLength
  if (!isUsingV2() || !(engineTuning.eLDFeatureWait[idx] > 0)) return
  if (on) {
    if (!length || timeSince(deviceTalk.eLDFeatureStatus[idx]) < length + SECOND) return
    deviceTalk.eLDFeatureStatus[idx] = Date.now()
    after(`end of ${idx}`, length, () => switchStream({ idx, on: false }))
  }
  after(`switch ${idx} ${on}`, idx * STAGGER, () => writeSwitch(idx, on))
}

export const switchDeviceWifi = (on: boolean) => writeSwitch(ACCESS_POINT, on)

function writeSwitch(idx: number, on: boolean): void {
  if (!isDeviceBusy()) void ble.connection?.line?.write(`${on ? 'ENABLE' : 'DISABLE'},${idx}`)
}
