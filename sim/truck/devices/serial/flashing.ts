import { versionOf } from '../iosix/program.ts'
import { type Hardware, textOf } from './protocol.ts'

const RECORD_BYTES = 20
const BLOCK = 0xfe
const BLOCK_BYTES = 16

function joined(blocks: Uint8Array[]): Uint8Array {
  const image = new Uint8Array(blocks.length * BLOCK_BYTES)
  for (const [number, block] of blocks.entries()) image.set(block, number * BLOCK_BYTES)
  return image
}

/** A second-generation device gets new firmware in numbered blocks, over Bluetooth LE. It takes only a whole image. */
export function flashing({ setUp, took, restart }: Hardware, say: (text: string) => void) {
  let blocks: Uint8Array[] | undefined
  let nextPacket = 0
  let isSpoilt = false

  function begin(): void {
    blocks = setUp.refusesProgram ? undefined : []
    nextPacket = 1
    isSpoilt = false
    const answer = blocks ? 'Flash: Ready' : 'Flash Not Ready'
    took('STARTFLASH', () => say(`${answer}\r\n`))
  }

  function end(): void {
    const version = isSpoilt ? undefined : versionOf(joined(blocks!), 'flash')
    blocks = undefined
    took('ENDFLASH', () => {
      say(version ? 'Flash: Success\r\n' : 'Flash: Error\r\n')
      if (!version) return
      setUp.firmware = version
      setTimeout(restart, 1000)
    })
  }

  function take(packet: Uint8Array): void {
    const number = blocks!.length
    const isNext = packet[0] === nextPacket % 256 && packet[2] * 256 + packet[3] === number % 65_536
    if (packet.length !== RECORD_BYTES || packet[1] !== BLOCK || !isNext) isSpoilt = true
    else blocks!.push(packet.subarray(4))
    nextPacket++
  }

  return {
    /** True during an update. The device tells nothing of the engine then. */
    isBusy: () => blocks !== undefined,
    /** False for a packet that has nothing to do with an update. */
    hears(packet: Uint8Array): boolean {
      const text = textOf(packet.subarray(1))
      if (blocks && text === 'ENDFLASH\r\n' && packet[0] === nextPacket % 256) end()
      else if (blocks) take(packet)
      else if (packet[0] === 0 && text === 'STARTFLASH\r\n') begin()
      else return false
      return true
    },
  }
}
