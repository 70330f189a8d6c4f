// The answer to an upload got lost: the carrier's copy shows how much of it has arrived.
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import {
  besides,
  covers,
  type DayPlan,
  type DayRow,
  isMoveRow,
  lasts,
  planTo,
  tellsTime,
} from '../rows/dayRows.ts'
import { HEARD, heardOf, heardPart, heardUntil, isSameEvent, tellsBeginning } from '../rows/heard.ts'
import { isOffices } from './joinDay.ts'
import { isSaidAlike } from './joinSaid.ts'

type Told = {
  /** The day as it went up last. */
  sent: DayRow[]
  /** The day as the carrier had it before. */
  agreed?: DayRow[]
}

/** Of the rows only their marks change: all of them go up again. */
export function planLostAnswer(rows: ElogRow[], copy: NewElogRow[], { sent, agreed }: Told): DayPlan {
  const before = agreed ?? rows.flatMap(heardPart)
  const heard = sent.flatMap((row) => repeatedIn(copy, row, before))
  const isReplaced = (row: DayRow) => !lasts(row) && heard.some((other) => isSameEvent(row, other))
  const spansLike = (row: DayRow) =>
    heard.filter((other) => lasts(other) && isMoveRow(other) === isMoveRow(row))
  const left = before.filter((row) => !isReplaced(row)).flatMap((row) => besides(row, spansLike(row)))
  const marked = rows.map((row) => {
    const until = heardOf(row, heard)
    const isNews = row.uploaded !== HEARD && until > heardUntil(row)
    return isNews ? { ...row, uploaded: until } : row
  })
  return { ...planTo(rows, marked), agreed: [...left, ...heard] }
}

/** The row as far as it has arrived, if the carrier knew less before. */
function repeatedIn(copy: DayRow[], row: DayRow, before: DayRow[]): DayRow[] {
  const told = copy.find((other) => tellsBeginning(other, row) && (isOffices(other) || !isOffices(row)))
  // Where the office has changed a duty in just this time, it was this one.
  const arrived = told ?? copy.find((other) => isOfficesFor(row, other) && !before.some(isToldAs(other)))
  if (!arrived || !isWholeIn(copy, row)) return []
  const { starttime, eventstatus } = row
  const endtime = lasts(row) ? Math.min(arrived.endtime, row.endtime) : row.endtime
  const known = before.find((other) => tellsBeginning(other, row))
  // Where the carrier says something else of it, that may not have arrived.
  const said = known && !isSaidAlike(arrived, row) ? { ...known, starttime, eventstatus } : row
  const heard = { ...said, endtime, uploaded: HEARD }
  const isKnown = known?.eventstatus === eventstatus && covers(known, heard) && isSaidAlike(known, heard)
  return isKnown ? [] : [heard]
}

/** A part of it is another phone's word, that begins alike: this one may never have been heard. */
const isWholeIn = (copy: DayRow[], row: DayRow) =>
  !lasts(row) ||
  besides(
    row,
    copy.filter((other) => lasts(other) && (other.status === row.status || isOffices(other))),
  ).length === 0

const isOfficesFor = (row: DayRow, other: DayRow) =>
  tellsTime(row) && isOffices(other) && other.starttime === row.starttime && other.endtime <= row.endtime

const isToldAs = (told: DayRow) => (row: DayRow) => isOffices(row) && tellsBeginning(row, told)
