import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { getCurrTimeZone } from '../core/clock.ts'
import { CERTIFIED_DAYS } from './elogTable.ts'

/** Rows of earlier versions may lack the driver, the time zone or who recorded them. The signed-in driver's are completed. */
export async function adoptRows(): Promise<void> {
  const driver = getPeopleID()
  if (driver <= 0) return
  await db.transact([
    {
      sql: `UPDATE elog SET peopleid = ?1, uploaded = 0
        WHERE peopleid = -1 AND logdate NOT IN (${CERTIFIED_DAYS})`,
      values: [driver],
    },
    { sql: 'UPDATE elog SET eventstatus = 0 WHERE peopleid = ? AND eventstatus IS NULL', values: [driver] },
    {
      sql: 'UPDATE elog SET timezone = ? WHERE peopleid = ? AND timezone = 99',
      values: [getCurrTimeZone(), driver],
    },
  ])
}
