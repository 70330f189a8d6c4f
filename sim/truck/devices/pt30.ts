/*
 * Simulates a device that exchanges tagged text records with a phone over Bluetooth LE. Events go
 * either to the current conversation or into the history, depending on whether a phone listens.
 * The conversation sends a live record each second and works through the history from its oldest
 * record, which goes only when the phone's acknowledgement matches it. `carryOut` turns each
 * command into the function that gives its answer, and `took` receives both.
 */
import { bluetoothAntenna } from './bluetoothAntenna.ts'
import type { Happening, Sample } from './iosix/history.ts'
import {
  bytesOf,
  type Conversation,
  calendarOf,
  type Hardware,
  type Protocol,
  piecesOf,
  wholeCommands,
} from './serial/protocol.ts'

const uart = (part: number) => `6e40000${part}-b5a3-f393-e0a9-e50e24dcca9e`
const PACKET = 20
const SECONDS_UNTIL_SENT_AGAIN = 10
const EVENTS = { periodic: 'PER', 'engine on': 'EN1', 'engine off': 'EN0', 'power on': 'PW1' }

/** A PT30 tells a listening phone at once what happens. It stores only what no phone has heard. */
export function pt30(hardware: Hardware): Protocol {
  const { history, isHeard } = hardware
  let current: Conversation | undefined
  return {
    firmware: 'L1,14',
    antenna: bluetoothAntenna(hardware, {
      name: `PT30_${hardware.serial.slice(-4)}`,
      notifiesAt: { service: uart(1), characteristic: uart(3) },
      listensAt: { service: uart(1), characteristic: uart(2) },
    }),
    // While a phone listens, periodic samples are dropped here, since `eachSecond` reports anyway.
    // A live event has `l` 1 and borrows the next number without using it up, so several can carry
    // the same `N`.
    happened(kind, sample) {
      if (!isHeard()) history.add(kind, sample)
      else if (kind !== 'periodic')
        current?.say(eventRecord(kind, sample, { l: 1, N: history.nextSequence() }))
    },
    converse() {
      current = conversation(hardware)
      return current
    },
  }
}

function conversation({ serial, history, setUp, sample, notify, took }: Hardware): Conversation {
  // Starting at 0 makes the first tick send the oldest record; after that a repeat comes ten ticks
  // later. With an empty history the count isn't reset, so each tick looks again.
  let secondsToWait = 0

  function say(text: string): void {
    for (const piece of piecesOf(text, PACKET)) notify(bytesOf(piece))
  }

  /** Stored records are sent one at a time, each again and again until the phone acknowledges it. */
  function sendOldest(): void {
    const [oldest] = history.held
    if (!oldest) return
    secondsToWait = SECONDS_UNTIL_SENT_AGAIN
    say(eventRecord(oldest.kind, oldest, { l: 0, N: oldest.sequence }))
  }

  // An acknowledged record is deleted here, before the returned function runs. An unknown command
  // yields a function that does nothing, so `took` still hears of it.
  function carryOut(command: string): () => void {
    if (command === 'AT$INFO=?' || command === '$RIF') {
      const details = { S: 0, P: 'PT30', M: setUp.firmware, B: '2.4', L: serial, v: sample().vin }
      return () => say(record('$RIF', details))
    }
    if (command.startsWith('$RSV&')) return () => say(record('$RSV', { S: 0 }))

    const [oldest] = history.held
    // Number and date must both fit the oldest record: for 100 on 15 November 2025 that is
    // `$SEV&S=0&N=100&D=20251115`. A repeated acknowledgement no longer matches, so it can't
    // delete the record after it.
    if (!oldest || command !== `$SEV&S=0&N=${oldest.sequence}&D=${dateAndTime(oldest).D}`)
      return () => undefined
    history.delete(oldest.sequence)
    // By now the next record is the oldest, so it follows without waiting for the timer.
    return sendOldest
  }

  return {
    say,
    eachSecond() {
      say(eventRecord('periodic', sample(), { l: 1, N: history.nextSequence() }))
      if (--secondsToWait <= 0) sendOldest()
    },
    written: wholeCommands((command) => took(command, carryOut(command)), /\n?\r/),
  }
}

type Tags = Record<string, string | number>

/**
 * Tags come out in the order in which they were put in: `$RSV` with `S` 0 becomes `$RSV&S=0` and a
 * carriage return.
 */
const record = (kind: string, tags: Tags) =>
  `${[kind, ...Object.entries(tags).map(([tag, value]) => `${tag}=${value}`)].join('&')}\r`

function dateAndTime({ at }: Sample) {
  // These are strings, so `+` puts them side by side.
  const { year, month, day, hour, minute, second } = calendarOf(at)
  return { D: year + month + day, T: hour + minute + second }
}

function eventRecord(kind: Happening, sample: Sample, more: Tags): string {
  const { fix } = sample
  const speed = Math.round(sample.speedKmh)
  // Both forms have seven entries, so `G` keeps its six commas: without a fix it is `0,0,,,,,`.
  const position = fix
    ? [1, 9, fix.lat.toFixed(6), fix.lon.toFixed(6), speed, Math.floor(fix.headingDegrees), 0.9]
    : [0, 0, '', '', '', '', '']
  return record('$REV', {
    ...more,
    ...dateAndTime(sample),
    G: position.join(),
    O: sample.odometerKm.toFixed(1),
    V: speed,
    H: sample.engineHours.toFixed(2),
    R: Math.round(sample.rpm),
    v: sample.vin,
    E: EVENTS[kind],
  })
}
