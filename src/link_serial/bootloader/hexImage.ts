// A firmware image as an Intel HEX file: lines of bytes, each with its address and a sum.

/** Bytes that follow one another in the device's memory. */
export type Block = { startAddr: number; data: Uint8Array }
export type BadImage = 'empty' | 'damaged' | 'cut'

/** Lines that follow one another in the file and in the memory. */
type Run = { from: number; to: number; parts: Uint8Array[] }

const LINE = /^:(?:[0-9A-Fa-f]{2}){5,}$/
const DATA = 0
const END = 1
const SEGMENT = 2
const LINEAR = 4
/** Lines that tell where the program starts. The bootloader knows that without them. */
const STARTS = [3, 5]
/** The device writes 8 bytes at a time. Among them, bytes that no line names are written as an erase leaves them. */
const STEP = 8
const ERASED = 0xff

/** Give `take` one line after the other. Then `blocks` returns the image, or what is wrong with the file. */
export function hexReader() {
  const runs: Run[] = []
  let base = 0
  let isOver = false
  let isDamaged = false

  function take(line: string): void {
    const text = line.trim()
    if (isOver || isDamaged || text === '') return
    const bytes = bytesOf(text)
    if (!bytes) {
      isDamaged = true
      return
    }
    const data = bytes.subarray(4, -1)
    const type = bytes[3]
    if (type === DATA) place(base + 256 * bytes[1] + bytes[2], data)
    else if (type === END) isOver = true
    else if (type === SEGMENT && data.length === 2) base = (256 * data[0] + data[1]) * 16
    else if (type === LINEAR && data.length === 2) base = (256 * data[0] + data[1]) * 65536
    else isDamaged = !STARTS.includes(type)
  }

  function place(from: number, data: Uint8Array): void {
    if (data.length === 0) return
    const last = runs.at(-1)
    if (last?.to === from) {
      last.parts.push(data)
      last.to += data.length
    } else runs.push({ from, to: from + data.length, parts: [data] })
  }

  function blocks(): Block[] | BadImage {
    if (isDamaged) return 'damaged'
    if (runs.length === 0) return 'empty'
    return isOver ? joined(runs) : 'cut'
  }

  return { take, blocks }
}

/** Undefined unless length and sum are right. */
function bytesOf(line: string): Uint8Array | undefined {
  if (!LINE.test(line)) return undefined
  const bytes = new Uint8Array((line.length - 1) / 2)
  let sum = 0
  for (let at = 0; at < bytes.length; at++) {
    bytes[at] = Number.parseInt(line.slice(1 + 2 * at, 3 + 2 * at), 16)
    sum += bytes[at]
  }
  return bytes[0] === bytes.length - 5 && (sum & 0xff) === 0 ? bytes : undefined
}

function joined(runs: Run[]): Block[] | BadImage {
  const groups: Run[][] = []
  let end = Number.NEGATIVE_INFINITY
  for (const run of runs.toSorted((one, other) => one.from - other.from)) {
    // Two lines give contents for the same address.
    if (run.from < end) return 'damaged'
    if (run.from - end < STEP) groups.at(-1)!.push(run)
    else groups.push([run])
    end = run.to
  }
  return groups.map((group) => {
    const startAddr = group[0].from & ~1
    const data = new Uint8Array(Math.ceil((group.at(-1)!.to - startAddr) / STEP) * STEP).fill(ERASED)
    for (const { from, parts } of group) {
      let at = from - startAddr
      for (const part of parts) {
        data.set(part, at)
        at += part.length
      }
    }
    return { startAddr, data }
  })
}

/** The contents of the write commands: an address, counted in words of two bytes, the number of bytes, and the bytes. */
export function* flashWrites(memBlocks: Block[], maxByteCount: number): Generator<Uint8Array> {
  const size = Math.min(Math.max(Math.floor(maxByteCount / STEP), 1) * STEP, 32_768)
  for (const { startAddr, data } of memBlocks)
    for (let at = 0; at < data.length; at += size) {
      const part = data.subarray(at, at + size)
      const packet = new Uint8Array(part.length + 6)
      const view = new DataView(packet.buffer)
      view.setUint32(0, (startAddr + at) / 2)
      view.setUint16(4, part.length)
      packet.set(part, 6)
      yield packet
    }
}

/** The firmware's version, such as "v01.207", which the maker keeps at this address. Empty if the image has none there. */
export function versionAt(memBlocks: Block[], address: number): string {
  const block = memBlocks.find(
    ({ startAddr, data }) => address >= startAddr && address + 7 <= startAddr + data.length,
  )
  if (!block) return ''
  const bytes = block.data.subarray(address - block.startAddr)
  const characters = [3, 2, 1, 4, 5, 6].map((place) => String.fromCharCode(bytes[place]))
  const text = `${characters.slice(0, 3).join('')}.${characters.slice(3).join('')}`
  return /^[\x20-\x7e]+$/.test(text) ? text : ''
}
