// The driver's changes of the route, in the order in which he made them. They wait here until the carrier has them.
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import type { UnscheduledstopRow } from '../../../records/rows/route/unscheduledstop.ts'

export type RouteChange = Partial<Omit<UnscheduledstopRow, 'rowid' | 'fld5' | 'peopleid'>> &
  Pick<UnscheduledstopRow, 'type' | 'stoptime'>

/** By its time the server knows a change again that is sent twice, so no two share one. */
const INSERT = `INSERT INTO unscheduledstop
  (peopleid, type, jobid, routeid, stoptime, lat, lon, fld1, fld2, fld3, fld4, fld5)
  SELECT ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, max(?, coalesce(max(CAST(fld5 AS INTEGER)), 0) + 1) FROM unscheduledstop`

/** All of them or none: false when the phone didn't take them. Whoever is done calls `uploadUnscheduledStop`. */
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
