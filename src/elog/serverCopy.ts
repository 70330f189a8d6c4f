// Takes in the server's answer to an upload of a log day. The driver may have changed the day meanwhile.

import { readAgreedFrom } from '../config/agreed.ts'
import type { ElogRow, NewElogRow } from '../records/log/elogRow.ts'
import { changeDay, type DayChange, IN_STEP_WITH_SERVER, NO_CHANGE, TAKEN_FROM_SERVER } from './changeDay.ts'
import { planJoin } from './plans/joinDay.ts'
import type { Known, Source } from './plans/joinDuties.ts'
import { planLostAnswer } from './plans/lostAnswer.ts'
import { type DayPlan, type DayRow, isSameRow, planTo } from './rows/dayRows.ts'
import { goesAgain, HEARD, heardOf, isSameEvent } from './rows/heard.ts'

/** The server has taken the day. Rows that are still as they were `sent` need no further upload. */
export const markSent = (day: number, sent: ElogRow[]): Promise<DayChange> =>
  changeDay(day, (rows) => planSent(rows, sent), IN_STEP_WITH_SERVER)

/** The server's answer is its own version of the day. It is joined to the phone's: what the server hadn't heard of stays. */
export const takeServerDay = (
  day: number,
  sent: ElogRow[],
  copy: NewElogRow[],
  source: Source = 'office',
): Promise<DayChange> =>
  changeDay(day, (rows, agreed) => planServerDay(rows, sent, copy, { source, agreed }), TAKEN_FROM_SERVER)

/** The answer to the day's last upload got lost: `copy` shows what has arrived. False if the phone couldn't store that. */
export async function takeLostAnswer(driver: number, day: number, copy: NewElogRow[]): Promise<boolean> {
  const read = await readAgreedFrom<DayRow[]>('sent', driver, day, day)
  const [sent] = read.ok ? read.value : []
  if (!sent) return read.ok
  const outcome = await changeDay(day, (rows) => planLostAnswer(rows, copy, sent.copy), {
    ...TAKEN_FROM_SERVER,
    once: true,
  })
  return outcome !== 'failed'
}

function planSent(rows: ElogRow[], sent: ElogRow[]): DayPlan {
  const heard = sent.map((row) => ({ ...row, uploaded: HEARD }))
  // The driver has deleted a sent row meanwhile: the server hears of that only if the whole day goes up again.
  const isStanding = removedFrom(rows, sent).length === 0
  const marked = rows.map((row) => {
    const isSent = isStanding && sent.some((other) => other.rowid === row.rowid && isSameRow(row, other))
    return isSent ? { ...row, uploaded: HEARD, forceoff: 0 } : { ...row, uploaded: heardOf(row, heard) }
  })
  return { ...planTo(rows, marked), agreed: heard }
}

function planServerDay(rows: ElogRow[], sent: ElogRow[], copy: NewElogRow[], known: Known): DayPlan {
  if (copy.length === 0) return NO_CHANGE
  const removed = removedFrom(rows, sent)
  const left = copy.filter((row) => !removed.some((other) => isSameEvent(row, other)))
  const plan = planJoin(rows, removed.length > 0 ? left.map(goesAgain) : left, known)
  return { ...plan, agreed: copy }
}

/** The sent rows that have been deleted since. A new row may have got the `rowid` of one: its status tells them apart. */
const removedFrom = (rows: ElogRow[], sent: ElogRow[]) =>
  sent.filter(({ rowid, status }) => !rows.some((row) => row.rowid === rowid && row.status === status))
