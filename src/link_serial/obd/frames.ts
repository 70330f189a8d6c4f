// Replies come in frames, a line each. What an adapter's line holds is put together here until a reply is whole.

/** One reply as far as it has come. */
export type Collected = {
  text: string
  header: string
  /** How many bytes the whole reply has; absent until a frame tells. */
  length?: number
  isMultiFrame: boolean
}

export const NOTHING: Collected = { text: '', header: '', isMultiFrame: false }

export const isWhole = ({ text, length }: Collected) => length !== undefined && text.length >= 2 * length

/** The identifier in front of each frame, in characters. */
const HEADERS: Record<string, number> = { 'CAN 11': 3, 'CAN 29': 8 }

/** Eight bytes at most. A longer line holds the beginning of one frame and the end of another: something was lost between. */
const CAN_DATA = /^(?:[0-9A-F]{2}){1,8}$/
const LONGEST_J1939 = 23

/** With these a frame begins. */
const FIRST_OF_SEVERAL = '10'
const ONLY_ONE = '0'

/** A frame of a car's bus, or of a truck's that answers OBD-II requests. */
export function addFrame(before: Collected, line: string, protocol: string): Collected {
  const frame = line.replaceAll(' ', '')
  const header = frame.slice(0, HEADERS[protocol] ?? 0)
  const data = frame.slice(header.length)
  if (header === '') return addData(before, header, data)
  if (!CAN_DATA.test(data)) return before
  if (before.isMultiFrame) {
    // Another control unit answers between the frames of the first.
    return header === before.header ? addData(before, header, data.slice(2)) : before
  }
  if (data.startsWith(FIRST_OF_SEVERAL))
    return addData({ ...NOTHING, isMultiFrame: true }, header, data.slice(2))
  // A frame that was cut, or the end of a late reply, must not be taken for the beginning of this one.
  const single = addData(NOTHING, header, data)
  return data.startsWith(ONLY_ONE) && isWhole(single) ? single : NOTHING
}

function addData({ text, length, isMultiFrame }: Collected, header: string, data: string): Collected {
  if (length !== undefined) return { text: text + data, header, length, isMultiFrame }
  return { text: text + data.slice(2), header, length: hex(data.slice(0, 2)), isMultiFrame }
}

const VEHICLE_IDENTIFICATION = '00FEEC'

/** A frame of a truck's own bus: the group's number and its sender stay in front of the text. */
export function addJ1939Frame(before: Collected, line: string, request: unknown): Collected {
  const frame = line.replaceAll(' ', '').slice(1)
  const header = frame.slice(0, 7)
  if (request !== VEHICLE_IDENTIFICATION)
    return frame.length > LONGEST_J1939 ? NOTHING : { text: frame, header, length: 0, isMultiFrame: false }
  // The first frame tells the length at places 9 to 11. Each later one has 10 characters in front of its part of the text.
  if (before.length !== undefined) return { ...before, text: before.text + frame.slice(10) }
  return { text: frame, header, length: hex(frame.slice(9, 12)), isMultiFrame: true }
}

export function hex(text: string): number | undefined {
  const number = Number.parseInt(text, 16)
  return Number.isNaN(number) ? undefined : number
}
