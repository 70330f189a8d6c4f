import {
  bytesOf,
  type Conversation,
  type Hardware,
  type Protocol,
  piecesOf,
  wholeCommands,
} from '../serial/protocol.ts'
import { accessPoint } from './accessPoint.ts'
import { iosixTalk } from './iosixTalk.ts'
import { versionOf } from './program.ts'
import { partsOf, type WebRequest, webServer } from './webServer.ts'

/** The network hands text on in pieces of this length, cut anywhere. */
const PIECE = 61

/** An IOSiX device of the first generation, over its own Wi-Fi. */
export const iosixWifi = (hardware: Hardware): Protocol => ({
  firmware: '118',
  antenna: accessPoint(`IOSiX ELD: ${hardware.serial}`, webServer(pagesOf(hardware))),
  happened: hardware.history.add,
  converse: () => conversation(hardware),
})

const FORM_KEY = '908172'

function pagesOf({ setUp, took, restart }: Hardware) {
  // The device runs from one half of its memory. A new program goes into the other half.
  let free = 1
  return {
    'GET /': () => `<html><body>IOSiX ELD (User${free})<br>Version: ${setUp.firmware}<br></body></html>`,
    'GET /reset.php'() {
      took('GET /reset.php', restart)
      return 'OK'
    },
    'POST /upload.php'(request: WebRequest) {
      const { key, fw = '' } = partsOf(request)
      const version = setUp.refusesProgram ? undefined : versionOf(bytesOf(fw), `user${free}`)
      if (key !== FORM_KEY || !version) return 'Error flashing!'
      free = 3 - free
      setUp.firmware = version
      took('POST /upload.php', restart)
      return 'Flash Successful'
    },
  }
}

function conversation(hardware: Hardware): Conversation {
  function say(text: string): void {
    for (const piece of piecesOf(text, PIECE)) hardware.notify(bytesOf(piece))
  }
  const { eachSecond, hears } = iosixTalk(hardware, say)

  return {
    say,
    eachSecond,
    written: wholeCommands(hears),
  }
}
