// Two timers as long as the link is open: one sends what is queued, the other notices that nothing comes back.

import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { dropOldSpeed } from '../engineSpeed.ts'
import { headOfQueue, removeHead, sendRunCommand } from './commandQueue.ts'
import { noteProcessedResponse, reconnectWished, type SerialFamily, serial } from './serialState.ts'
import { writeBytes, writePacket } from './write.ts'

const { after, every, cancel, isRunning } = ownTimers()

export function startPump(family: SerialFamily): void {
  if (!isRunning('queue')) pumpQueue()
  if (!isRunning('heartbeat')) every('heartbeat', 3 * SECOND, () => beat(family))
}

export function stopPump(): void {
  cancel('queue')
  cancel('heartbeat')
}

/** Looks at the queue ten times a second. `every` can't do that: its periods are a second or more. */
function pumpQueue(): void {
  after('queue', SECOND / 10, () => {
    pumpQueue()
    sendNext()
  })
}

function sendNext(): void {
  const head = headOfQueue()
  if (!head) return
  if (head.cmd === undefined) {
    removeHead()
    head.func?.()
  } else if (head.timeSent === undefined) {
    head.timeSent = Date.now()
    head.func?.()
    void (typeof head.cmd === 'string' ? writeBytes(head.cmd) : writePacket(head.cmd))
  } else if (isDue(head.timeSent, head.timeout ?? 10 * SECOND)) removeHead()
}

function beat(family: SerialFamily): void {
  dropOldSpeed()
  const { lastProcessedResponse } = serial
  if (family.takesRunCommand?.() && isDue(lastProcessedResponse, 30 * SECOND)) sendRunCommand()
  if (!isDue(lastProcessedResponse, Math.max(60 * SECOND, 2 * engineTuning.modemReadFrequency))) return
  noteProcessedResponse()
  reconnectWished.emit()
}
