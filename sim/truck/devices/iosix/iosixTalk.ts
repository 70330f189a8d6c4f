import type { Hardware } from '../serial/protocol.ts'
import { bufferLine, liveLine, recordLine, STREAMS } from './iosixLines.ts'

const SECONDS_BETWEEN_BUFFER_REPORTS = 7

/** What every IOSiX device says and does, whether over Bluetooth LE, Wi-Fi or USB. */
export function iosixTalk(
  { serial, history, setUp, sample, took, restart }: Hardware,
  say: (text: string) => void,
) {
  const features = new Set<number>()
  let seconds = 0

  const sayLines = (lines: string[]) => say(lines.map((line) => `${line}\r\n`).join(''))

  /** Each command does its work at once, and returns the lines of its answer. */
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
    INFO: () => [`DEBUG: INFO ${serial}`],
    // The keep-alive.
    W: () => [],
    STARTFLASH: () => ['Flash Not Ready'],
  }

  return {
    eachSecond() {
      const now = sample()
      sayLines([
        liveLine(now, history.nextSequence(), setUp.firmware),
        ...[...features].flatMap((feature) => STREAMS[feature]?.(now) ?? []),
        ...(seconds++ % SECONDS_BETWEEN_BUFFER_REPORTS === 0 ? [bufferLine(history)] : []),
      ])
    },
    /** Takes a command, without its framing. */
    hears(text: string) {
      const parts = /^(([A-Z]+)(?:,(\d+))?)$/.exec(text)
      if (!parts) return
      const [, command, word, value] = parts
      const answer = commands[word]?.(Number(value)) ?? []
      took(command, word === 'RESET' ? restart : () => sayLines(answer))
    },
  }
}
