// The driver's changes of the route wait here until the carrier has them, in the order in which he made them.
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import type { UnscheduledstopRow } from '../../../records/rows/route/unscheduledstop.ts'

export type RouteChange = Pick<UnscheduledstopRow, 'type' | 'stoptime'> &
  Partial<Pick<UnscheduledstopRow, 'jobid' | 'routeid' | 'lat' | 'lon'>> & {
    stopID?: number | null
    workName?: string | null
    /** When the stop is due from now on, "HH:MM:SS". */
    newTime?: string | null
    deletesLocation?: boolean
  }

/** `queuedAt`: its place in the queue; no other change has the same. `row`: as it is stored. */
export type WaitingChange = Required<RouteChange> & { queuedAt: number; row: UnscheduledstopRow }

/** The server knows a change that it gets twice by its time (`fld5`). So no two changes may have the same one. */
const INSERT = `INSERT INTO unscheduledstop
  (peopleid, type, jobid, routeid, stoptime, lat, lon, fld1, fld2, fld3, fld4, fld5)
  SELECT ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, max(?, coalesce(max(CAST(fld5 AS INTEGER)), 0) + 1) FROM unscheduledstop`

/** Stores all of them or none. False if the phone couldn't. Then call `uploadRouteChanges`. */
export async function queueRouteChanges(changes: RouteChange[]): Promise<boolean> {
  const stored = await db.writeAll(INSERT, changes.map(valuesOf))
  if (!stored.ok) deviceLog(`Data Error save unscheduledstop: ${stored.detail}`)
  return stored.ok
}

function valuesOf(change: RouteChange) {
  const { type, jobid = null, routeid = null, stoptime, lat = null, lon = null } = change
  const { deletesLocation, stopID = null, workName = null, newTime = null } = change
  const about = [deletesLocation ? 1 : null, stopID, workName, newTime]
  return [getPeopleID(), type, jobid, routeid, stoptime, lat, lon, ...about, Date.now()]
}

export async function waitingRouteChanges(): Promise<WaitingChange[]> {
  const sql = 'SELECT rowid, * FROM unscheduledstop WHERE peopleid = ? ORDER BY fld5, rowid'
  return (await db.read<UnscheduledstopRow>(sql, [getPeopleID()])).map(changeIn)
}

function changeIn(row: UnscheduledstopRow): WaitingChange {
  const { type, stoptime, jobid, routeid, lat, lon, fld1, fld2, fld3, fld4, fld5 } = row
  const about = { stopID: fld2, workName: fld3, newTime: fld4, deletesLocation: fld1 === 1 }
  return { type, stoptime, jobid, routeid, lat, lon, ...about, queuedAt: fld5, row }
}
