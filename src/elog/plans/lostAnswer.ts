// The phone sent a log day, and the carrier's answer got lost. The carrier's copy of the day, downloaded later, shows which of the sent
// rows have arrived. An example: the phone sent on duty 7-9, and has deleted it since. If the copy has on duty 7-9, it arrived, and the
// carrier must hear of the deletion. If the copy lacks it, there is nothing to take back.
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import {
  covers,
  type DayPlan,
  type DayRow,
  isDutyOrMove,
  isMoveRow,
  outsideOf,
  planTo,
  tellsTime,
} from '../rows/dayRows.ts'
import { HEARD, heardOf, heardPart, heardUntil, isSameEvent, tellsBeginning } from '../rows/heard.ts'
import { isOffices } from './joinDay.ts'
import { isSaidAlike } from './joinSaid.ts'

type LastUpload = {
  /** The day as it went up last. */
  sent: DayRow[]
  /** The day as the carrier had it before. */
  agreed?: DayRow[]
}

/** Changes nothing in the rows but `uploaded`, and notes what phone and carrier agree on by now. */
export function planLostAnswer(rows: ElogRow[], copy: NewElogRow[], { sent, agreed }: LastUpload): DayPlan {
  const before = agreed ?? rows.flatMap(heardPart)
  const heard = sent.flatMap((row) => repeatedIn(copy, row, before))
  const isReplaced = (row: DayRow) => !isDutyOrMove(row) && heard.some((other) => isSameEvent(row, other))
  const spansLike = (row: DayRow) =>
    heard.filter((other) => isDutyOrMove(other) && isMoveRow(other) === isMoveRow(row))
  const left = before.filter((row) => !isReplaced(row)).flatMap((row) => outsideOf(row, spansLike(row)))
  const marked = rows.map((row) => {
    const until = heardOf(row, heard)
    return until > heardUntil(row) ? { ...row, uploaded: until } : row
  })
  return { ...planTo(rows, marked), agreed: [...left, ...heard] }
}

/** The sent row as far as it has arrived. Empty if it hasn't, or if the carrier knew as much before. */
function repeatedIn(copy: DayRow[], row: DayRow, before: DayRow[]): DayRow[] {
  const sameDuty = copy.find((other) => tellsBeginning(other, row) && (isOffices(other) || !isOffices(row)))
  // The office may have made another duty of the row. It has, if its new duty begins with the sent row and ends within it.
  const arrived = sameDuty ?? copy.find((other) => isOfficesFor(row, other) && !before.some(isToldAs(other)))
  if (!arrived || !isWholeIn(copy, row)) return []
  const { starttime, eventstatus } = row
  const endtime = isDutyOrMove(row) ? Math.min(arrived.endtime, row.endtime) : row.endtime
  const known = before.find((other) => tellsBeginning(other, row))
  // The copy has another note or truck than was sent: those may not have arrived, so the earlier ones stay agreed.
  const said = known && !isSaidAlike(arrived, row) ? { ...known, starttime, eventstatus } : row
  const heard = { ...said, endtime, uploaded: HEARD }
  const isKnown = known?.eventstatus === eventstatus && covers(known, heard) && isSaidAlike(known, heard)
  return isKnown ? [] : [heard]
}

/** Whether the copy tells all of the sent row. If it tells only a part, the driver may have told that with another phone. */
const isWholeIn = (copy: DayRow[], row: DayRow) =>
  !isDutyOrMove(row) ||
  outsideOf(
    row,
    copy.filter((other) => isDutyOrMove(other) && (other.status === row.status || isOffices(other))),
  ).length === 0

const isOfficesFor = (row: DayRow, other: DayRow) =>
  tellsTime(row) && isOffices(other) && other.starttime === row.starttime && other.endtime <= row.endtime

const isToldAs = (other: DayRow) => (row: DayRow) => isOffices(row) && tellsBeginning(row, other)
