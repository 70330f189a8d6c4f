import { db } from '../../config/db.ts'
import { joinFields } from '../../core/changes.ts'
import { type DayInspection, type DaySummary, isEntryOf } from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, INSPECTIONS } from '../../records/log/elogRow.ts'
import type { OwnidsRow } from '../../records/rows/route/ownids.ts'
import { carriersIDIn } from '../../server/lists/localIDs.ts'

type LoggedInspection = Pick<
  ElogRow,
  'logdate' | 'status' | 'starttime' | 'inspectiontime' | 'inspectionassetid'
>
type Logged = { rows: LoggedInspection[]; carriersID: (id: number) => number }

/**
 * The inspections in the driver's log, and the carrier's ids of vehicles that were made on the phone. Undefined if the log can't be read.
 */
export async function loggedInspections(driver: number): Promise<Logged | undefined> {
  const statuses = INSPECTIONS.join(', ')
  const [rows, ids] = await Promise.all([
    db.tryRead<LoggedInspection>(
      `SELECT logdate, status, starttime, inspectiontime, inspectionassetid FROM elog
       WHERE peopleid = ? AND status IN (${statuses}) ORDER BY starttime`,
      [driver],
    ),
    db.tryRead<OwnidsRow>('SELECT localid, ownid FROM ownids'),
  ])
  if (!rows.ok || !ids.ok) return undefined
  const own = new Map(ids.value.map(({ localid, ownid }) => [localid, ownid]))
  return { rows: rows.value, carriersID: carriersIDIn(own) }
}

/**
 * Joins what phone and carrier know of a day's inspections. The log tells which there are, as the driver may have made or deleted one
 * since. What he wrote about an inspection is sent apart from the log: until the carrier has it, only the phone does.
 */
export function inspectionsOf(
  { RouteDay, Inspections }: DaySummary,
  own: DayInspection[],
  logged?: Logged,
): DayInspection[] {
  if (!logged) return Inspections
  const { rows, carriersID } = logged
  // The carrier may just have given the inspected trailer its own id. Log, summaries and the phone's entries take that over one after the
  // other, so they are compared by the carrier's ids.
  const named = (entry: DayInspection) => ({ ...entry, AssetID: carriersID(entry.AssetID) })
  const [ours, carriers] = [own.map(named), Inspections.map(named)]
  return rows
    .filter(({ logdate }) => logdate === RouteDay)
    .flatMap((row) => {
      const isOfRow = isEntryOf({ ...row, inspectionassetid: carriersID(row.inspectionassetid ?? 0) })
      const mine = ours.find(isOfRow)
      const theirs = carriers.find((entry) => entry.StartTime === row.starttime && isOfRow(entry))
      if (!mine || !theirs) return mine ?? theirs ?? []
      return [joinFields({ agreed: undefined, mine, theirs }, 'theirs')]
    })
}
