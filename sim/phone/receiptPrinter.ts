import { reactive } from 'vue'
import type { SimulatedLeDevice } from './bluetoothLe.ts'

const SERVICE = 'E7810A71-73AE-499D-8C15-FAA9AEF0C3F2'
const ESCAPE = 27
const FONT = 77
/** The printer takes so many bytes at once, and drops the rest. */
const BUFFER = 20

export type PrintedLine = { text: string; isNarrow: boolean }
export type ReceiptPrinter = ReturnType<typeof receiptPrinter>

/** A printer for receipts. It understands two sequences: ESC M 0 chooses the wide font, ESC M 1 the narrow one. */
export function receiptPrinter() {
  const paper: PrintedLine[] = reactive([])
  let line: PrintedLine = { text: '', isNarrow: false }
  /** The bytes of a sequence, as far as they have come. */
  let sequence: number[] = []

  function take(byte: number): void {
    if (byte === ESCAPE || sequence.length > 0) sequence.push(byte)
    else if (byte === 10) feed()
    else line.text += String.fromCharCode(byte)
    if (sequence.length < 3) return
    if (sequence[1] === FONT) line.isNarrow = sequence[2] === 49
    sequence = []
  }

  function feed(): void {
    paper.push(line)
    line = { text: '', isNarrow: line.isNarrow }
  }

  const device: SimulatedLeDevice = {
    id: '66:32:8E:10:4C:05',
    name: 'BlueTooth Printer',
    signal: -58,
    advertised: new Uint8Array(),
    offers: [{ service: SERVICE, characteristic: 'BEF8D6C9-9C21-4C9E-B632-BD58C1009F9F' }],
    written: (_, bytes) => bytes.subarray(0, BUFFER).forEach(take),
  }
  return { device, paper, tearOff: () => paper.splice(0) }
}
