// Some firmware versions have been a day behind since March 2020. New records are corrected when they are stored. This file corrects those
// that come back from a backup or the server.
import { db } from '../../config/db.ts'
import { record } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { whole } from '../fields.ts'
import { FIRST_WRONG_DAY, IOSIX_ROW, isRelative } from '../iosix/history/historyRecord.ts'

const BLOCK = 1000
/** The place in a record's text where a 1 tells that the time is right. */
const MOVED = 13

/** The last row that this run has checked. After the first walk through the table, only new rows are left. */
const walked = record(() => ({ rowid: 0 }))

/** Leaves out the rows of a PT30, whose firmware versions are counted otherwise. `+transtime`: walks by `rowid`, not along that index. */
const SUSPECTS = `SELECT rowid, iosixstr FROM periodic WHERE rowid > ? AND rowid <= ? AND +transtime > ${FIRST_WRONG_DAY}
  AND CAST(firmware AS INTEGER) BETWEEN 110 AND 307 AND instr(firmware, 'B') = 0 AND pluginmfg <= ${IOSIX_ROW}`
const MOVE = `UPDATE periodic SET iosixstr = ?, transtime = transtime + ${DAY_UNIX} WHERE rowid = ? AND iosixstr = ?`

export async function fixLeapYear(): Promise<void> {
  const [table] = await db.read<{ last: number | null }>('SELECT max(rowid) AS last FROM periodic')
  const last = table?.last ?? 0
  // If the last rows were deleted, new rows get their numbers.
  walked.rowid = Math.min(walked.rowid, last)
  while (walked.rowid < last) {
    const until = Math.min(walked.rowid + BLOCK, last)
    const rows = await db.tryRead<{ rowid: number; iosixstr: string }>(SUSPECTS, [walked.rowid, until])
    if (!rows.ok) return
    const moves = rows.value
      .filter(({ iosixstr }) => isBehind(iosixstr.split(',')))
      .map(({ rowid, iosixstr }) => [marked(iosixstr.split(',')), rowid, iosixstr])
    if (!(await db.writeAll(MOVE, moves)).ok) return
    walked.rowid = until
  }
}

/** A record that told only the device's own seconds got its date from the phone, whose calendar is right. */
const isBehind = (fields: string[]) =>
  fields.length >= MOVED && whole(fields[MOVED]) !== 1 && !isRelative(whole(fields[11]))

const marked = (fields: string[]) => fields.toSpliced(MOVED, 1, '1').join(',')
