import { flushDeviceLog } from '../core/deviceLog.ts'
import type { Phone } from '../platform/phone.ts'

/** A phone on which what was logged is in its file before the app ends, whoever ends it. */
export function endingInOrder(facilities: Phone): Phone {
  const { exit, reload, ...lifeCycle } = facilities.lifeCycle
  const inOrder = (end: () => void) => () => void flushDeviceLog().then(end)
  return { ...facilities, lifeCycle: { ...lifeCycle, exit: inOrder(exit), reload: inOrder(reload) } }
}
