import { byStart, type DayRow, isDutyRow } from '../elog/dayRows.ts'
import { driversText } from '../elog/notes.ts'
import { isSpecialExemptionEnabled } from '../elog/specialExemption.ts'
import { specialExemption } from '../records/specialExemption.ts'

/** What the running duty carries along: the odometer where none was read, and the carrier's own exemption. */
export function withRunningNotes(rows: DayRow[]): DayRow[] {
  const running = rows.filter(isDutyRow).sort(byStart).at(-1)
  if (!running) return rows
  const today = rows.filter((row) => isDutyRow(row) && row.logdate === running.logdate).sort(byStart)
  const noted = withOdometers(today).map((row) =>
    row.starttime === running.starttime ? withExemption(row) : row,
  )
  return [...rows.filter((row) => !today.includes(row)), ...noted]
}

function withOdometers(duties: DayRow[]): DayRow[] {
  let odometer: number | null = null
  return duties.map((row) => {
    odometer = row.odometer || odometer
    return odometer === row.odometer ? row : { ...row, odometer }
  })
}

function withExemption(row: DayRow): DayRow {
  if (!isSpecialExemptionEnabled()) return row
  const reason = `${driversText(row.reason)} |${specialExemption.specialExemptionDesc}|`.trim()
  return { ...row, reason }
}
