// What a whole reply of an OBD-II adapter tells, in the units of the app.

import { MILES_PER_KM } from '../../core/text/units.ts'
import { asVin } from '../vin.ts'
import { hex } from './frames.ts'

export type Reply =
  /** The engine has answered, but told no value that the app uses. */
  | { kind: 'sign of life' | 'other' }
  | { kind: 'speed' | 'rpm' | 'distance'; value: number }
  /** Empty unless the text has the form of a VIN. */
  | { kind: 'vin'; value: string }

const METERS_PER_COUNT = 5

/** The engine's control unit on either kind of CAN bus, and on a truck's own. */
const ENGINES = ['7E8', '18DAF110']
const ENGINE_OF_J1939 = '00'

type Read = (text: string, header: string) => Reply

/**
 * By the beginning of the reply: the request that it answers, and what it tells. A request's last 1 is how many replies the adapter waits
 * for.
 */
const REPLIES: [begin: string, request: string, read: Read][] = [
  ['0FEEC', '00FEEC', (text) => vinOf(text.slice(23).split(/(?<=^(?:..)*)2A/)[0])],
  ['0FE6C', '00FE6C', (text) => speedOf(text.slice(21))],
  ['0FEC1', '00FEC1', (text) => (text.slice(5, 7) === ENGINE_OF_J1939 ? countOf(text.slice(7, 15)) : ALIVE)],
  ['4100', '0100', () => ALIVE],
  ['410D', '010D1', (text) => speedOf(text.slice(4, 6))],
  ['410C', '010C1', (text) => measured('rpm', text.slice(4, 8), 4, (count) => count / 4)],
  ['4121', '01211', () => ({ kind: 'sign of life' })],
  ['4131', '01311', (text, header) => (ENGINES.includes(header) ? distanceOf(text.slice(4, 8)) : ALIVE)],
  ['4902', '0902', (text) => vinOf(text.slice(4))],
]

const ALIVE: Reply = { kind: 'sign of life' }

export function readReply(text: string, header: string): { request?: string; reply: Reply } {
  const known = REPLIES.find(([begin]) => text.startsWith(begin))
  if (!known) return { reply: { kind: 'other' } }
  const [, request, read] = known
  return { request, reply: read(text, header) }
}

/** If all bits of a value are set, it means "not available". A value that isn't whole tells nothing either. */
function measured(
  kind: 'speed' | 'rpm' | 'distance',
  digits: string,
  length: number,
  convert: (count: number) => number,
): Reply {
  const isValue = digits.length === length && /^[0-9A-F]+$/.test(digits) && !/^F+$/.test(digits)
  return isValue ? { kind, value: Math.round(convert(hex(digits)!)) } : ALIVE
}

/** Cut to whole mph, as all devices tell it: driving begins above 5, and 9 km/h are 5. */
const speedOf = (digits: string) => measured('speed', digits, 2, (kmh) => Math.trunc(kmh * MILES_PER_KM))
const distanceOf = (digits: string) => measured('distance', digits, 4, (km) => km * MILES_PER_KM)

/** Four bytes, the lowest first. */
function countOf(digits: string): Reply {
  const turned = (digits.match(/../g) ?? []).reverse().join('')
  return measured('distance', turned, 8, (count) => ((count * METERS_PER_COUNT) / 1000) * MILES_PER_KM)
}

function vinOf(digits: string): Reply {
  const codes = (digits.match(/../g) ?? []).map((pair) => hex(pair) ?? 0)
  // Codes below 30 are no letters: in front stands how many texts follow, and zeros fill the last frame.
  const text = String.fromCharCode(...codes.filter((code) => code >= 30))
  return { kind: 'vin', value: asVin(text) }
}
