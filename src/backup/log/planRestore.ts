import {
  besides,
  type DayPlan,
  type DayRow,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
} from '../../elog/rows/dayRows.ts'
import { isSameEvent } from '../../elog/rows/heard.ts'
import { CERTIFIED, type ElogRow, type NewElogRow, US_VIOLATION } from '../../records/log/elogRow.ts'

/** `duty statuses`: certification, inspections and the like stay as they are. */
export type Restored = 'whole days' | 'duty statuses'

const tellsDuty = (row: DayRow) => isDutyRow(row) || isMoveRow(row)
/** These follow from the duties, and are found anew. */
const goesWithDuties = (row: DayRow) => tellsDuty(row) || row.status === US_VIOLATION

/** Puts the log days of a file in the place of the log's. A day of which the file tells nothing stays. */
export function planRestore(rows: ElogRow[], told: NewElogRow[], restored: Restored): DayPlan {
  const isWhole = restored === 'whole days'
  const replaced = isWhole ? rows : rows.filter(goesWithDuties)
  const copies = byDay(isWhole ? told : told.filter(tellsDuty))
  const deletes = replaced.filter(({ logdate }) => copies.has(logdate))
  const stored = byDay(deletes)
  const inserts = [...copies].flatMap(([day, copy]) => {
    const kept = (stored.get(day) ?? []).flatMap((row) => unknownTo(copy, row, isWhole))
    return kept.length > 0 ? [...withRoomFor(kept, copy), ...kept] : copy
  })
  return { inserts: inserts.map((row) => ({ ...row, uploaded: 0 })), updates: [], deletes }
}

/**
 * What the file doesn't tell of: it was written during the day, or by a database that had lost its beginning. Driving that
 * a backup lacks stays too: only the carrier's office may take that back.
 */
function unknownTo(copy: NewElogRow[], row: ElogRow, isBackup: boolean): DayRow[] {
  const told = copy.filter(isBackup && isRecordedDriving(row) ? isRecordedDriving : isDutyRow)
  if (tellsDuty(row)) return besides(row, told)
  const isTold = told.some(({ starttime, endtime }) => starttime <= row.starttime && row.starttime < endtime)
  return isTold || row.status === CERTIFIED ? [] : [row]
}

/** Such a day is no longer the one that the driver has certified. */
const withRoomFor = (kept: DayRow[], copy: NewElogRow[]): DayRow[] =>
  copy.flatMap((row) => {
    if (tellsDuty(row)) return besides(row, kept.filter(isDutyRow))
    return row.status === CERTIFIED || kept.some((other) => isSameEvent(row, other)) ? [] : [row]
  })

function byDay<Row extends NewElogRow>(rows: Row[]): Map<number, Row[]> {
  const days = new Map<number, Row[]>()
  for (const row of rows) days.set(row.logdate, [])
  for (const row of rows) days.get(row.logdate)!.push(row)
  return days
}
