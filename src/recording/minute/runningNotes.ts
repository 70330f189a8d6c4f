import { byStart, type DayRow, isDutyOrMove, lastDuty } from '../../elog/rows/dayRows.ts'
import { hasNote } from '../../elog/rows/notes.ts'
import { isSpecialExemptionEnabled } from '../../elog/specialExemption.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { routeData } from '../../records/route/routeData.ts'

/** Gives the running duty its truck, a missing odometer, and the carrier's own exemption. */
export function withRunningNotes(rows: DayRow[]): DayRow[] {
  const running = lastDuty(rows)
  if (!running) return rows
  const noted = withExemption(inLoggedTruck(running, rows))
  return withReadings(rows.toSorted(byStart).map((row) => (row === running ? noted : row)))
}

/**
 * A driver who comes from another phone begins here before the carrier has named his truck. He goes on in that of his duty there, whichever he
 * takes next.
 */
function inLoggedTruck(running: DayRow, rows: DayRow[]): DayRow {
  const truck = routeData.routeTractorID
  const before = rows.find(
    ({ endtime, status }) => endtime === running.starttime && status === running.status,
  )
  if (running.assetid === truck || !before?.assetid) return running
  const isOpen = !running.assetid || before.assetid === truck
  return isOpen ? { ...running, assetid: before.assetid, odometer: before.odometer } : running
}

function withExemption(row: DayRow): DayRow {
  const { specialExemptionDesc } = specialExemption
  if (!isSpecialExemptionEnabled() || hasNote(row.reason, specialExemptionDesc)) return row
  return { ...row, reason: `${row.reason.trim()}|${specialExemptionDesc}|` }
}

/** Fills missing odometers with the last one of the same truck. */
function withReadings(rows: DayRow[]): DayRow[] {
  const readOf = new Map<number | null, number>()
  return rows.map((row) => {
    if (!isDutyOrMove(row)) return row
    const odometer = row.odometer || readOf.get(row.assetid)
    if (!odometer) return row
    readOf.set(row.assetid, odometer)
    return { ...row, odometer }
  })
}
