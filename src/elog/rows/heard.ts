// What the carrier has heard of a log row, in its column `uploaded`: 1 the row as it stands, 0 nothing. Any later number is the
// instant up to which that is heard: the row has changed or gone on since, and goes up again.
import { instant } from '../../server/reader.ts'
import { type DayRow, isAt, lasts } from './dayRows.ts'

export const UNHEARD = 0
export const HEARD = 1
/** Of a signature that may be older than what the office has changed: the carrier's answer to the next upload tells. */
export const UNSURE = -1

type Told = Pick<DayRow, 'uploaded' | 'endtime'>

/** It goes with the next upload. In SQL: `uploaded <> 1`. */
export const isWaiting = ({ uploaded }: Pick<DayRow, 'uploaded'>) => uploaded !== HEARD

export const heardUntil = ({ uploaded, endtime }: Told) =>
  uploaded === HEARD ? endtime : Math.min(uploaded, endtime)

/** The row as far as the carrier has heard it. */
export const heardPart = (row: DayRow): DayRow[] => {
  const endtime = heardUntil(row)
  return endtime > row.starttime || (endtime === row.starttime && !lasts(row)) ? [{ ...row, endtime }] : []
}

/** Heard as it stands, and goes all the same. */
export const goesAgain = <Row extends Told>(row: Row): Row =>
  row.uploaded === HEARD ? { ...row, uploaded: row.endtime } : row

/** What the carrier has heard of a row that was made of these. */
export function heardOf(row: DayRow, before: DayRow[]): number {
  const known = before.find((other) => tellsBeginning(other, row))
  if (!known) return UNHEARD
  const until = heardUntil(known)
  // It may have gone up in several rows.
  if (row.starttime < until && until < row.endtime)
    return Math.max(until, heardOf({ ...row, starttime: until }, before))
  return until > row.starttime || (until > 0 && !lasts(row)) ? Math.min(until, row.endtime) : UNHEARD
}

export const tellsBeginning = (told: DayRow, row: DayRow) =>
  lasts(row) ? told.status === row.status && isAt(row.starttime)(told) : isSameEvent(told, row)

/** The same event of a driver's day, however often it was told. An inspection's row has the bounds of its duty, and a time of its own. */
export const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status &&
  timeOf(row) === timeOf(other) &&
  (row.inspectionassetid || 0) === (other.inspectionassetid || 0) &&
  (row.violation || '') === (other.violation || '')

export const timeOf = ({ inspectiontime, starttime }: DayRow) => instant(inspectiontime) ?? starttime
