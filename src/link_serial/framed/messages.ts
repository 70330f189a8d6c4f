import { asVin } from '../vin.ts'
import { TIME_BYTES } from './deviceTime.ts'

type Kind = 'speed' | 'distance' | 'hours' | 'fuel'

export type Message =
  | {
      kind: Kind
      value: number
      time: Uint8Array
      /** Its time shows whether the device's clock is right. */
      isTimed: boolean
      /** A J1708 engine tells its distance in two ways, and the total is the better one. */
      isTotal?: boolean
      isTrip?: boolean
    }
  /** Empty unless the text has the form of a VIN. */
  | { kind: 'vin'; vin: string; time?: Uint8Array }
  | { kind: 'serial number'; serialNumber: string }

const J1708 = 1
const VIN = 2
const J1939 = 3
const SERIAL_NUMBER = 5
const OBD = 7

/**
 * For each type of message: `count` is the place of the byte that tells the length of the data, which follow at once. Six
 * bytes of time follow them. Only a serial number has its time in front, at `time`.
 */
const LAYOUTS: Partial<Record<number, { count: number; time?: number }>> = {
  [J1708]: { count: 4 },
  [VIN]: { count: 6 },
  [J1939]: { count: 7 },
  [SERIAL_NUMBER]: { count: 7, time: 1 },
  [OBD]: { count: 4 },
}

/** A message that isn't whole ends the packet, as does one of an unknown type. */
export function readMessages(payload: Uint8Array, engineMid: number) {
  const packet = { messages: [] as Message[], j1939: false, j1708: false }
  let at = 0
  while (at < payload.length) {
    const layout = LAYOUTS[payload[at]]
    const count = layout && payload[at + layout.count]
    if (!layout || count === undefined) break
    const dataAt = at + layout.count + 1
    const end = dataAt + count + (layout.time ? 0 : TIME_BYTES)
    if (end > payload.length) break

    const head = payload.subarray(at, dataAt)
    const data = payload.subarray(dataAt, dataAt + count)
    const message = read(head, data, payload.subarray(dataAt + count, end), engineMid)
    if (message) packet.messages.push(message)
    packet.j1939 ||= head[0] === J1939
    packet.j1708 ||= head[0] === J1708
    at = end
  }
  return packet
}

function read(head: Uint8Array, data: Uint8Array, time: Uint8Array, engineMid: number): Message | undefined {
  const [type, sender] = head
  if (type === VIN) return { kind: 'vin', vin: vinOf(data.subarray(0, 17)) }
  if (type === SERIAL_NUMBER) return { kind: 'serial number', serialNumber: textOf(data) }
  const identifier = head[1] + 256 * head[2] + 65536 * head[3]
  if (type === J1939) return measured(J1939_GROUPS[identifier], data, time, head[4])
  const parameter = head[2] + 256 * head[3]
  if (type === OBD) return measured(OBD_VALUES[parameter], data, time)
  if (parameter === VIN_PARAMETER) return { kind: 'vin', vin: vinOf(data), time }
  if (parameter === TOTAL_DISTANCE && sender !== engineMid) return undefined
  return measured(J1708_PARAMETERS[parameter], data, time)
}

type Parameter = {
  kind: Kind
  value(data: Uint8Array): number | undefined
  isTimed?: true
  isTotal?: true
  isTrip?: true
  /** The only sender whose value counts. */
  source?: number
}

const VIN_PARAMETER = 237
const TOTAL_DISTANCE = 245
const FEET_PER_MILE = 5280
/** 5 m. */
const FEET_PER_COUNT = 16.4

const J1708_PARAMETERS: Partial<Record<number, Parameter>> = {
  84: { kind: 'speed', value: (data) => speedOf(number(data, 0, 1), 0.5) },
  96: { kind: 'fuel', value: (data) => rounded(number(data, data.length === 1 ? 0 : 1, 1), 0.4) },
  32769: {
    kind: 'distance',
    value: (data) => rounded(number(data, 0, 4), FEET_PER_COUNT / FEET_PER_MILE),
    isTrip: true,
  },
  [TOTAL_DISTANCE]: { kind: 'distance', value: (data) => rounded(number(data, 0, 4), 0.1), isTotal: true },
}

const J1939_GROUPS: Partial<Record<number, Parameter>> = {
  // The cab's controller counts a distance of its own.
  65217: {
    kind: 'distance',
    value: (data) => rounded(j1939Number(data, 0, 4), MILES_PER_COUNT),
    source: 0,
    isTimed: true,
  },
  // Counts of 1/256 km/h, in mph.
  65265: { kind: 'speed', value: (data) => speedOf(j1939Number(data, 1, 2), 1 / 412), isTimed: true },
  65253: {
    kind: 'hours',
    value(data) {
      const count = j1939Number(data, 0, 4)
      return count === undefined ? undefined : (count * 5) / 100
    },
    isTimed: true,
  },
  65276: { kind: 'fuel', value: (data) => rounded(j1939Number(data, 1, 1), 0.4) },
}

const OBD_VALUES: Partial<Record<number, Parameter>> = {
  32769: { kind: 'distance', value: (data) => rounded(number(data, 0, 4), 0.005), isTimed: true },
  269: { kind: 'speed', value: (data) => number(data, 1, 2), isTimed: true },
  303: { kind: 'fuel', value: (data) => (data.length > 1 ? Math.round((data[1] * 100) / 255) : undefined) },
}

export const MILES_PER_COUNT = 0.00310606

function measured(
  parameter: Parameter | undefined,
  data: Uint8Array,
  time: Uint8Array,
  source?: number,
): Message | undefined {
  if (!parameter || (parameter.source !== undefined && parameter.source !== source)) return undefined
  const value = parameter.value(data)
  if (value === undefined) return undefined
  const { kind, isTimed = false, isTotal, isTrip } = parameter
  return { kind, value, time, isTimed, isTotal, isTrip }
}

/** Undefined where the message has no such bytes, or all their bits are set: "not available". */
export function number(data: Uint8Array, at: number, size: number): number | undefined {
  const bytes = data.subarray(at, at + size)
  if (bytes.length < size || bytes.every((byte) => byte === 0xff)) return undefined
  return bytes.reduceRight((sum, byte) => sum * 256 + byte, 0)
}

/** On a truck's bus the values with a highest byte above FA stand for faults and the like. */
const j1939Number = (data: Uint8Array, at: number, size: number) =>
  data[at + size - 1] > 0xfa ? undefined : number(data, at, size)

/** Cut to whole mph, as all devices tell it: driving begins above 5, and 9 km/h are 5. */
const speedOf = (count: number | undefined, unit: number) =>
  count === undefined ? undefined : Math.trunc(count * unit)

const rounded = (count: number | undefined, unit: number) =>
  count === undefined ? undefined : Math.round(count * unit)

const textOf = (bytes: Uint8Array) => String.fromCharCode(...bytes)

const vinOf = (data: Uint8Array) => asVin(textOf(data))
