import { deviceLogWishes } from '../../../core/deviceLog.ts'
import { SECOND } from '../../../core/text/units.ts'
import { ownTimers } from '../../../core/time/timers.ts'
import { wholeNumber } from '../../../core/values.ts'
import type { Reply } from '../../../server/request.ts'
import { diagnosticsWished } from '../wishes.ts'
import { dump } from './dump.ts'

const { after } = ownTimers()

/** The carrier's support switches the device log on and off, and can have the phone's tables written into it. */
export async function switchDeviceLog({ ENABLEDEVICELOG, DUMPCONSOLE }: Reply): Promise<void> {
  const isOn = wholeNumber(ENABLEDEVICELOG) === 1
  const wanted = wholeNumber(DUMPCONSOLE) ?? 0
  if (wholeNumber(ENABLEDEVICELOG) === 0) deviceLogWishes.isDumpWanted = false
  after('upload of finished device logs', 10 * SECOND, () => diagnosticsWished.emit())
  // If the log is off, the dump waits: the next job list may switch the log on.
  if (wanted !== 0) deviceLogWishes.isDumpWanted = true

  deviceLogWishes.isLogOn = isOn
  if (!isOn || !deviceLogWishes.isDumpWanted) return
  deviceLogWishes.isDumpWanted = false
  await dump({ isLarge: wanted === 2 })
}
