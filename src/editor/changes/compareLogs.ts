// Compares the office's version of a log day with the driver's.
import type { LogRecord } from '../../backup/log/restoreLog.ts'
import { isDutyRow, isMoveRow } from '../../elog/rows/dayRows.ts'
import { OFF_DUTY, ON_DUTY, PERSONAL_CONVEYANCE, YARD_MOVE } from '../../records/log/elogRow.ts'

export type LoggedDuty = LogRecord & { specialMove?: number }

/** For each field: whether the other version's duty of the same time has the same value. */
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

/** The log stores a special move, as a yard move, in a row after its duty. Here both are one entry. */
export function dutiesOf(rows: LogRecord[]): LoggedDuty[] {
  const duties: LoggedDuty[] = []
  for (const row of rows) {
    const last = duties.at(-1)
    if (isDutyRow(row)) duties.push({ ...row })
    else if (last && isMoveRow(row) && last.status === DUTY_OF_MOVE[row.status]) last.specialMove = row.status
  }
  return duties
}

/** Cuts today where the office's version ends. The office wrote it at 10:00, and doesn't ask the driver to remove what came later. */
export function until(end: number, duties: LoggedDuty[]): LoggedDuty[] {
  const begun = duties.filter(({ starttime }) => starttime < end)
  return begun.map((duty) => ({ ...duty, endtime: Math.min(duty.endtime, end) }))
}

/** Marks what differs from `others`. Positions and names of places aren't compared: the phone has added them to the office's version. */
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

/** The server has an empty text where the phone has null. */
const isSame = (name: Counted, one: LoggedDuty, other: LoggedDuty) =>
  (one[name] || '') === (other[name] || '')

/** In degrees. */
const NEAR = 0.1
const isNear = (one: LoggedDuty, other: LoggedDuty) =>
  Math.abs(Number(one.lat) - Number(other.lat)) < NEAR && Math.abs(Number(one.lon) - Number(other.lon)) < NEAR
