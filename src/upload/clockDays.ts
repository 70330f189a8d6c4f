import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { SEND_CLOCKING_DAY } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { HOUR } from '../core/units.ts'
import type { Statement } from '../platform/storage/database.ts'
import type { ClockdaylogRow } from '../records/rows/log/clockdaylog.ts'
import { listOf, numberOf, objectOf } from '../server/fields.ts'
import { type Reply, request } from '../server/request.ts'

/** An open copy of a day must not reach the server behind the closed one: an upload ends before the next begins. */
const state = record(() => ({ lastClockDayUpload: 0, running: Promise.resolve() }))

/** Sends the driver's working days from clock-in to clock-out: once an hour, unless it is forced. */
export function uploadClockDay({ force = false } = {}): Promise<void> {
  const isDue = () => force || Math.abs(Date.now() - state.lastClockDayUpload) > HOUR
  const upload = state.running.then(() => (isDue() ? sendClockDays() : undefined))
  state.running = upload.catch(() => undefined)
  return upload
}

const OWN_DAYS = 'SELECT rowid, * FROM clockdaylog WHERE ifnull(peopleid, ?1) = ?1 ORDER BY clockin'

async function sendClockDays(): Promise<void> {
  const driver = getPeopleID()
  const rows = await db.read<ClockdaylogRow>(OWN_DAYS, [driver])
  if (rows.length === 0 || driver <= 0 || driver !== getPeopleID()) return
  state.lastClockDayUpload = Date.now()

  const reply = await request(SEND_CLOCKING_DAY, { CLOCKLIST: rows.map(toServer) })
  if (!reply.ok) return deviceLog(`[js] Failed saving the day clock ${reply.why} ${reply.detail ?? ''}`)
  const held = listOf(reply.value.CLOCKLIST).map(objectOf)
  await db.transact(rows.flatMap((row) => acknowledgement(row, held)))
}

const toServer = (row: ClockdaylogRow): Reply => ({
  CLOCKIN: String(row.clockin ?? ''),
  CLOCKOUT: String(row.clockout ?? ''),
  CLOCKID: row.clockid === null ? 0 : String(row.clockid),
  CLOCKIN_LATLON: row.clockinlatlon ?? 0,
  CLOCKOUT_LATLON: row.clockoutlatlon ?? 0,
})

/** A day that was sent closed, and that the server holds so, leaves the phone. Any other only learns its number. */
function acknowledgement({ rowid, clockin, clockout }: ClockdaylogRow, held: Reply[]): Statement[] {
  const { CLOCKID, CLOCKOUT } = held.find(({ CLOCKIN }) => numberOf(CLOCKIN) === Number(clockin)) ?? {}
  const id = numberOf(CLOCKID)
  if (id === 0) return []
  return clockout && numberOf(CLOCKOUT)
    ? [{ sql: 'DELETE FROM clockdaylog WHERE rowid = ?', values: [rowid] }]
    : [{ sql: 'UPDATE clockdaylog SET clockid = ? WHERE rowid = ?', values: [id, rowid] }]
}

const LOG_END = 'SELECT max(endtime) FROM elog WHERE peopleid = ?1 AND status BETWEEN 0 AND 3'

/** Another driver takes the phone: this one's days wait for him, and the one that ran ended with his log. */
export const setClockDaysAside = (driver: number) =>
  db.write(
    `UPDATE clockdaylog SET peopleid = ?1, clockout = ifnull(clockout, max(clockin, ifnull((${LOG_END}), 0)))
     WHERE peopleid IS NULL`,
    [driver],
  )
