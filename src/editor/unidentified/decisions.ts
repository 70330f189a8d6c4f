/*
 * Builds the statements that store or take back a driver's answer about an unidentified drive. It
 * runs none of them, so that the caller can put them into one transaction with the note for the
 * log.
 */
import { getPeopleID } from '../../config/signIn.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { assetNameOf } from '../../recording/unidentified/unidentifiedDriving.ts'
import type { UnassignedDrive } from '../../records/log/unassignedDriving.ts'

const OF_DRIVE = 'peopleid = ?1 AND assetname = ?2 AND starttime = ?3 AND endtime = ?4'

/** Stores the driver's answer about a drive, and deletes an earlier one. `reviewed` undefined: only deletes. */
export function decision(drive: UnassignedDrive, reviewed: UnassignedDrive['reviewed']): Statement[] {
  // The order must match ?1 to ?4 above, and also the first four columns of the insert, which
  // reuses the key.
  const key = [getPeopleID(), assetNameOf(drive), drive.startTime, drive.endTime]
  const forget = { sql: `DELETE FROM unassigned_reviewed WHERE ${OF_DRIVE}`, values: key }
  if (!reviewed) return [forget]
  return [
    forget,
    {
      sql: `INSERT INTO unassigned_reviewed (peopleid, assetname, starttime, endtime, reviewed, assetid)
        VALUES (?, ?, ?, ?, ?, ?)`,
      values: [...key, reviewed, drive.assetid],
    },
  ]
}
