// What the server's answer makes of a log day that was sent. The driver may have gone on with it meanwhile.

import { readAgreedFrom } from '../config/agreed.ts'
import type { ElogRow, NewElogRow } from '../records/log/elogRow.ts'
import { changeDay, type DayChange, IN_STEP_WITH_SERVER, NO_CHANGE, TAKEN_FROM_SERVER } from './changeDay.ts'
import { planJoin } from './plans/joinDay.ts'
import type { Known, Source } from './plans/joinDuties.ts'
import { planLostAnswer } from './plans/lostAnswer.ts'
import { type DayPlan, type DayRow, isDutyRow, isSameRow, planTo, tellsTime } from './rows/dayRows.ts'
import { goesAgain, HEARD, heardOf, isSameEvent } from './rows/heard.ts'

/** The server took the day: what still stands as it was sent needs no further upload. */
export const markSent = (day: number, sent: ElogRow[]): Promise<DayChange> =>
  changeDay(day, (rows) => planSent(rows, sent), IN_STEP_WITH_SERVER)

/** The server has heard that a clock had run ahead to that day. Until it comes, there is nothing more to tell of it. */
export const dropEmptyDay = (day: number): Promise<DayChange> =>
  changeDay(day, withoutEmptyDay, { ...IN_STEP_WITH_SERVER, once: true })

const withoutEmptyDay = (rows: ElogRow[]): DayPlan => ({
  ...NO_CHANGE,
  deletes: rows.filter((row) => isDutyRow(row) && !tellsTime(row) && row.uploaded === HEARD),
})

/** The server knows more of the day than the phone, or the office has changed it. What it hadn't heard of by then stays. */
export const takeServerDay = (
  day: number,
  sent: ElogRow[],
  copy: NewElogRow[],
  source: Source = 'office',
): Promise<DayChange> =>
  changeDay(day, (rows, agreed) => planServerDay(rows, sent, copy, { source, agreed }), TAKEN_FROM_SERVER)

/**
 * The answer to the day's last upload got lost. What the server repeats of it is heard, and what the driver has taken back of
 * that since is his change. False when the phone couldn't store it.
 */
export async function takeLostAnswer(driver: number, day: number, copy: NewElogRow[]): Promise<boolean> {
  const read = await readAgreedFrom<DayRow[]>('sent', driver, day, day)
  const [sent] = read.ok ? read.value : []
  if (!sent) return read.ok
  const outcome = await changeDay(
    day,
    (rows, agreed) => planLostAnswer(rows, copy, { sent: sent.copy, agreed }),
    { ...TAKEN_FROM_SERVER, once: true },
  )
  return outcome !== 'failed'
}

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
