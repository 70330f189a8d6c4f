// The device sends its stored records in one run, a dump. Marks part them: "###" or "$$$" begins a record, "%%%" ends it.

/** The records that could be taken out, and what is left of the stream. `isOver`: the dump has ended. */
export type DumpPart = { records: Uint8Array[]; isOver: boolean; rest: Uint8Array }

const BEGIN = [0x7d, 0x7d, 0x7d]
const HEAD = 0x23
const DATA = 0x24
const END_OF_RECORD = 0x25
const END = 0xbb
const CHECK_BYTES = 2

/** A record begins with its kind. A head record begins a new group. */
export const isHeadRecord = (record: Uint8Array) => record[0] === HEAD

/** Undefined until a block of so many records, or the end, has come. */
export function readDump(received: Uint8Array, recordCount: number): DumpPart | undefined {
  const records: Uint8Array[] = []
  let at = BEGIN.length
  for (;;) {
    const mark = nextMark(received, at, [HEAD, DATA, END])
    if (mark < 0) break
    if (received[mark] === END) return { records, isOver: true, rest: received.subarray(mark + 3) }
    const end = endOfRecord(received, mark + 3)
    if (end < 0) break
    records.push(received.slice(mark + 2, Math.max(end - CHECK_BYTES, mark + 3)))
    at = end + 3
  }
  if (recordCount <= 0 || records.length < recordCount) return undefined
  return { records, isOver: false, rest: Uint8Array.from([...BEGIN, ...received.subarray(at)]) }
}

/**
 * Where the mark "%%%" begins. The two check bytes before it may be "%" as well: of "%%%%%" the last three are the mark.
 */
function endOfRecord(bytes: Uint8Array, from: number): number {
  let end = nextMark(bytes, from, [END_OF_RECORD])
  while (end >= 0 && bytes[end + 3] === END_OF_RECORD) end++
  return end
}

function nextMark(bytes: Uint8Array, from: number, marks: number[]): number {
  for (let at = from; at + 2 < bytes.length; at++)
    if (marks.includes(bytes[at]) && bytes[at + 1] === bytes[at] && bytes[at + 2] === bytes[at]) return at
  return -1
}
