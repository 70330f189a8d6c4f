// The link to an old device over the device's own Wi-Fi.
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { addToLog, IOSIX } from '../../records/engine/engineLink.ts'
import { mayTalkOn } from '../devices/fobCheck.ts'
import { serialOf } from '../devices/names.ts'
import { noteLinked, storeModem } from '../devices/nearDevices.ts'
import { isIos } from '../linkState.ts'
import { wifiControl as wifi } from '../wifi/wifiControl.ts'
import { DEVICE_HOST, endRouteToDevice, isRouted, routeToDevice } from './routing.ts'
import { textLink } from './textLink.ts'
import { PORT } from './textSocket.ts'

const { after } = ownTimers()
const link = textLink('access point')
const attempt = record(() => ({ begunAt: 0 }))

const TIMES = {
  iPhone: { route: 18 * SECOND, DEBUG: 33 * SECOND, INFO: 38 * SECOND },
  other: { route: 8 * SECOND, DEBUG: 16 * SECOND, INFO: 28 * SECOND },
}

/** Opens the link if the phone is on the network of a device that it may talk to. */
export async function openAccessPointLink(): Promise<void> {
  // Some phones never answer an attempt: after a minute the next one may begin.
  if (!isDue(attempt.begunAt, MINUTE)) return
  attempt.begunAt = Date.now()
  try {
    const name = await wifi.joinedName()
    if (mayTalkOn(name)) await open(serialOf(name))
  } finally {
    attempt.begunAt = 0
  }
}

async function open(serial: string): Promise<void> {
  if (await isRouted()) await routeToDevice()
  else await wait(2500)
  addToLog(`openIOSixSocketService: Trying to connect port ${PORT} on = ${serial}`)
  const times = TIMES[(await isIos()) ? 'iPhone' : 'other']
  if (!(await link.open(DEVICE_HOST, serial, times))) return void endRouteToDevice()
  noteLinked(serial, { make: IOSIX })
  storeModem({ serial })
  // The open socket stays on the device's Wi-Fi when the routing ends.
  after('release the routing', times.route, endRouteToDevice)
}

export const closeAccessPointLink = link.close
