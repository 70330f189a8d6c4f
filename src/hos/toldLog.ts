import { dayDelta, setToMidnightTz } from '../core/clock.ts'
import { HOUR, MINUTE } from '../core/units.ts'
import type { DayRow } from '../elog/dayRows.ts'
import { newRow } from '../elog/newRow.ts'
import { DRIVING, type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/elogRow.ts'

const DUTIES: Record<string, number> = { off: OFF_DUTY, sleep: SLEEPER, drive: DRIVING, on: ON_DUTY }

/** A log in the driver's words, from a midnight on: "off 10, drive 5:30, sleep 7". Rows end with their log day. */
export function toldLog(from: number, story: string): ElogRow[] {
  let at = from
  const rows = story.split(',').flatMap((part) => {
    const [duty, length] = part.trim().split(' ')
    const [hours, minutes = '0'] = length.split(':')
    const starttime = at
    at += Number(hours) * HOUR + Number(minutes) * MINUTE
    return byDay({ ...newRow({ status: DUTIES[duty], starttime, endtime: at }), lat: '41.5', lon: '-93.6' })
  })
  return rows.map((row, index) => ({ ...row, rowid: index + 1 }))
}

function byDay(row: DayRow): DayRow[] {
  const nextDay = dayDelta(row.starttime, 1)
  if (row.endtime <= nextDay) return [row]
  const rest = { ...row, starttime: nextDay, logdate: setToMidnightTz(nextDay) }
  return [{ ...row, endtime: nextDay }, ...byDay(rest)]
}
