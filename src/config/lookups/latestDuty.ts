import { type Duty, OFF_DUTY } from '../../records/log/elogRow.ts'
import { db } from '../db.ts'

/** The last duty in the driver's log. It counts if the settings hold no valid duty. */
export async function latestDuty(peopleID: number): Promise<Duty> {
  const [latest] = await db.read<{ status: Duty }>(
    'SELECT status FROM elog WHERE peopleid = ? AND status BETWEEN 0 AND 3 ORDER BY starttime DESC LIMIT 1',
    [peopleID],
  )
  return latest?.status ?? OFF_DUTY
}
