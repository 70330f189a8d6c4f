import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { SECOND } from '../../core/text/units.ts'
import { phone } from '../../platform/phone.ts'
import { backupPath, writeBackupFile } from '../folder/backupFolder.ts'
import { showWork } from './backupWork.ts'
import { placesOfUnknown } from './knownRecords.ts'
import { type EngineRecord, engineFileName, lineOf, type Month } from './monthFile.ts'
import { BLOCK, recordsOf } from './readMonth.ts'

type Line = { at: number; line: string }

/**
 * Writes a month's records of all drivers into its file. Lines that only the old file has stay in it, as the database
 * may have lost them. If something can't be read or written, the old file stays as it was.
 */
export async function writeMonth(month: Month): Promise<void> {
  const name = engineFileName(month.start)
  if (!(await hasRecords(month)) && !(await phone.files.stat(backupPath(name))).ok) return
  await showWork('saving', (progress) => writeBackupFile(name, blocksOf(month, name, progress)))
}

async function hasRecords({ start, end }: Month): Promise<boolean> {
  const sql = 'SELECT 1 FROM periodic WHERE transtime >= ? AND transtime < ? LIMIT 1'
  return (await db.read(sql, [start, end])).length > 0
}

async function* blocksOf(month: Month, name: string, progress: (share: number) => void) {
  const kept = await linesOnlyInFile(name)
  const length = Math.min(month.end, Date.now()) - month.start
  let next = 0
  for await (const lines of storedLines(month)) {
    const until = lines.at(-1)!.at
    const first = next
    while (next < kept.length && kept[next].at <= until) next++
    yield textOf([...kept.slice(first, next), ...lines])
    progress((until - month.start) / length)
  }
  yield textOf(kept.slice(next))
}

const textOf = (lines: Line[]) =>
  lines
    .sort((a, b) => a.at - b.at)
    .map(({ line }) => `${line}\n`)
    .join('')

/** Leaves out unsent records from the future. They may turn out to be misdated and be dropped, and must not come back from the file. */
const STANDS = `(uploaded = 1 OR transtime <= recordtime + ${30 * SECOND})`

/** A block goes on behind the last row, and not behind its time, as several records may have the same time. */
async function* storedLines({ start, end }: Month): AsyncGenerator<Line[]> {
  let last = { transtime: start, rowid: 0 }
  while (true) {
    const size = Math.min(configNumber('PERIODIC_REC_BATCH_SIZE') || BLOCK, BLOCK)
    const block = await db.tryRead<EngineRecord & { rowid: number }>(
      `SELECT rowid, peopleid, assetid, histtime, transtime, recordtime, iosixstr, firmware, vin, uploaded, covered, pluginmfg
       FROM periodic WHERE (transtime, rowid) > (?, ?) AND transtime < ? AND ${STANDS} ORDER BY transtime, rowid LIMIT ?`,
      [last.transtime, last.rowid, end, size],
    )
    if (!block.ok) throw new Error(`its records can't be read: ${block.detail}`)
    if (block.value.length === 0) return
    last = block.value[block.value.length - 1]
    yield block.value.map((row) => ({ at: row.transtime, line: lineOf(row) }))
  }
}

/** The lines of the old file that the database doesn't hold: those of other drivers, and those that it has lost. */
async function linesOnlyInFile(name: string): Promise<Line[]> {
  const kept: Line[] = []
  for await (const { records } of recordsOf(name)) {
    const places = await placesOfUnknown(records)
    if (!places) throw new Error("the database can't be read")
    kept.push(...places.map((place) => ({ at: records[place].transtime, line: lineOf(records[place]) })))
  }
  return kept
}
