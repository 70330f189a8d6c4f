import { configText } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { addToLog, engineLink } from '../../records/engine/engineLink.ts'
import { isRolling, resetByWebServer } from '../accessPoint/webReset.ts'
import { checkFob, whoseDevice } from '../devices/fobCheck.ts'
import { isIoSixName, nameOf, serialOf } from '../devices/names.ts'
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
  if (!(await wifi.setWifiEnabled(true)).ok) return resetWhenJoined(name)
  void wifi.removeNetwork(name)
  after('step', STEP, () => addAndJoin(name))
}

async function addAndJoin(name: string): Promise<void> {
  if (!(await wifi.addNetwork(name)).ok) return resetWhenJoined(name)
  after('step', STEP, async () => {
    // It counts as done, or each answer of the carrier would begin the next attempt.
    if (!(await wifi.connectNetwork(name)).ok) engineLink.initialResetComplete = 1
    resetWhenJoined(name)
  })
}

/** Also after a failed step: the driver may join the network by hand. */
function resetWhenJoined(name: string, polls = 20): void {
  after('step', STEP, async () => {
    const joined = await wifi.joinedName()
    if (!isIoSixName(joined) || !checkFob(joined)) return polls > 1 && resetWhenJoined(name, polls - 1)
    const isReset = await resetByWebServer()
    after('forget', 5 * SECOND, () => wifi.removeNetwork(name))
    // In a rolling truck nothing was sent: the reset is still to be done.
    if (!isReset) return
    addToLog('SOCKET: Reset Plugin Complete')
    engineLink.initialResetComplete = 1
  })
}
