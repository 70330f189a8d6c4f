/*
 * Carries the common IOSiX talk and the flashing of new firmware over one Bluetooth LE link. Text
 * is cut to fit the packets on its way out. What comes in goes to the flashing first, and is read
 * as a command only when the flashing declines it.
 */
import { bluetoothAntenna } from '../bluetoothAntenna.ts'
import { flashing } from '../serial/flashing.ts'
import {
  bytesOf,
  type Conversation,
  type Hardware,
  type Protocol,
  piecesOf,
  textOf,
} from '../serial/protocol.ts'
import { iosixTalk } from './iosixTalk.ts'

const DATA = { service: '0001', characteristic: '0001' }
/** A packet has 20 bytes. The first is its number. */
const TEXT_IN_PACKET = 19

/** An IOSiX device of the second generation, over Bluetooth LE. */
export const iosix = (hardware: Hardware): Protocol => ({
  firmware: '312',
  antenna: bluetoothAntenna(hardware, { name: 'IOSiX ELD', notifiesAt: DATA, listensAt: DATA }),
  happened: hardware.history.add,
  converse: () => conversation(hardware),
})

function conversation(hardware: Hardware): Conversation {
  // Runs on across messages for the whole conversation; after 255 the packets are numbered from 0
  // again.
  let index = 0

  function say(text: string): void {
    for (const piece of piecesOf(text, TEXT_IN_PACKET))
      hardware.notify(Uint8Array.of(index++ % 256, ...bytesOf(piece)))
  }
  const { eachSecond, hears } = iosixTalk(hardware, say)
  const flash = flashing(hardware, say)

  return {
    say,
    eachSecond: () => flash.isBusy() || eachSecond(),
    written(bytes) {
      // During an update this claims each packet, even one that looks like a command.
      if (flash.hears(bytes)) return
      const text = textOf(bytes.subarray(1))
      // A command has to fit in one packet with the number 0, as nothing is kept for the next
      // call.
      if (bytes[0] === 0 && text.endsWith('\r\n')) hears(text.slice(0, -2))
    },
  }
}
