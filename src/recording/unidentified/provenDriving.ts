// Where driving that the engine's records prove goes into a log day. It leaves alone what is driving already.

import { HOUR, MINUTE } from '../../core/text/units.ts'
import { roundLastMin, roundNextXMin } from '../../core/time/clock.ts'
import {
  besides,
  type DayRow,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  type Span,
} from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import type { UnassignedDrive } from '../../records/log/unassignedDriving.ts'

/** With the truck's position then, and where it stopped, if that is known. */
export type Proven = Span & {
  city: string
  state: string
  lat?: number
  lon?: number
  stop?: UnassignedDrive['stop']
}

const untold = (span: Span, rows: DayRow[]): Span[] =>
  besides(
    newRow({ status: DRIVING, ...span }),
    rows.filter((row) => isRecordedDriving(row) || isMoveRow(row)),
  ).map(({ starttime, endtime }) => ({ starttime, endtime }))

/** An unidentified stretch and the minute after it, as far as the log goes. Undefined where it doesn't fit in. */
export function placeOfStretch(rows: DayRow[], { startTime, endTime }: UnassignedDrive): Proven | undefined {
  const duties = rows.filter(isDutyRow)
  const running = duties.find((row) => row.starttime <= startTime && startTime < row.endtime)
  if (!running) return undefined
  const endtime = Math.min(endTime + MINUTE, Math.max(endTime, ...duties.map((row) => row.endtime)))
  const [span] = untold({ starttime: startTime, endtime }, rows)
  return span?.starttime === startTime
    ? { ...span, city: running.city ?? '', state: running.state ?? '' }
    : undefined
}

export type Drive = { firstMinute: number; lastMinute: number }

/** The drive that has gone on from the first of these records until now, if there is one. */
export function unbrokenDrive(records: { at: number; isMoving: number }[], now: number): Drive | undefined {
  const stop = records.findIndex(({ isMoving }) => !isMoving)
  const minutes = records.slice(0, stop < 0 ? undefined : stop).map(({ at }) => roundLastMin(at))
  if (minutes.length === 0) return undefined
  // Of two records that lie close together only one is stored.
  const lastMinute = minutes.reduce((last, minute) => (minute - last < 3 * MINUTE ? minute : last))
  return lastMinute > minutes[0] && now - lastMinute < 3 * MINUTE
    ? { firstMinute: minutes[0], lastMinute }
    : undefined
}

const FASTEST_MPH = 75

/** A stop of less than six minutes is driving, too: with a longer one he couldn't have come so far. */
export const hasDrivenOn = (ms: number, miles: number) =>
  ms >= 0 && Math.abs(ms - (miles / FASTEST_MPH) * HOUR) < 6 * MINUTE

type Restart = { endedAt: number; today: number; now: number }

/** The on-duty time that the app's start has made of a drive, or else all of the drive that today's log lacks. */
export function placesOfDrive(
  rows: DayRow[],
  { firstMinute }: Drive,
  { endedAt, today, now }: Restart,
): Span[] {
  const duties = rows.filter(isDutyRow)
  const lastBefore = duties.findLastIndex(({ starttime }) => starttime < endedAt)
  const onDuty = duties.slice(Math.max(0, lastBefore)).findLast(({ status }) => status === ON_DUTY)
  const begin = onDuty?.starttime ?? Math.max(firstMinute - MINUTE, today)
  // The app has seen for itself what the driver did while it still ran.
  const starttime = Math.max(begin, roundLastMin(endedAt))
  const endtime = onDuty?.endtime ?? roundNextXMin(now, 1)
  return starttime < endtime ? untold({ starttime, endtime }, rows) : []
}
