import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { writeBackupFile } from '../folder/backupFolder.ts'
import { dayFile, lineOf, type Position, rollingFile, WINDOW_DAYS } from './positionFile.ts'
import { reload } from './restoreTrack.ts'

const BLOCK = 500

type Span = { driver: number; start: number; end: number }

/** Without a `day`, the last weeks go into the rolling backup. `empty`: the phone has no position of that time; an older file stays. */
export async function saveTrack(day?: number): Promise<'saved' | 'empty' | 'failed'> {
  const driver = getPeopleID()
  if (driver <= 0) return 'empty'
  if (day !== undefined) return save(dayFile(driver, day), { driver, start: day, end: dayDelta(day, 1) })
  // Until the old backup has been read, it may hold positions that the database has lost.
  if (!reload.isDone) return 'failed'
  const start = dayDelta(todayMidnight(), -WINDOW_DAYS)
  return save(rollingFile(driver, Date.now()), { driver, start, end: Date.now() })
}

async function save(name: string, span: Span): Promise<'saved' | 'empty' | 'failed'> {
  const first = await readBlock(span, { timestamp: '', rowid: 0 }, 1)
  if (!first) return 'failed'
  if (first.length === 0) return 'empty'
  return (await writeBackupFile(name, blocksOf(span))).ok ? 'saved' : 'failed'
}

async function* blocksOf(span: Span): AsyncGenerator<string> {
  let last = { timestamp: '', rowid: 0 }
  while (true) {
    const rows = await readBlock(span, last, BLOCK)
    if (!rows) throw new Error("the positions can't be read")
    if (rows.length > 0) yield rows.map((row) => `${lineOf(row)}\n`).join('')
    if (rows.length < BLOCK) return
    last = rows[rows.length - 1]
  }
}

/** A block goes on behind the last row, and not behind its time, as several positions may have the same time. */
async function readBlock(
  { driver, start, end }: Span,
  last: { timestamp: string; rowid: number },
  size: number,
): Promise<(Position & { rowid: number })[] | undefined> {
  const read = await db.tryRead<Position & { rowid: number }>(
    `SELECT rowid, * FROM gpslog
     WHERE peopleid = ? AND timestamp >= ? AND timestamp < ? AND (timestamp, rowid) > (?, ?)
     ORDER BY timestamp, rowid LIMIT ?`,
    [driver, String(start), String(end), last.timestamp, last.rowid, size],
  )
  return read.ok ? read.value : undefined
}
