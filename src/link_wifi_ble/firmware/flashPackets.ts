import { stringToBytes } from '../../core/bytes/bytes.ts'

const BYTES = 16
const RECORD = 0xfe
const FILL = 0xff

export const countRecords = (image: Uint8Array) => Math.ceil(image.length / BYTES)

/** 16 bytes of the image. The first byte counts the packets of the dialogue, in which STARTFLASH was number 0. */
export function flashRecord(image: Uint8Array, number: number): Uint8Array<ArrayBuffer> {
  const packet = new Uint8Array(4 + BYTES).fill(FILL)
  packet.set([number + 1, RECORD, number >> 8, number])
  packet.set(image.subarray(number * BYTES, (number + 1) * BYTES), 4)
  return packet
}

export const flashCommand = (number: number, command: 'STARTFLASH' | 'ENDFLASH') =>
  Uint8Array.of(number, ...stringToBytes(`${command}\r\n`))
