import { flushDeviceLog } from '../../core/deviceLog.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import type { Phone } from '../../platform/phone.ts'

/** A phone on which what is held in memory is stored, and what was logged is in its file, before the app ends, whoever ends it. */
export function endingInOrder(facilities: Phone): Phone {
  const { exit, reload, ...lifeCycle } = facilities.lifeCycle
  const inOrder = (end: () => void) => () => void storeAllHeld().then(flushDeviceLog).then(end)
  return { ...facilities, lifeCycle: { ...lifeCycle, exit: inOrder(exit), reload: inOrder(reload) } }
}
