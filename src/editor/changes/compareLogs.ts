// Where the office's version of a log day differs from the driver's.
import type { LogRecord } from '../../backup/log/restoreLog.ts'
import { isDutyRow, isMoveRow } from '../../elog/rows/dayRows.ts'
import { OFF_DUTY, ON_DUTY, PERSONAL_CONVEYANCE, YARD_MOVE } from '../../records/log/elogRow.ts'

export type LoggedDuty = LogRecord & { specialMove?: number }

/** What the other version says of the same time, field by field. */
type Matches = Record<
  | 'itemMatch'
  | 'statusMatch'
  | 'starttimeMatch'
  | 'endtimeMatch'
  | 'citydistMatch'
  | 'cityMatch'
  | 'stateMatch'
  | 'assetidMatch'
  | 'reasonMatch',
  boolean
>
export type ComparedDuty = LoggedDuty & Matches

const DUTY_OF_MOVE: Record<number, number> = { [YARD_MOVE]: ON_DUTY, [PERSONAL_CONVEYANCE]: OFF_DUTY }

/** A special move has a row of its own behind its duty's. Here it is a mark of the duty. */
export function dutiesOf(rows: LogRecord[]): LoggedDuty[] {
  const duties: LoggedDuty[] = []
  for (const row of rows) {
    const last = duties.at(-1)
    if (isDutyRow(row)) duties.push({ ...row })
    else if (last && isMoveRow(row) && last.status === DUTY_OF_MOVE[row.status]) last.specialMove = row.status
  }
  return duties
}

/** The office's version of today ends when it was written. What the driver has done since is no change that it asks for. */
export function until(end: number, duties: LoggedDuty[]): LoggedDuty[] {
  const begun = duties.filter(({ starttime }) => starttime < end)
  return begun.map((duty) => ({ ...duty, endtime: Math.min(duty.endtime, end) }))
}

/** The position and the text of the place don't count: the phone adds them to the office's version by itself. */
export const withMatches = (duties: LoggedDuty[], others: LoggedDuty[]): ComparedDuty[] =>
  duties.map((duty) => {
    const twins = others.filter(({ starttime }) => starttime === duty.starttime)
    const agrees = (name: Counted) => twins.some((twin) => isSame(name, twin, duty))
    return {
      ...duty,
      itemMatch: twins.some((twin) => COUNTED.every((name) => isSame(name, twin, duty))),
      statusMatch: agrees('status'),
      starttimeMatch: twins.length > 0,
      endtimeMatch: agrees('endtime'),
      citydistMatch: twins.some((twin) => isNear(twin, duty)),
      cityMatch: agrees('city'),
      stateMatch: agrees('state'),
      assetidMatch: agrees('assetid'),
      reasonMatch: agrees('reason'),
    }
  })

const COUNTED = ['status', 'endtime', 'city', 'state', 'reason', 'assetid'] as const
type Counted = (typeof COUNTED)[number]

/** The server sends an empty text where the phone holds none. */
const isSame = (name: Counted, one: LoggedDuty, other: LoggedDuty) =>
  (one[name] || '') === (other[name] || '')

/** In degrees. */
const NEAR = 0.1
const isNear = (one: LoggedDuty, other: LoggedDuty) =>
  Math.abs(Number(one.lat) - Number(other.lat)) < NEAR && Math.abs(Number(one.lon) - Number(other.lon)) < NEAR
