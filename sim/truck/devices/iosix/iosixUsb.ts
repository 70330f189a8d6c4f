import { bytesOf, type Hardware, type Protocol, piecesOf } from '../serial/protocol.ts'
import { usbCable } from '../usbCable.ts'
import { iosixTalk } from './iosixTalk.ts'

/** The port hands text on in pieces of this length, cut anywhere. */
const PIECE = 47
const SECONDS_BETWEEN_IDS = 5

/** A second-generation device on a USB cable. Now and then it tells its id; it hears nothing. */
export const iosixUsb = (hardware: Hardware): Protocol => ({
  firmware: '312',
  antenna: usbCable,
  happened: hardware.history.add,
  converse() {
    let seconds = 0
    function say(text: string): void {
      for (const piece of piecesOf(text, PIECE)) hardware.notify(bytesOf(piece))
    }
    const { eachSecond } = iosixTalk(hardware, say)
    return {
      say,
      eachSecond() {
        if (seconds++ % SECONDS_BETWEEN_IDS === 0) say(`INFO: DEVICE ID: ${hardware.serial}\r\n`)
        eachSecond()
      },
      written: () => undefined,
    }
  },
})
