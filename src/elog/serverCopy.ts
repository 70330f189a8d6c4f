// What the server's answer makes of a log day that was sent. The driver may have gone on with it meanwhile.

import { getPeopleID } from '../config/signIn.ts'
import { BY_DRIVER, type ElogRow, type NewElogRow } from '../records/log/elogRow.ts'
import { changeDay, type DayChange, IN_STEP_WITH_SERVER, NO_CHANGE, TAKEN_FROM_SERVER } from './changeDay.ts'
import { unansweredUntil } from './joinedLog.ts'
import { isOffices, planJoin } from './plans/joinDay.ts'
import type { Known, Source } from './plans/joinDuties.ts'
import { type DayPlan, isSameRow, overlap, planTo, tellsTime } from './rows/dayRows.ts'
import { goesAgain, HEARD, heardOf, isSameEvent, UNHEARD } from './rows/heard.ts'
import { driversText } from './rows/notes.ts'

/** The server took the day: what still stands as it was sent needs no further upload. */
export const markSent = (day: number, sent: ElogRow[]): Promise<DayChange> =>
  changeDay(day, (rows) => planSent(rows, sent), IN_STEP_WITH_SERVER)

/** The server knows more of the day than the phone, or the office has changed it. What it hadn't heard of by then stays. */
export const takeServerDay = (
  day: number,
  sent: ElogRow[],
  copy: NewElogRow[],
  source: Source = 'office',
): Promise<DayChange> =>
  changeDay(
    day,
    (rows, agreed) =>
      planServerDay(rows, sent, copy, { source, agreed, sentUntil: unansweredUntil(getPeopleID(), day) }),
    TAKEN_FROM_SERVER,
  )

/** Whether the server's copy tells a duty of the office's that the phone has never held. */
export const hasOfficesNews = (rows: ElogRow[], copy: NewElogRow[]) =>
  copy
    .filter(isOffices)
    .some((told) =>
      rows
        .filter((row) => tellsTime(row) && overlap(row, told))
        .some((row) => !isKnownAs(told, row) && !isCorrection(row)),
    )

const isKnownAs = (told: NewElogRow, row: ElogRow) =>
  isOffices(row) && row.status === told.status && driversText(row.reason) === driversText(told.reason)

/** The driver has changed that time since, and the server hasn't heard so. */
const isCorrection = ({ eventstatus, uploaded }: ElogRow) => eventstatus === BY_DRIVER && uploaded === UNHEARD

function planSent(rows: ElogRow[], sent: ElogRow[]): DayPlan {
  const told = sent.map((row) => ({ ...row, uploaded: HEARD }))
  // Of what was taken away meanwhile the server hears only when the day goes whole once more.
  const isStanding = removedFrom(rows, sent).length === 0
  const marked = rows.map((row) => {
    const isSent = isStanding && sent.some((other) => other.rowid === row.rowid && isSameRow(row, other))
    return isSent ? { ...row, uploaded: HEARD, forceoff: 0 } : { ...row, uploaded: heardOf(row, told) }
  })
  return { ...planTo(rows, marked), agreed: told }
}

function planServerDay(rows: ElogRow[], sent: ElogRow[], copy: NewElogRow[], known: Known): DayPlan {
  if (copy.length === 0) return NO_CHANGE
  const removed = removedFrom(rows, sent)
  const left = copy.filter((row) => !removed.some((other) => isSameEvent(row, other)))
  const plan = planJoin(rows, removed.length > 0 ? left.map(goesAgain) : left, known)
  return { ...plan, agreed: copy }
}

/** A new row may have taken the number of one. */
const removedFrom = (rows: ElogRow[], sent: ElogRow[]) =>
  sent.filter(({ rowid, status }) => !rows.some((row) => row.rowid === rowid && row.status === status))
