import { db } from '../../../config/db.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { record } from '../../../core/record.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { jobListWanted } from '../../../location/post/postReply.ts'
import type { UnscheduledstopRow } from '../../../records/rows/route/unscheduledstop.ts'
import { whereUnchanged } from '../../../server/uploader.ts'
import { noteRefusal } from '../ownIDs.ts'

/** So long the carrier may take to plan a day that the phone had begun by itself. */
const PATIENCE = 5 * MINUTE

const state = record(() => ({
  /** Since when a change has missed the carrier's route of its day, by `fld5`. */
  missing: new Map<number, number>(),
  routeCameAt: 0,
  askedAt: 0,
}))

/** The carrier's route days are here. */
export function noteRoute(): void {
  state.routeCameAt = Date.now()
}

/** Asks for the carrier's route of these changes' days. One whose day the carrier doesn't know after minutes is given up. */
export async function seekRoutes(rows: UnscheduledstopRow[]): Promise<void> {
  const lost = rows.filter(({ fld5 }) => state.routeCameAt - (state.missing.get(fld5) ?? Infinity) > PATIENCE)
  for (const row of lost) {
    deviceLog(`Removing stray unscheduledstop record ${row.fld5}`)
    if (row.fld2) noteRefusal(row.fld2)
  }
  await db.transact(lost.map((row) => whereUnchanged('DELETE FROM unscheduledstop', row)))

  state.missing = new Map(rows.map(({ fld5 }) => [fld5, state.missing.get(fld5) ?? Date.now()]))
  if (rows.length === lost.length || Math.abs(Date.now() - state.askedAt) < MINUTE) return
  state.askedAt = Date.now()
  jobListWanted.emit()
}
