import { isUsingV2 } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { getCalcSpeed } from '../../location/motionSpeed.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DEVICE_HOST, endRouteToDevice, routeToDevice } from './routing.ts'

const { after } = ownTimers()

/** One speed isn't enough: `lastTruckSpeed`, by which the log goes, stays 0 while the driver rests. */
export const isRolling = () =>
  [getCalcSpeed(), obdData.lastTruckSpeed, obdData.rawSpeed].some((speed) => speed > 0)

/**
 * Restarts the device through its own web server, if the carrier allows that. Returns false, and does nothing, in a
 * moving truck, where the device's records would have a gap.
 */
export async function resetByWebServer(): Promise<boolean> {
  if (isRolling()) return false
  if (configNumber('CALL_RESET_PHP') !== 1 || !isUsingV2()) return true
  await routeToDevice()
  await wait(4 * SECOND)
  const reply = await phone.http.get(`http://${DEVICE_HOST}/reset.php`, 30 * SECOND)
  if (reply.ok) {
    deviceLog('SOCKET: Reset Complete')
    after('release the routing', 4 * SECOND, endRouteToDevice)
  } else {
    addToLog(`SOCKET: http err resetIoSixPlugin ${reply.status}`)
    await endRouteToDevice()
  }
  return true
}
