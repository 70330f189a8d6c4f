// What the carrier has heard of a log row, in its column `uploaded`: 0 nothing, 1 the row as it stands. Any later number is
// the instant up to which he has heard it: it has changed or gone on since, and goes to him again.
import { type DayRow, isDutyRow, isMoveRow } from './dayRows.ts'

export const UNHEARD = 0
export const HEARD = 1

type Told = Pick<DayRow, 'uploaded' | 'endtime'>

/** It goes with the next upload. In SQL: `uploaded <> 1`. */
export const isWaiting = ({ uploaded }: Pick<DayRow, 'uploaded'>) => uploaded !== HEARD

export const heardUntil = ({ uploaded, endtime }: Told) =>
  uploaded === HEARD ? endtime : Math.min(uploaded, endtime)

/** Heard as it stands, and goes all the same. */
export const goesAgain = <Row extends Told>(row: Row): Row =>
  row.uploaded === HEARD ? { ...row, uploaded: row.endtime } : row

/** How much of a changed row the carrier has heard, if he was told these. */
export function heardOf(row: DayRow, told: DayRow[]): number {
  const known = told.find((other) => other.uploaded !== UNHEARD && tellsBeginning(other, row))
  return known ? Math.min(heardUntil(known), row.endtime) : UNHEARD
}

const tellsBeginning = (told: DayRow, row: DayRow) =>
  told.status === row.status &&
  (isDutyRow(row) || isMoveRow(row)
    ? told.starttime <= row.starttime && row.starttime < heardUntil(told)
    : isSameEvent(told, row))

/** The same event of a driver's day, however often it was told. An inspection's row has the bounds of its duty, and a time of its own. */
export const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status &&
  timeOf(row) === timeOf(other) &&
  (row.inspectionassetid || 0) === (other.inspectionassetid || 0) &&
  (row.violation || '') === (other.violation || '')

const timeOf = ({ inspectiontime, starttime }: DayRow) => Number(inspectiontime) || starttime
