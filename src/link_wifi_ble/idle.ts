import { deviceLog } from '../core/deviceLog.ts'
import { MINUTE } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { phone } from '../platform/phone.ts'
import { engineLink } from '../records/engine/engineLink.ts'

const { after } = ownTimers()

/** Sets `pluginSleeping` while nobody uses the phone. If the driver rests, positions and attempts to link are rare then. */
export function followActivity(): void {
  phone.lifeCycle.onPause(() => {
    deviceLog('Pause in Scope')
    engineLink.pluginSleeping = true
  })
  phone.lifeCycle.onResume(() => {
    deviceLog('Resume in Scope')
    void noteUse()
  })
  void noteUse()
}

export async function noteUse(): Promise<void> {
  engineLink.pluginSleeping = false
  if ((await phone.device.details()).platform !== 'Android') return
  after('pluginGotoSleep', 5 * MINUTE, () => {
    engineLink.pluginSleeping = true
  })
}
