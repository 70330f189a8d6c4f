import {
  addressOf,
  bytesOf,
  type Conversation,
  type Hardware,
  type Protocol,
  piecesOf,
  wholeCommands,
} from './protocol.ts'
import { serialAntenna } from './serialAntenna.ts'

/** The identifier of the engine's control unit on an 11-bit CAN bus. */
const ENGINE = '7E8'
const PIECE = 9
/** The engine counts its distance since its fault codes were cleared. */
export const CLEARED_AT_KM = 393_000

/** An ELM327-compatible adapter with the STN commands, for a car's or a light truck's OBD-II socket. It keeps no history. */
export const obdAdapter = (hardware: Hardware): Protocol => ({
  firmware: 'STN1170 v4.3.2',
  antenna: serialAntenna(`00:04:3E:${addressOf(hardware.serial.slice(-6))}`, 'OBDLink MX'),
  happened: () => undefined,
  converse: () => conversation(hardware),
})

/** The adapter's settings after a reset. */
const freshSettings = () => ({ E: true, L: true, S: true, H: false })

function conversation({ serial, setUp, sample, notify, took }: Hardware): Conversation {
  let settings = freshSettings()
  let isBusKnown = false

  function say(text: string): void {
    for (const piece of piecesOf(text, PIECE)) notify(bytesOf(piece))
  }
  const end = () => (settings.L ? '\r\n' : '\r')
  const reply = (lines: string[]) => say(`${lines.map((line) => line + end()).join('')}${end()}>`)

  function frame(bytes: number[]): string {
    const pairs = bytes.map((byte) => byte.toString(16).toUpperCase().padStart(2, '0'))
    return [...(settings.H ? [ENGINE] : []), ...pairs].join(settings.S ? ' ' : '')
  }
  const single = (bytes: number[]) => [frame([bytes.length, ...bytes])]

  /** A long reply: six bytes in the first frame and seven in each further one. The last is filled up with zeros. */
  function multiple(bytes: number[]): string[] {
    const lines = [frame([0x10, bytes.length, ...bytes.slice(0, 6)])]
    for (let at = 6; at < bytes.length; at += 7) {
      const part = bytes.slice(at, at + 7)
      lines.push(frame([0x20 + lines.length, ...part, ...Array<number>(7 - part.length).fill(0)]))
    }
    return lines
  }

  const word = (value: number) => [(value >> 8) & 0xff, value & 0xff]

  /** The engine's answers, by mode and parameter of the request. */
  const engine: Partial<Record<string, () => string[]>> = {
    '0100': () => single([0x41, 0x00, 0xbe, 0x3e, 0xb8, 0x13]),
    '010C': () => single([0x41, 0x0c, ...word(Math.round(sample().rpm * 4))]),
    '010D': () => single([0x41, 0x0d, Math.round(sample().speedKmh)]),
    '0121': () => single([0x41, 0x21, 0, 0]),
    '0131': () => single([0x41, 0x31, ...word(Math.max(Math.floor(sample().odometerKm) - CLEARED_AT_KM, 0))]),
    '0902': () => multiple([0x49, 0x02, 0x01, ...bytesOf(sample().vin)]),
  }

  function askEngine(request: string): string[] {
    const isSearching = !isBusKnown
    isBusKnown ||= sample().ignition
    const found = isSearching ? ['SEARCHING...'] : []
    if (!isBusKnown) return [...found, 'UNABLE TO CONNECT']
    // A further digit behind the parameter says how many replies are awaited.
    const answer = engine[request.slice(0, 4)]
    return [...found, ...(answer && sample().ignition ? answer() : ['NO DATA'])]
  }

  const own: Partial<Record<string, () => string[]>> = {
    ATZ() {
      settings = freshSettings()
      isBusKnown = false
      return ['', 'ELM327 v1.4b']
    },
    ATSP0() {
      isBusKnown = false
      return ['OK']
    },
    ATRV: () => ['13.8V'],
    STI: () => [setUp.firmware],
    STDI: () => ['OBDLink MX r3.1'],
    STDIX: () => ['Device: OBDLink MX', 'Firmware: 4.3.2'],
    STMFR: () => ['OBD Solutions LLC'],
    STSN: () => [serial],
    STPRS: () => [isBusKnown ? 'AUTO, ISO 15765-4 (CAN 11/500)' : 'AUTO'],
  }

  function answerTo(command: string): string[] {
    const [, name, value] = /^AT([ELSH])([01])$/.exec(command) ?? []
    if (name) {
      settings[name as keyof typeof settings] = value === '1'
      return ['OK']
    }
    if (/^[0-9A-F]+$/.test(command)) return askEngine(command)
    return own[command]?.() ?? ['?']
  }

  function hear(command: string): void {
    const echo = settings.E ? [command] : []
    took(command, () => reply([...echo, ...answerTo(command.replaceAll(' ', '').toUpperCase())]))
  }

  return {
    say,
    eachSecond: () => undefined,
    written: wholeCommands(hear),
  }
}
