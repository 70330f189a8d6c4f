// How much of a log row the carrier has heard, by the column `uploaded`. 1: the whole row. 0: nothing. Any greater number is an instant:
// the carrier has heard the row up to then. The row has changed or gone on since, and goes up again.
import { instant } from '../../server/reader.ts'
import { type DayRow, isAt, isDutyOrMove } from './dayRows.ts'

export const UNHEARD = 0
export const HEARD = 1
/** Of a signature: the office has changed the day, maybe after it. The answer to the next upload tells whether the signature counts. */
export const UNSURE = -1

type Sent = Pick<DayRow, 'uploaded' | 'endtime'>

/** The row goes with the next upload. */
export const isWaiting = ({ uploaded }: Pick<DayRow, 'uploaded'>) => uploaded !== HEARD
/** The same in SQL. */
export const IS_WAITING = `uploaded <> ${HEARD}`

/** The carrier has heard the row, or a part of it. */
export const isPartlyHeard = ({ uploaded }: Pick<DayRow, 'uploaded'>) => uploaded > UNHEARD

export const heardUntil = ({ uploaded, endtime }: Sent) =>
  uploaded === HEARD ? endtime : Math.min(uploaded, endtime)

/** The row up to where the carrier has heard it, if it has heard any of it. */
export const heardPart = (row: DayRow): DayRow[] => {
  const endtime = heardUntil(row)
  return endtime > row.starttime || (endtime === row.starttime && !isDutyOrMove(row))
    ? [{ ...row, endtime }]
    : []
}

/** Puts a row that the carrier has heard into the next upload. */
export const goesAgain = <Row extends Sent>(row: Row): Row =>
  row.uploaded === HEARD ? { ...row, uploaded: row.endtime } : row

/** `uploaded` for a row that was made of the rows `before`. */
export function heardOf(row: DayRow, before: DayRow[]): number {
  const known = before.find((other) => tellsBeginning(other, row))
  if (!known) return UNHEARD
  const until = heardUntil(known)
  // The carrier may have heard it as several rows: on duty 7-8 and 8-9, now one row 7-10, is heard until 9.
  if (row.starttime < until && until < row.endtime)
    return Math.max(until, heardOf({ ...row, starttime: until }, before))
  return until > row.starttime || (until > 0 && !isDutyOrMove(row)) ? Math.min(until, row.endtime) : UNHEARD
}

/** Whether `other` tells at `row`'s beginning what `row` tells: the same duty, or the same event. */
export const tellsBeginning = (other: DayRow, row: DayRow) =>
  isDutyOrMove(row) ? other.status === row.status && isAt(row.starttime)(other) : isSameEvent(other, row)

/** The same event, told twice. An inspection's row begins and ends with its duty: when it was done, `inspectiontime` tells. */
export const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status &&
  timeOf(row) === timeOf(other) &&
  (row.inspectionassetid || 0) === (other.inspectionassetid || 0) &&
  (row.violation || '') === (other.violation || '')

export const timeOf = ({ inspectiontime, starttime }: DayRow) => instant(inspectiontime) ?? starttime
