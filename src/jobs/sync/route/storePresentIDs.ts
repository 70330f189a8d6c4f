import { db } from '../../../config/db.ts'
import type { RouteItem } from '../../../records/route/jobList.ts'

const HAD_OTHER_ID = 'IN (SELECT value FROM json_each(?3))'
const WAITING = [
  `UPDATE picture SET routedetailid = ?1, scheduleid = ?2 WHERE routedetailid ${HAD_OTHER_ID}`,
  `UPDATE signature SET routedetailid = ?1 WHERE routedetailid ${HAD_OTHER_ID}`,
  `UPDATE sendarrival SET routdetailid = ?1 WHERE routdetailid ${HAD_OTHER_ID}`,
]

/** Stores the present ids in what waits to be sent. A weak line may need days for a photo, and by then no list tells the stop's earlier ids. */
export async function storePresentIDs(stops: RouteItem[]): Promise<void> {
  const statements = stops
    .filter(({ formerIDs }) => formerIDs)
    .flatMap(({ RouteDetailID, ScheduleID, formerIDs }) =>
      WAITING.map((sql) => ({ sql, values: [RouteDetailID, ScheduleID, JSON.stringify(formerIDs)] })),
    )
  if (statements.length > 0) await db.transact(statements)
}
