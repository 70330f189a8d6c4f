import { db } from '../../config/db.ts'
import { holdOf } from '../../core/testing/holdOf.ts'
import { medianTime } from '../../hos/testing/bench.ts'
import { phone } from '../../platform/phone.ts'
import { flashWrites } from '../bootloader/hexImage.ts'
import { readImage } from '../bootloader/image.ts'
import { framedDevice } from '../framed/framedDevice.ts'

const TIME = [26, 161, 0, 12, 0, 0]
const IMAGE_BYTES = 400_000
const LINE_BYTES = 16

/** What a truck sends in a second, with speed, distance, engine hours and fuel from two of its computers. */
function packet(): Uint8Array {
  const payload = [0xfef1, 0xfec1, 0xfee5, 0xfefc].flatMap((pgn) =>
    [0, 0x31].flatMap((source) => {
      const data = [0, 0, 0x50, 0, 0, 0, 0, 0]
      return [3, pgn & 255, pgn >> 8, 0, source, 6, 0, data.length, ...data, ...TIME]
    }),
  )
  return Uint8Array.from([0x7d, 0x44, payload.length, 0, ...payload, 0, 0])
}

/** The time from a packet's bytes until the database holds its sample. */
export async function timeOfPacket(): Promise<number> {
  if (!('hearBytes' in framedDevice)) return Number.NaN
  const { hearBytes } = framedDevice
  const count = async () => (await db.read('SELECT 1 FROM obddata WHERE j1939 = 1')).length
  const before = await count()
  const bytes = packet()
  const ms = await medianTime(() => {
    hearBytes(bytes)
    return db.read('SELECT 1')
  })
  if ((await count()) - before !== 25) throw new Error('Not every packet was stored')
  return ms
}

/** The longest that an image of 400 KB holds the screen while it is read and cut into packets. */
export async function longestHold(): Promise<number> {
  await phone.files.write('cache/bench.hex', hexText())
  return holdOf(async () => {
    const image = await readImage('bench.hex')
    if (typeof image === 'string') throw new Error(`The image is ${image}`)
    if ([...flashWrites(image, 1024)].length !== Math.ceil(IMAGE_BYTES / 1024))
      throw new Error('It has holes')
  })
}

const hex = (bytes: number[]) => bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')
const line = (bytes: number[]) => `:${hex([...bytes, -bytes.reduce((sum, byte) => sum + byte, 0) & 255])}\r\n`

function hexText(): string {
  const lines: string[] = []
  for (let at = 0; at < IMAGE_BYTES; at += LINE_BYTES) {
    if (at % 65536 === 0) lines.push(line([2, 0, 0, 4, 0, at / 65536]))
    const data = Array.from({ length: LINE_BYTES }, (_, place) => (at + place) & 255)
    lines.push(line([LINE_BYTES, (at >> 8) & 255, at & 255, 0, ...data]))
  }
  return [...lines, line([0, 0, 0, 1])].join('')
}
