/*
 * Sends the signed-in driver's working days to the server and clears them from the phone once they
 * are complete there. An upload takes all rows that he still has, an open day included, so a day
 * is sent again until its row is gone. The reply decides for each row whether it is deleted, gets
 * an id or stays as it is.
 */
import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { SEND_CLOCKING_DAY } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import type { QueueTable } from '../core/queues.ts'
import { HOUR } from '../core/text/units.ts'
import type { Statement } from '../platform/storage/database.ts'
import type { ClockdaylogRow } from '../records/rows/log/clockdaylog.ts'
import { listOf, numberOf, objectOf } from '../server/fields.ts'
import { isUnreached, type Reply, request } from '../server/request.ts'
import { uploader, whereUnchanged } from '../server/uploader.ts'

const OWN_DAYS = 'SELECT rowid, * FROM clockdaylog WHERE peopleid = ? ORDER BY clockin'

const clockDays = uploader<ClockdaylogRow[]>({
  spacing: () => HOUR,
  async select() {
    const rows = getPeopleID() > 0 ? await db.read<ClockdaylogRow>(OWN_DAYS, [getPeopleID()]) : []
    return rows.length > 0 ? [rows] : []
  },
  send: (rows) => request(SEND_CLOCKING_DAY, { CLOCKLIST: rows.map(toServer) }),
  async acknowledge(rows, { CLOCKLIST }) {
    const held = listOf(CLOCKLIST).map(objectOf)
    // The changes for all days of a reply go into one transaction, and its outcome tells whether
    // the reply counts as handled.
    return (await db.transact(rows.flatMap((row) => acknowledgement(row, held)))).ok
  },
  failed({ why, detail = '' }) {
    deviceLog(`[js] Failed saving the day clock ${why} ${detail}`)
    if (isUnreached(why)) clockDays.clearSpacing()
  },
})

/** Sends the driver's working days from clock-in to clock-out: once an hour, unless it is forced or didn't get through. */
export const uploadClockDay = clockDays.upload

export const clockDaysQueue: QueueTable = {
  table: 'clockdaylog',
  name: 'Working days',
  upload: uploadClockDay,
  holdsDriver: 'unless waived',
  supportNumber: 6,
  lasts: ['clockin', 'clockout'],
}

const toServer = (row: ClockdaylogRow): Reply => ({
  CLOCKIN: String(row.clockin ?? ''),
  CLOCKOUT: String(row.clockout ?? ''),
  CLOCKID: row.clockid === null ? 0 : String(row.clockid),
  CLOCKIN_LATLON: row.clockinlatlon ?? 0,
  CLOCKOUT_LATLON: row.clockoutlatlon ?? 0,
})

/**
 * Once the server has a working day with its end, the phone deletes its row. Before that, the row only gets the server's id for the day.
 */
function acknowledgement({ rowid, clockin, clockout }: ClockdaylogRow, held: Reply[]): Statement[] {
  // The clock-in time matches a row to its day in the reply, as a new day has no id yet. Where the
  // id comes out as 0, the row is left for the next upload.
  const { CLOCKID, CLOCKOUT } = held.find(({ CLOCKIN }) => numberOf(CLOCKIN) === Number(clockin)) ?? {}
  const id = numberOf(CLOCKID)
  if (id === 0) return []
  // The end must be in the row as it was sent and in the reply. A day sent open only gets its id,
  // so an end written meanwhile survives and goes with the next upload.
  return clockout && numberOf(CLOCKOUT)
    ? [whereUnchanged('DELETE FROM clockdaylog', { rowid, clockin, clockout })]
    : [{ sql: 'UPDATE clockdaylog SET clockid = ? WHERE rowid = ?', values: [id, rowid] }]
}
