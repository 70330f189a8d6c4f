import { flushDeviceLog } from '../../core/deviceLog.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import type { Phone } from '../../platform/phone.ts'

/**
 * A phone whose `exit` and `reload` first store what is held in memory, and write the device's log. So each end of the
 * app is in order, whoever calls for it.
 */
export function endingInOrder(facilities: Phone): Phone {
  const { exit, reload, ...lifeCycle } = facilities.lifeCycle
  const inOrder = (end: () => void) => () => void storeAllHeld().then(flushDeviceLog).then(end)
  return { ...facilities, lifeCycle: { ...lifeCycle, exit: inOrder(exit), reload: inOrder(reload) } }
}
