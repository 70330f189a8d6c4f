import { byStart, type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import { hasNote } from '../../elog/rows/notes.ts'
import { isSpecialExemptionEnabled } from '../../elog/specialExemption.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { routeData } from '../../records/route/routeData.ts'

/** What the running duty carries along: its truck, the odometer where none was read, and the carrier's own exemption. */
export function withRunningNotes(rows: DayRow[]): DayRow[] {
  const running = rows.filter(isDutyRow).sort(byStart).at(-1)
  if (!running) return rows
  const today = rows.filter((row) => isDutyRow(row) && row.logdate === running.logdate).sort(byStart)
  const noted = withOdometers(today).map((row) =>
    row.starttime === running.starttime ? withExemption(inLoggedTruck(row, rows)) : row,
  )
  return [...rows.filter((row) => !today.includes(row)), ...noted]
}

function withOdometers(duties: DayRow[]): DayRow[] {
  const readOf = new Map<number | null, number>()
  return duties.map((row) => {
    const odometer = row.odometer || readOf.get(row.assetid)
    if (!odometer) return row
    readOf.set(row.assetid, odometer)
    return row.odometer ? row : { ...row, odometer }
  })
}

/** Who comes back from another phone works on before the carrier has told this one in which truck. */
function inLoggedTruck(running: DayRow, rows: DayRow[]): DayRow {
  const truck = routeData.routeTractorID
  const before = rows.find(({ endtime, status }) => endtime === running.starttime && status === ON_DUTY)
  if (running.status !== ON_DUTY || running.assetid === truck || before?.assetid !== truck) return running
  return { ...running, assetid: truck, odometer: before.odometer }
}

function withExemption(row: DayRow): DayRow {
  const { specialExemptionDesc } = specialExemption
  if (!isSpecialExemptionEnabled() || hasNote(row.reason, specialExemptionDesc)) return row
  return { ...row, reason: `${row.reason.trim()}|${specialExemptionDesc}|` }
}
