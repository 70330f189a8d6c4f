/*
 * Puts the IOSiX talk on the device's own access point, next to a small web server that shows the
 * firmware version and takes a request to restart. Text leaves in pieces of limited length.
 * Incoming bytes are gathered until a carriage return ends a command.
 */
import { accessPoint } from './accessPoint.ts'
import { iosixTalk } from './iosixTalk.ts'
import { bytesOf, type Conversation, type Hardware, type Protocol, piecesOf, textOf } from './protocol.ts'
import { webServer } from './webServer.ts'

/** The network hands its text on in pieces that know nothing of lines. */
const PIECE = 61

/** The first generation, over its own Wi-Fi. */
export const iosixWifi = (hardware: Hardware): Protocol => ({
  firmware: '118',
  antenna: accessPoint(`IOSiX ELD: ${hardware.serial}`, webServer(pagesOf(hardware))),
  happened: hardware.history.add,
  converse: () => conversation(hardware),
})

const pagesOf = ({ setUp, took, restart }: Hardware) => ({
  'GET /': () => `<html><body>IOSiX ELD (User1)<br>Version: ${setUp.firmware}<br></body></html>`,
  'GET /reset.php'() {
    // The page leaves the restart to `took` and itself only returns its text.
    took('GET /reset.php', restart)
    return 'OK'
  },
})

function conversation(hardware: Hardware): Conversation {
  let unfinished = ''

  function say(text: string): void {
    for (const piece of piecesOf(text, PIECE)) hardware.notify(bytesOf(piece))
  }
  const { eachSecond, hears } = iosixTalk(hardware, say)

  return {
    say,
    eachSecond,
    written(bytes) {
      const commands = (unfinished + textOf(bytes)).split('\r')
      // The last part has no carriage return yet, so it waits for more: `INF` and then `O\rW`
      // yield the command `INFO` and keep `W`. `split` returns at least one part, so there is
      // something to pop.
      unfinished = commands.pop()!
      for (const command of commands) hears(command)
    },
  }
}
