import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, logDays, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isMoveRow } from '../../elog/rows/dayRows.ts'
import { regulationNotes } from '../../elog/rows/notes.ts'
import { DRIVING, type ElogRow } from '../../records/log/elogRow.ts'

/**
 * `covered` is the id of the driver whose log explains the record, or 0. `?2 - covered` swaps the two. That is done only where the mark is
 * wrong, so that no other records are written.
 */
const FOLLOW_LOG = `WITH explained AS MATERIALIZED (
    SELECT value ->> 'truck' AS truck, value ->> 'from' AS since, value ->> 'until' AS until FROM json_each(?1)
  )
  UPDATE periodic SET covered = ?2 - covered
  WHERE transtime >= ?3 AND transtime < ?4 AND covered IN (0, ?2) AND (covered = 0) = EXISTS (
    SELECT 1 FROM explained WHERE truck = assetid AND since <= transtime AND transtime < until
  )`

/**
 * Marks the engine records that the driver's log explains. The truck's next driver isn't asked about them. For this driver the marks
 * don't count: his own log does.
 */
export async function coverDrivingLocal(day: number): Promise<void> {
  const explained = (await readDay(day)).filter((row) => row.assetid && explainsMotion(row))
  const spans = explained.map(({ assetid, starttime, endtime }) => ({
    truck: assetid,
    from: starttime - MINUTE,
    until: endtime + MINUTE,
  }))
  await db.write(FOLLOW_LOG, [JSON.stringify(spans), getPeopleID(), day, dayDelta(day, 1)])
}

const explainsMotion = (row: ElogRow) =>
  row.status === DRIVING ||
  isMoveRow(row) ||
  regulationNotes(row.reason).some((note) => /Agriculture Exemption|Short-Haul/.test(note))

export async function coverLastDays(): Promise<void> {
  for (const day of logDays(twoWeeksAgo(), todayMidnight())) await coverDrivingLocal(day)
}
