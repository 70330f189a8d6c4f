// Where driving that the engine's records prove goes into a log day. Recorded driving and special moves in the log stay as they are.

import { MINUTE } from '../../core/text/units.ts'
import {
  type DayRow,
  dutyAt,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  outsideOf,
  type Span,
} from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import type { UnassignedDrive } from '../../records/log/unassignedDriving.ts'

/** `lat` and `lon` tell where the truck set off, `stop` where it stopped. */
export type Proven = Span & {
  /** If nobody knows it, that of the log. */
  assetid?: number
  city: string
  state: string
  lat?: number
  lon?: number
  stop?: UnassignedDrive['stop']
}

/**
 * The place of an unidentified stretch in the log. It ends a minute later, if the log goes so far: 10:00-10:20 becomes 10:00-10:21.
 * Undefined if the log has no duty at its start, or driving.
 */
export function placeOfStretch(
  rows: DayRow[],
  { startTime, endTime, assetid }: UnassignedDrive,
): Proven | undefined {
  const duties = rows.filter(isDutyRow)
  const running = dutyAt(rows, startTime)
  if (!running) return undefined
  const endtime = Math.min(endTime + MINUTE, Math.max(endTime, ...duties.map((row) => row.endtime)))
  const drive = newRow({ status: DRIVING, starttime: startTime, endtime })
  const told = rows.filter((row) => isRecordedDriving(row) || isMoveRow(row))
  const untold = outsideOf(drive, told).find(({ starttime }) => starttime === startTime)
  const place = { city: running.city ?? '', state: running.state ?? '' }
  return untold && { starttime: startTime, endtime: untold.endtime, assetid, ...place }
}
