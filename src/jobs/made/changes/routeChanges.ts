// The driver's changes of the route wait here until the carrier has them, in the order in which he made them.
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import type { UnscheduledstopRow } from '../../../records/rows/route/unscheduledstop.ts'

export type RouteChange = Partial<Omit<UnscheduledstopRow, 'rowid' | 'fld5' | 'peopleid'>> &
  Pick<UnscheduledstopRow, 'type' | 'stoptime'>

/** The server knows a change that it gets twice by its time (`fld5`). So no two changes may have the same one. */
const INSERT = `INSERT INTO unscheduledstop
  (peopleid, type, jobid, routeid, stoptime, lat, lon, fld1, fld2, fld3, fld4, fld5)
  SELECT ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, max(?, coalesce(max(CAST(fld5 AS INTEGER)), 0) + 1) FROM unscheduledstop`

/** Stores all of them or none. False if the phone couldn't. Then call `uploadUnscheduledStop`. */
export async function queueRouteChanges(changes: RouteChange[]): Promise<boolean> {
  const stored = await db.writeAll(INSERT, changes.map(valuesOf))
  if (!stored.ok) deviceLog(`Data Error save unscheduledstop: ${stored.detail}`)
  return stored.ok
}

function valuesOf(change: RouteChange) {
  const { type, jobid = null, routeid = null, stoptime, lat = null, lon = null } = change
  const { fld1 = null, fld2 = null, fld3 = null, fld4 = null } = change
  return [getPeopleID(), type, jobid, routeid, stoptime, lat, lon, fld1, fld2, fld3, fld4, Date.now()]
}

export const waitingRouteChanges = () =>
  db.read<UnscheduledstopRow>(
    `SELECT rowid, * FROM unscheduledstop WHERE peopleid = ? ORDER BY fld5, rowid`,
    [getPeopleID()],
  )
