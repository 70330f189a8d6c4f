/*
 * Simulates a serial truck device that talks in byte packets closed by a checksum. A packet that
 * arrives whole is a letter command or, in the bootloader, a numbered one that erases, writes or
 * checks the program. The run command first sends the stored samples in blocks, which the phone
 * calls for one by one, and only then do the reports each second begin. The mode, clock and
 * program belong to the device, while the report count and an unfinished dump belong to one
 * conversation.
 */
import type { Sample } from '../iosix/history.ts'
import { addressOf, bytesOf, type Conversation, type Hardware, type Protocol, textOf } from './protocol.ts'
import { serialAntenna } from './serialAntenna.ts'

const PASSWORD = 'KOVTI_DLRQ_70586'
const PIECE = 23
const BLOCK = 8
/** How many samples of the time without a phone the device can store. */
const KEPT = 60
/**
 * The odometer counts in steps of 5 m and the engine hours in steps of 180 s: 1000 km is 200,000,
 * and one hour is 20.
 */
const METERS_PER_COUNT = 5
const SECONDS_PER_HOUR_COUNT = 180

/** A device for a heavy truck's J1939 bus. It speaks in packets of bytes, and has a bootloader. */
export function framed(hardware: Hardware): Protocol {
  // All of this outlives a connection.
  const device = {
    isInBootloader: false,
    /** Since the engine was started, a phone has sent the run command with the right password. */
    isRunning: false,
    /** What the device's clock showed at the moment `at`. It knows no time zone: its digits are taken as UTC. */
    clock: { shown: Date.UTC(2000, 0, 1), at: Date.now() },
    /** The program memory, byte by byte; undefined while it holds the maker's own program. */
    program: undefined as Map<number, number> | undefined,
  }
  return {
    firmware: 'HEG 3.41',
    antenna: serialAntenna(`00:06:66:${addressOf(hardware.serial.slice(-6))}`, '3790417'),
    happened(kind, sample) {
      // The clock and the program survive a loss of power; only the two modes are reset.
      if (kind === 'power on') Object.assign(device, { isInBootloader: false, isRunning: false })
      if (hardware.isHeard()) return
      hardware.history.add(kind, sample)
      // Checked after each addition, so at most one record is over: the 61st pushes out the
      // oldest.
      if (hardware.history.held.length > KEPT) hardware.history.delete(hardware.history.held[0].sequence)
    },
    converse: () => conversation(hardware, device),
  }
}

type Device = { isInBootloader: boolean; isRunning: boolean; clock: { shown: number; at: number } } & {
  program: Map<number, number> | undefined
}

/**
 * Two bytes, the higher first; anything above 65,535 is cut off.
 */
const high = (value: number) => [(value >> 8) & 0xff, value & 0xff]
/**
 * Lowest byte first, the reverse of `high`: 0xfef1 in three bytes is 0xf1, 0xfe, 0.
 */
const low = (value: number, size: number) =>
  Array.from({ length: size }, (_, place) => Math.floor(value / 256 ** place) % 256)
const sumOf = (bytes: number[]) => high(bytes.reduce((sum, byte) => sum + byte, 0))
const summed = (bytes: number[]) => [...bytes, ...sumOf(bytes)]

function conversation(
  { serial, setUp, history, sample, notify, took }: Hardware,
  device: Device,
): Conversation {
  let seconds = 0
  /** The stored records that are still to be sent. */
  let dump: { records: number[][]; upTo: number } | undefined

  function sends(bytes: number[]): void {
    // The cuts ignore packet borders, so a receiver must put the pieces together again.
    for (let at = 0; at < bytes.length; at += PIECE) notify(Uint8Array.from(bytes.slice(at, at + PIECE)))
  }

  function timeAt(at: number): number[] {
    // Adds the time passed since the clock was set. For a sample from before that moment the
    // difference is negative, so stored samples get corrected times too.
    const shown = new Date(device.clock.shown + at - device.clock.at)
    const year = shown.getUTCFullYear()
    // Days count from 1 within the year: 1 February is 32, and day 365 is sent as 109, 1.
    const day = Math.floor((shown.getTime() - Date.UTC(year, 0, 1)) / 86_400_000) + 1
    return [year - 2000, ...low(day, 2), shown.getUTCHours(), shown.getUTCMinutes(), shown.getUTCSeconds()]
  }

  /** What the truck's computers say on its bus, by the number of the parameter group. */
  function groupsOf({
    speedKmh,
    odometerKm,
    engineHours,
  }: Sample): [pgn: number, source: number, data: number[]][] {
    // Goes by way of miles per hour, at 412 counts each: 88 km/h gives 22,528, sent as 0, 88.
    const speed = Math.round((speedKmh / 1.609344) * 412)
    const distance = Math.round((odometerKm * 1000) / METERS_PER_COUNT)
    const hours = Math.round((engineHours * 3600) / SECONDS_PER_HOUR_COUNT)
    return [
      [0xfef1, 0, [0xff, ...low(speed, 2), 0, 0, 0, 0, 0]],
      // The cab's controller has neither speed nor a distance that means anything.
      [0xfef1, 0x31, [0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff]],
      [0xfec1, 0, [...low(distance, 4), 0xff, 0xff, 0xff, 0xff]],
      [0xfec1, 0x31, [0xff, 0xff, 0xff, 0xfa, 0xff, 0xff, 0xff, 0xff]],
      [0xfee5, 0, [...low(hours, 4), 0xff, 0xff, 0xff, 0xff]],
      [0xfefc, 0x31, [0xff, 0x96, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff]],
    ]
  }

  function report(): void {
    const now = sample()
    const time = timeAt(now.at)
    const messages = groupsOf(now).map(([pgn, source, data]) => [
      ...[3, ...low(pgn, 3), source, 6, 0, data.length],
      ...data,
      ...time,
    ])
    // The VIN is added in one second of five and the serial number in the next. The length 17 is
    // fixed, so the VIN must have 17 characters.
    if (seconds % 5 === 1) messages.push([2, 0xec, 0xfe, 0, 0, 1, 17, ...bytesOf(now.vin), ...time])
    if (seconds % 5 === 2) messages.push([5, ...time, serial.length, ...bytesOf(serial)])
    const payload = messages.flat()
    sends(summed([0x7d, 0x44, ...low(payload.length, 2), ...payload]))
  }

  function recordsOf(stored: Sample): number[][] {
    const time = timeAt(stored.at)
    // Picks the first and third groups by position, so the order in `groupsOf` must not change.
    const [[, , speed], , [, , distance]] = groupsOf(stored)
    const record = (mark: string, content: number[]) => {
      const text = [...bytesOf(`${mark}${stored.vin}*`), ...content, ...time]
      // The text begins with the mark as well, so a record opens with three of them. The sum
      // covers only the text, not the two extra marks or the closing `%%%`.
      return [...bytesOf(mark + mark), ...text, ...sumOf(text), ...bytesOf('%%%')]
    }
    return [
      record('#', [9, 0, 0, 0, 0, stored.ignition ? 1 : 0]),
      record('$', [3, 0xc1, 0xfe, 0, 0, ...distance.slice(0, 4)]),
      record('$', [3, 0xf1, 0xfe, 0, 0, ...speed.slice(1, 3)]),
    ]
  }

  function beginDump(): void {
    const stored = [...history.held]
    if (stored.length === 0) return
    // Each sample makes three records. `upTo` remembers how many samples are in the dump, so later
    // ones aren't deleted with it.
    dump = { records: stored.flatMap(recordsOf), upTo: stored.length }
    sends([0x7d, 0x7d, 0x7d])
    continueDump()
  }

  function continueDump(): void {
    if (!dump) return
    const block = dump.records.splice(0, BLOCK)
    sends(block.flat())
    // A full block waits for the phone's `M`; a shorter one ends the dump, even if empty. Three
    // samples make nine records: a block of 8, then 1. Eight samples make 24: three full blocks,
    // then an empty one.
    if (block.length === BLOCK) return
    sends([0xbb, 0xbb, 0xbb])
    // Deletes only after the last block, so a dump that breaks off leaves the samples stored.
    // `slice` makes a copy, which lets the loop run while `held` shrinks.
    for (const { sequence } of history.held.slice(0, dump.upTo)) history.delete(sequence)
    dump = undefined
  }

  /** The commands by their letter. Each is answered with the letter alone. */
  const commands: Partial<Record<string, (parameters: number[]) => void>> = {
    T([year, dayLow, dayHigh, hour, minute, second]) {
      // The day of the year is passed as a day of January and rolls over: day 32 becomes 1
      // February.
      const shown = Date.UTC(2000 + year, 0, dayLow + 256 * dayHigh, hour, minute, second)
      device.clock = { shown, at: sample().at }
    },
    R(password) {
      // A refused run command changes nothing, yet `written` still answers it with its letter.
      if (textOf(Uint8Array.from(password)) !== PASSWORD || !sample().ignition || device.isRunning) return
      device.isRunning = true
      beginDump()
    },
    M: continueDump,
    P: () => undefined,
    K: () => undefined,
  }

  function isProgramWhole(): boolean {
    const { program } = device
    if (!program) return true
    // The program's first four bytes hold its length, lowest first: 0x10, 2, 0, 0 is 528. Each
    // address below that must have been written. After an erase the length is 0, which doesn't
    // count as whole.
    const length = [0, 1, 2, 3].reduce((sum, at) => sum + (program.get(at) ?? 0) * 256 ** at, 0)
    return length > 0 && Array.from({ length }, (_, at) => program.has(at)).every(Boolean)
  }

  /** The bootloader's commands by their code. Each returns a status, and what follows that in the reply. */
  const bootloader: Partial<Record<number, (parameters: number[]) => number[]>> = {
    0: () => [0x40, 2, 7],
    1: () => [0x41, ...bytesOf('HEG-0341')],
    2: () => [0x42],
    16([a, b, c, d, countHigh, countLow, ...data]) {
      // The address comes highest byte first and counts units of two bytes: 0, 0, 1, 0 is byte
      // 512.
      const address = (((a * 256 + b) * 256 + c) * 256 + d) * 2
      // Writing needs an erase first, as that creates the map; a wrong byte count is refused as
      // well.
      if (!device.program || data.length !== countHigh * 256 + countLow) return [0]
      for (const [at, byte] of data.entries()) device.program.set(address + at, byte)
      setUp.program = device.program
      return [0x50]
    },
    17() {
      device.program = new Map()
      setUp.program = device.program
      return [0x51]
    },
    18: () => [isProgramWhole() ? 0x52 : 0],
  }

  function hearInBootloader(bytes: number[]): void {
    const [, code, lengthHigh, lengthLow] = bytes
    if (code === 0x13) {
      // The device stays in the bootloader until its program is whole. This code isn't in the
      // table, so no reply follows.
      device.isInBootloader = !isProgramWhole()
      took('JUMP', () => undefined)
    }
    const answer = bootloader[code]
    // The length covers the whole packet: four bytes of head, the parameters and two of sum, so 6
    // without parameters.
    if (!answer || lengthHigh * 256 + lengthLow !== bytes.length) return
    const content = answer(bytes.slice(4, -2))
    took(`BOOT,${code}`, () => sends(summed([0x7d, code, ...high(content.length + 6), ...content])))
  }

  return {
    // Plain text goes out without head or checksum.
    say: (text) => sends([...bytesOf(text)]),
    eachSecond() {
      if (device.isInBootloader) return
      seconds++
      // Switching the ignition off ends the run, so the phone must send the password again.
      if (!sample().ignition) device.isRunning = false
      if (!device.isRunning) sends([0x7d, 0x41, 9])
      else if (!dump) report()
    },
    written(heard) {
      const bytes = [...heard]
      // Arrays are compared by their text, as `0,202` for the bytes 0x7d, 77, 0. A packet must
      // come in a single call, because no rest is kept.
      const isWhole = bytes[0] === 0x7d && String(sumOf(bytes.slice(0, -2))) === String(bytes.slice(-2))
      if (!isWhole) return
      if (bytes[1] === 0x61) {
        Object.assign(device, { isInBootloader: true, isRunning: false })
        took('BOOT', () => sends(summed([0x7d, 0x61, 0, 7, 0xa1])))
      } else if (device.isInBootloader) hearInBootloader(bytes)
      else {
        const letter = String.fromCharCode(bytes[1])
        // The command works before its answer is handed over, so the first block of a dump
        // precedes the reply to `R`. Unknown letters are answered too.
        commands[letter]?.(bytes.slice(3, -2))
        took(letter, () => sends(summed([0x7d, bytes[1], 0])))
      }
    },
  }
}
