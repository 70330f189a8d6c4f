// A timer as long as the link is open: it sends what is queued, and notices that nothing comes back.

import { toHexVals } from '../../core/bytes/bytes.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { dropOldSpeed } from '../engineSpeed.ts'
import { headOfQueue, removeHead, sendRunCommand } from './commandQueue.ts'
import { listenAnew, type SerialFamily, serial, silenceNoticed } from './serialState.ts'

const { after, cancel } = ownTimers()

export const stopPump = () => cancel('queue')

/** Looks at the queue ten times a second. `every` can't do that: its periods are a second or more. */
export function startPump(family: SerialFamily, beatAt = Date.now()): void {
  const since = Date.now()
  after('queue', SECOND / 10, () => {
    if (isDue(since, 10 * SECOND)) listenAnew()
    const isBeat = isDue(beatAt, 3 * SECOND)
    startPump(family, isBeat ? Date.now() : beatAt)
    if (isBeat) beat(family)
    else sendNext()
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
  listenAnew()
  silenceNoticed.emit()
}

const RUN_COMMAND = 0x52

/** Writes to an OBD-II adapter. */
const writeBytes = (text: string) => write(`${text}\r`, text)

/** Writes to the framed device. */
const writePacket = (packet: Uint8Array) => write(packet, toHexVals(withoutSecret(packet)))

/** The run command's parameters are its password. */
const withoutSecret = (packet: Uint8Array) => (packet[1] === RUN_COMMAND ? packet.slice(0, 3) : packet)

async function write(content: string | Uint8Array, shown: string): Promise<void> {
  // The carrier may have the adapter asked only every few minutes: it isn't silent in between.
  const patience = Math.max(20 * SECOND, 2 * engineTuning.modemReadFrequency)
  if (!serial.openFor || isDue(serial.lastCommandResponse, patience)) {
    // The command is dropped: the new connection begins with its own. An order to erase must never reach a device whose
    // answer nobody hears.
    silenceNoticed.emit()
    return
  }
  const written = await phone.bluetoothSerial?.write(content)
  addToLog(written?.ok ? `TX:${shown}` : 'Failed Write AT')
}
