import { phone } from '../../platform/phone.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { type EngineRecord, readLine } from './monthFile.ts'

/** In bytes. To read a whole month at once would hold the screen. */
const PIECE = 2 ** 16

/** Records that are handled at once. With so few, neither the screen nor a duty change has to wait. */
export const BLOCK = 400

/** The lines of a file, piece by piece. A missing file has none, and a last line that was cut off is left out. */
async function* linesOf(name: string): AsyncGenerator<{ lines: string[]; share: number }> {
  const file = backupPath(name)
  const found = await phone.files.stat(file)
  if (!found.ok && found.why === 'missing') return
  if (!found.ok) throw new Error(`it is ${found.why}`)
  const { size } = found.value
  const decoder = new TextDecoder()
  let rest = ''
  for (let at = 0; at < size; at += PIECE) {
    const piece = await phone.files.readBytes(file, at, PIECE)
    if (!piece.ok) throw new Error(`it is ${piece.why}`)
    const lines = (rest + decoder.decode(piece.value, { stream: true })).split('\n')
    rest = lines.pop()!
    yield { lines, share: Math.min(1, (at + PIECE) / size) }
  }
}

/** The records of a month file, some at a time, and the share of the file that has been read. Records of the same moment come together. */
export async function* recordsOf(name: string): AsyncGenerator<{ records: EngineRecord[]; share: number }> {
  let records: EngineRecord[] = []
  for await (const { lines, share } of linesOf(name)) {
    records.push(...lines.flatMap((line) => readLine(line) ?? []))
    while (records.length > BLOCK) {
      const { transtime } = records[BLOCK - 1]
      const next = records.findIndex((record, place) => place >= BLOCK && record.transtime !== transtime)
      if (next < 0) break
      yield { records: records.slice(0, next), share }
      records = records.slice(next)
    }
  }
  if (records.length > 0) yield { records, share: 1 }
}
