// Replies come in frames, a line each. What an adapter's line holds is put together here until a reply is whole.

/** One reply as far as it has come. */
export type Collected = {
  text: string
  /** Of its first frame. */
  header: string
  /** Bytes that it will have; absent until a frame tells. */
  length?: number
  isMultiFrame: boolean
}

export const NOTHING: Collected = { text: '', header: '', isMultiFrame: false }

export const isWhole = ({ text, length }: Collected) => length !== undefined && text.length >= 2 * length

/** The identifier in front of each frame, in characters. */
const HEADERS: Record<string, number> = { 'CAN 11': 3, 'CAN 29': 8 }

/** A frame of a car's bus, or of a truck's that answers OBD-II requests. */
export function addFrame(before: Collected, line: string, protocol: string): Collected {
  const frame = line.replaceAll(' ', '')
  const header = frame.slice(0, HEADERS[protocol] ?? 0)
  let rest = frame.slice(header.length)
  // Another control unit answers between the frames of the first.
  if (before.isMultiFrame && header !== before.header) return before

  // The end of a reply that came too late: taken for a beginning, it would swallow the next one.
  if (!before.isMultiFrame && before.length === undefined && header && rest.startsWith('2')) return before

  const isMultiFrame = before.isMultiFrame || rest.startsWith('10')
  if (isMultiFrame) rest = rest.slice(2)
  let { length } = before
  if (length === undefined) {
    length = hex(rest.slice(0, 2))
    rest = rest.slice(2)
  }
  return { text: before.text + rest, header, length, isMultiFrame }
}

const VEHICLE_IDENTIFICATION = '00FEEC'

/** A frame of a truck's own bus: the group's number and its sender stay in front of the text. */
export function addJ1939Frame(before: Collected, line: string, request: unknown): Collected {
  const frame = line.replaceAll(' ', '').slice(1)
  const header = frame.slice(0, 7)
  if (request !== VEHICLE_IDENTIFICATION) return { text: frame, header, length: 0, isMultiFrame: false }
  if (before.length !== undefined) return { ...before, text: before.text + frame.slice(10) }
  return { text: frame, header, length: hex(frame.slice(9, 12)), isMultiFrame: true }
}

/** Undefined for what isn't a number. */
export function hex(text: string): number | undefined {
  const number = Number.parseInt(text, 16)
  return Number.isNaN(number) ? undefined : number
}
