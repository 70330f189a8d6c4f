// The dialogue with the framed device's bootloader: one question at a time, and its answer.
import { toHexVals } from '../../core/bytes/bytes.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { pending } from '../../platform/pending.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { headOfQueue, queuePacket, removeHead } from '../connection/commandQueue.ts'
import { framedPacket } from '../connection/packet.ts'

const { after, cancel } = ownTimers()

type Command = {
  code: number
  /** The status that says yes. */
  success: number
  log: string
  yes?: string
  no?: string
  /** How long the device has for its answer, in ms. Without it, the question stands until the silent link is closed. */
  patience?: number
}

const VERIFY: Command = {
  code: 0x12,
  success: 0x52,
  log: 'Verify App Response:',
  yes: 'App Verified',
  no: 'App NOT Verified',
}

const COMMANDS = {
  enter: { code: 0x61, success: 0xa1, log: 'Entered Bootloader: ', patience: 4500 },
  'boot version': { code: 0x00, success: 0x40, log: 'Boot Ver: ' },
  verify: VERIFY,
  /** The same question at the beginning of a connection, which must go on even if the device doesn't answer. */
  program: { ...VERIFY, patience: 3 * SECOND },
  signature: { code: 0x01, success: 0x41, log: 'Get App Signature: ' },
  erase: { code: 0x11, success: 0x51, log: 'Erase App Response:', yes: 'App Erased', no: 'App NOT Erased' },
  write: { code: 0x10, success: 0x50, log: 'Write: ', patience: 3 * SECOND },
  reset: { code: 0x02, success: 0x42, log: 'Reset Device: ' },
} satisfies Record<string, Command>

const JUMP = 0x13

export type Answer = 'yes' | 'no' | 'silent'

function bootloaderPacket(code: number, parameters: ArrayLike<number> = []): Uint8Array {
  const length = parameters.length + 6
  const packet = new Uint8Array(length)
  packet.set([0x7d, code, length >> 8, length])
  packet.set(Array.from(parameters), 4)
  const sum = sumOf(packet)
  packet.set([sum >> 8, sum], length - 2)
  return packet
}

/** The sum of all bytes but the last two, in which the packet tells it. */
export const sumOf = (packet: Uint8Array) =>
  packet.subarray(0, -2).reduce((sum, byte) => sum + byte, 0) & 0xffff

export type Dialogue = ReturnType<typeof dialogue>

/** When the link ends, the dialogue does, too: a question that is open then, or is asked later, is never answered. */
export function dialogue() {
  let isOpen = true
  let asked: { command: Command; packet: Uint8Array; settle(answer: Answer): void } | undefined

  function answer(given: Answer): void {
    cancel('patience')
    const { settle } = asked ?? {}
    asked = undefined
    settle?.(given)
  }

  return {
    ask(name: keyof typeof COMMANDS, parameters?: Uint8Array): Promise<Answer> {
      const command: Command = COMMANDS[name]
      const packet = name === 'enter' ? framedPacket('a', []) : bootloaderPacket(command.code, parameters)
      const { promise, settle } = pending<Answer>()
      if (!isOpen) return promise
      asked = { command, packet, settle }
      const { patience } = command
      queuePacket(packet, 3 * SECOND, () => patience && after('patience', patience, () => answer('silent')))
      return promise
    },
    /** Has the device leave its bootloader. It doesn't answer this. False when the link has ended. */
    jump(): boolean {
      if (isOpen) queuePacket(bootloaderPacket(JUMP), 3 * SECOND)
      return isOpen
    },
    /** Takes a reply, which must be whole. */
    hear(reply: Uint8Array): void {
      if (!asked || asked.command.code !== reply[1]) return
      const { success, log, yes = 'Success', no = 'Fail' } = asked.command
      if (headOfQueue()?.cmd === asked.packet) removeHead()
      const isYes = reply[4] === success
      const details = asked.command.code === 0 && isYes ? ` - ${toHexVals(reply.subarray(4, -2))}` : ''
      addToLog(`${log}${isYes ? yes : no}${details}`)
      answer(isYes ? 'yes' : 'no')
    },
    end(): void {
      isOpen = false
      asked = undefined
      cancel('patience')
    },
  }
}
