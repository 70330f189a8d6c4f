import { dayDelta, dayHere, setToMidnightTz } from '../../core/time/clock.ts'
import { CERTIFIED } from '../../records/log/elogRow.ts'
import { type DayRow, isDutyOrMove } from './dayRows.ts'
import { goesAgain, timeOf } from './heard.ts'

/** Cuts a row at midnight. Only rows from another home terminal's days cross one. A row without a valid time is left out. */
export function byLogDay(row: DayRow): DayRow[] {
  const { status, starttime, endtime } = row
  if (starttime <= 0 || endtime < starttime) return []
  if (status === CERTIFIED) {
    const logdate = dayHere(starttime)
    // Where the midnight at which the driver signed it lies within the day, it stays. A phone with that home terminal finds it there again.
    const at = Math.max(starttime, logdate)
    return [{ ...(at > starttime ? goesAgain(row) : row), logdate, starttime: at, endtime: at }]
  }
  if (!isDutyOrMove(row)) return [onItsDay(row)]
  const logdate = setToMidnightTz(starttime)
  const midnight = dayDelta(logdate, 1)
  if (endtime <= midnight) return [{ ...row, logdate }]
  // Both halves are sent anew: the server replaces whole days, and would lose one half otherwise.
  const rest = { logdate: midnight, starttime: midnight, endtime: Math.min(endtime, dayDelta(midnight, 1)) }
  return [goesAgain({ ...row, logdate, endtime: midnight }), goesAgain({ ...row, ...rest, rowid: undefined })]
}

/**
 * An event stands on one day only. The row of an inspection begins and ends with its duty: the day is that of the inspection itself, if its
 * time lies within the duty.
 */
function onItsDay(row: DayRow): DayRow {
  const time = timeOf(row)
  const logdate = setToMidnightTz(row.starttime <= time && time < row.endtime ? time : row.starttime)
  const within = (time: number) => Math.min(Math.max(time, logdate), dayDelta(logdate, 1))
  return { ...row, logdate, starttime: within(row.starttime), endtime: within(row.endtime) }
}
