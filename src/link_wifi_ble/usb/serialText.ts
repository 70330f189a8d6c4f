import { wholeLines } from '../../engine/wholeLines.ts'

/** What one line brings: a record of the engine, or the device's id. */
export type SerialLine = { record?: string; deviceID?: string }

/** The bytes of the port, cut anywhere. Its lines end with CR LF; `rest` is what still waits for its end. */
export function readSerial(before: string, text: string): { heard: SerialLine[]; rest: string } {
  const { lines, rest } = wholeLines(before, text, '\r')
  return { heard: lines.map((line) => lineOf(line.replace(/^\n/, ''))), rest }
}

function lineOf(line: string): SerialLine {
  if (line.includes('Data:')) return { record: line }
  const id = line.includes('DEVICE ID:') ? (line.split(':').at(2)?.trim() ?? '') : ''
  // The id goes into the pairing file, whose fields are parted by commas.
  return /^[0-9A-Za-z]+$/.test(id) ? { deviceID: id } : {}
}
