import { configText } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { addToLog, engineLink } from '../../records/engine/engineLink.ts'
import { isRolling, resetByWebServer } from '../accessPoint/webReset.ts'
import { mayTalkOn, whoseDevice } from '../devices/fobCheck.ts'
import { nameOf, serialOf } from '../devices/names.ts'
import { isUpdateStarting } from '../linkState.ts'
import { wifiControl as wifi } from './wifiControl.ts'

const { after } = ownTimers()
const reset = record(() => ({ triedAt: 0 }))
const STEP = 1500

/** Restarts the chosen device through its web server. For that the phone joins the device's Wi-Fi. */
export async function initialReset(): Promise<void> {
  const serial = serialOf(configText('MODEM_NAME'))
  if (isRolling() || isUpdateStarting() || !serial || whoseDevice({ serial }) === 'other') return
  if (!isDue(reset.triedAt, MINUTE)) return
  reset.triedAt = Date.now()

  const name = nameOf(serial)
  await wifi.setWifiEnabled(true)
  await wifi.removeNetwork(name)
  await wait(STEP)
  const added = await wifi.addNetwork(name)
  await wait(STEP)
  // A network that can't be joined counts as done, or each answer of the carrier would begin the next attempt.
  if (added.ok && !(await wifi.connectNetwork(name)).ok) engineLink.initialResetComplete = 1
  // Also after a failed step: the driver may join the network by hand.
  for (let polls = 0; polls < 20; polls++) {
    await wait(STEP)
    if (mayTalkOn(await wifi.joinedName())) return resetJoined(name)
  }
}

async function resetJoined(name: string): Promise<void> {
  const isReset = await resetByWebServer()
  after('forget', 5 * SECOND, () => wifi.removeNetwork(name))
  // In a rolling truck nothing was sent: the reset is still to be done.
  if (!isReset) return
  addToLog('SOCKET: Reset Plugin Complete')
  engineLink.initialResetComplete = 1
}
