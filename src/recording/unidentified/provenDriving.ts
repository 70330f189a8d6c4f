// Where driving that the engine's records prove goes into a log day. Recorded driving and special moves in the log stay as they are.

import { HOUR, MINUTE } from '../../core/text/units.ts'
import { roundLastMin, roundNextXMin } from '../../core/time/clock.ts'
import {
  type DayRow,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  outsideOf,
  type Span,
} from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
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

const untoldPart = (span: Span, rows: DayRow[]): Span[] =>
  outsideOf(
    newRow({ status: DRIVING, ...span }),
    rows.filter((row) => isRecordedDriving(row) || isMoveRow(row)),
  ).map(({ starttime, endtime }) => ({ starttime, endtime }))

/**
 * The place of an unidentified stretch in the log. It ends a minute later, if the log goes so far: 10:00-10:20 becomes 10:00-10:21.
 * Undefined if the log has no duty at its start, or driving.
 */
export function placeOfStretch(
  rows: DayRow[],
  { startTime, endTime, assetid }: UnassignedDrive,
): Proven | undefined {
  const duties = rows.filter(isDutyRow)
  const running = duties.find((row) => row.starttime <= startTime && startTime < row.endtime)
  if (!running) return undefined
  const endtime = Math.min(endTime + MINUTE, Math.max(endTime, ...duties.map((row) => row.endtime)))
  const [span] = untoldPart({ starttime: startTime, endtime }, rows)
  return span?.starttime === startTime
    ? { ...span, assetid, city: running.city ?? '', state: running.state ?? '' }
    : undefined
}

export type Drive = { firstMinute: number; lastMinute: number }

/** The drive that began with the first of these records and still goes on. */
export function unbrokenDrive(records: { at: number; isMoving: number }[], now: number): Drive | undefined {
  const stop = records.findIndex(({ isMoving }) => !isMoving)
  const minutes = records.slice(0, stop < 0 ? undefined : stop).map(({ at }) => roundLastMin(at))
  if (minutes.length === 0) return undefined
  // The phone stores only one of two records that lie close together, so a minute may lack its record.
  const lastMinute = minutes.reduce((last, minute) => (minute - last < 3 * MINUTE ? minute : last))
  return lastMinute > minutes[0] && now - lastMinute < 3 * MINUTE
    ? { firstMinute: minutes[0], lastMinute }
    : undefined
}

const FASTEST_MPH = 75

/**
 * Whether the truck drove all the time, but for six minutes at most. 50 miles in 40 minutes: it did. 50 miles in an hour: it may have
 * stood for 20 minutes.
 */
export const hasDrivenOn = (ms: number, miles: number) =>
  ms >= 0 && Math.abs(ms - (miles / FASTEST_MPH) * HOUR) < 6 * MINUTE

type Restart = { endedAt: number; today: number; now: number }

/**
 * The app ended while its driver drove (`endedAt`), and has started again. The start put him On Duty: that row becomes driving. Without
 * such a row, driving fills what today's log lacks of the drive.
 */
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
  return starttime < endtime ? untoldPart({ starttime, endtime }, rows) : []
}
