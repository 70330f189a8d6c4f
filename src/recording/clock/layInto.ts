// Puts late duties into a log that has other duties at their time. They were made while the phone's clock was wrong.
import { dayDelta } from '../../core/time/clock.ts'
import {
  byStart,
  certifiedDays,
  clearSpan,
  type DayRow,
  isDutyRow,
  outsideOf,
  type Span,
} from '../../elog/rows/dayRows.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { byDays } from '../minute/runningDuty.ts'

/**
 * The log's driving and its certified days stay. Late driving keeps its length: if it was from 9:00 to 9:30, and the log has driving from
 * 9:20 on, it goes to 8:50-9:20.
 */
export function layInto(log: DayRow[], late: DayRow[]): DayRow[] {
  const duties = late
    .filter((row) => isDutyRow(row) && !isDriving(row))
    .flatMap((row) => outsideOf(row, taken(log)))
  const moves = late.filter((row) => !isDutyRow(row)).flatMap((row) => outsideOf(row, taken(log)))
  const withOthers = [...duties.reduce(lay, log), ...moves.flatMap(byDays)]
  return late
    .filter(isDriving)
    .reduce((rows, drive) => inFreeTime(drive, taken(rows)).reduce(lay, rows), withOthers)
}

const isDriving = ({ status }: DayRow) => status === DRIVING

const taken = (rows: DayRow[]): Span[] => [
  ...rows.filter(isDriving),
  ...[...certifiedDays(rows)].map((day) => ({ starttime: day, endtime: dayDelta(day, 1) })),
]

const lay = (rows: DayRow[], duty: DayRow) => [...clearSpan(rows, duty), ...byDays(duty)]

function inFreeTime(drive: DayRow, spans: Span[]): DayRow[] {
  const gaps = outsideOf({ ...drive, starttime: 0 }, spans).sort(byStart)
  const pieces: DayRow[] = []
  let left = drive.endtime - drive.starttime
  for (const gap of gaps.reverse()) {
    const length = Math.min(left, gap.endtime - gap.starttime)
    if (length > 0) pieces.push({ ...gap, starttime: gap.endtime - length })
    left -= length
  }
  return pieces
}
