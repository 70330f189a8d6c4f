import { bytesOf, type Hardware, type Protocol, piecesOf } from '../serial/protocol.ts'
import { usbCable } from '../usbCable.ts'
import { iosixTalk } from './iosixTalk.ts'

/** A port hands on what has just come in. */
const PIECE = 47
const SECONDS_BETWEEN_IDS = 5

/** The second generation on a cable. It tells who it is now and then, and hears nothing there. */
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
