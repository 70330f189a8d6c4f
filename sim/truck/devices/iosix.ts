/*
 * Speaks the IOSiX text protocol for one engine device. Each conversation has its own packet
 * index, enabled streams and count of seconds, so a new link starts afresh. Lines go out through
 * `notify`, cut into indexed packets; commands come in through `written` and are answered by way
 * of `took`.
 */
import { bufferLine, liveLine, recordLine, STREAMS } from './iosixLines.ts'
import { bytesOf, type Conversation, type Hardware, type Protocol, piecesOf, textOf } from './protocol.ts'

const DATA = { service: '0001', characteristic: '0001' }
/** Of a packet's 20 bytes the first is its index. */
const TEXT_IN_PACKET = 19
const SECONDS_BETWEEN_BUFFER_REPORTS = 7

export const iosix = (hardware: Hardware): Protocol => ({
  name: 'IOSiX ELD',
  firmware: '312',
  notifiesAt: DATA,
  listensAt: DATA,
  happened: hardware.history.add,
  converse: () => conversation(hardware),
})

function conversation({ serial, history, setUp, sample, notify, took, restart }: Hardware): Conversation {
  const features = new Set<number>()
  let index = 0
  let seconds = 0

  function say(text: string): void {
    // The index runs on from one text to the next, and after 255 comes 0.
    for (const piece of piecesOf(text, TEXT_IN_PACKET))
      notify(Uint8Array.of(index++ % 256, ...bytesOf(piece)))
  }
  const sayLines = (lines: string[]) => say(lines.map((line) => `${line}\r\n`).join(''))

  /** Each does its work at once, and gives the lines of its answer. */
  const commands: Partial<Record<string, (value: number) => string[]>> = {
    REQUEST: (sequence) => [recordLine(history.find(sequence), setUp.firmware)],
    DELETE(sequence) {
      history.delete(sequence)
      return [`DEBUG: DELETED: ${sequence}`]
    },
    ENABLE(feature) {
      features.add(feature)
      return []
    },
    DISABLE(feature) {
      features.delete(feature)
      return []
    },
    DEBUG: () => [`DEBUG: Serial ${serial} firmware ${setUp.firmware}`, 'DEBUG: Bus J1939 250k'],
    // The keep-alive.
    W: () => [],
    STARTFLASH: () => ['Flash Not Ready'],
  }

  return {
    say,
    eachSecond() {
      const now = sample()
      // The count starts at 0, so buffer reports come in the 1st, 8th and 15th second.
      sayLines([
        liveLine(now, history.nextSequence(), setUp.firmware),
        ...[...features].flatMap((feature) => STREAMS[feature]?.(now) ?? []),
        ...(seconds++ % SECONDS_BETWEEN_BUFFER_REPORTS === 0 ? [bufferLine(history)] : []),
      ])
    },
    written(bytes) {
      // One write must hold one whole command: a zero byte, then as in `DELETE,104` a word and an
      // optional number, then CR LF.
      const parts = /^(([A-Z]+)(?:,(\d+))?)\r\n$/.exec(textOf(bytes.subarray(1)))
      if (bytes[0] !== 0 || !parts) return
      const [, command, word, value] = parts
      // The work is done before the delayed answer, so a deleted record stays deleted even if the
      // link ends in between.
      const answer = commands[word]?.(Number(value)) ?? []
      took(command, word === 'RESET' ? restart : () => sayLines(answer))
    },
  }
}
