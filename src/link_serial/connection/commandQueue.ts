// All that goes to a device over Bluetooth serial waits here: one command at a time, until its reply takes it out.
import { configText } from '../../config/settings.ts'
import { stringToBytes } from '../../core/bytes/bytes.ts'
import { SECOND } from '../../core/text/units.ts'
import { type QueuedCommand, serialLink } from '../../records/engine/serialLink.ts'
import { framedPacket } from './packet.ts'

/** A text for an adapter. One that waits already isn't queued again. */
export function queueCommand(cmd: string, timeout?: number): void {
  if (!serialLink.cmdQ.some((waiting) => waiting.cmd === cmd)) serialLink.cmdQ.push({ cmd, timeout })
}

/** Runs `func` when all that waits before it is done. If it waits already, it isn't queued again. */
export function runInTurn(func: () => void): void {
  if (!serialLink.cmdQ.some((waiting) => waiting.func === func)) serialLink.cmdQ.push({ func })
}

/** A command for the application of the framed device. */
export function queueFramedCommand(letter: string, parameters: ArrayLike<number>, timeout: number): void {
  const cmd = framedPacket(letter, parameters)
  // Each data packet is answered with the same command: these would pile up faster than they leave.
  const waits = serialLink.cmdQ.some((other) => other.timeSent === undefined && isSame(other.cmd, cmd))
  if (!waits) queuePacket(cmd, timeout)
}

/** Queues a packet as it stands, even if the same one waits already. */
export function queuePacket(cmd: Uint8Array, timeout?: number, func?: () => void): void {
  serialLink.cmdQ.push({ cmd, timeout, func })
}

/** Has the framed device begin, or go on, to report. */
export function sendRunCommand(): void {
  queueFramedCommand('R', stringToBytes(configText('RUN_COMMAND_PASSWORD')), 3 * SECOND)
}

/** The oldest command, whether it has been written or still waits for that. */
export const headOfQueue = (): QueuedCommand | undefined => serialLink.cmdQ[0]

/** Its reply has come: the next one may go. */
export function removeHead(): void {
  serialLink.cmdQ.shift()
}

export function emptyQueue(): void {
  serialLink.cmdQ.length = 0
}

const isSame = (one: QueuedCommand['cmd'], other: Uint8Array) =>
  one instanceof Uint8Array && one.length === other.length && one.every((byte, at) => byte === other[at])
