// The driver has left a phone that goes on telling what he did there. Back on it, his last word elsewhere counts.
import { dayDelta } from '../../core/time/clock.ts'
import { DRIVING, type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { assumed, isAnswer, isSaidByOffice, saidAt } from '../rows/claim.ts'
import { byStart, type DayRow, tellsTime } from '../rows/dayRows.ts'
import { heardUntil, UNHEARD } from '../rows/heard.ts'

/**
 * The carrier's copy ends with the last word that was heard. What the driver had said by then goes on behind it, for as long as the
 * phone of `ownLog` was only going on with an older word.
 */
export function toldOn(heard: NewElogRow[], ownLog: DayRow[], now = 0): NewElogRow[] {
  const copy = heard.flatMap((row) => overMidnight(row, heard))
  const last = copy.filter(tellsTime).sort(byStart).at(-1)
  if (!last) return copy
  const behind = ownLog.filter((row) => tellsTime(row) && row.endtime > last.endtime).sort(byStart)
  const next = behind.findIndex((row) => saidAt(row) >= saidAt(last) || isAnswer(row))
  const leftOn = next < 0 ? behind : behind.slice(0, next)
  if (leftOn.length === 0) return copy
  const endtime = Math.max(...leftOn.map((row) => row.endtime))
  // He has ended it here, on the same day: he was at work until then.
  const isEndedHere =
    behind[next]?.logdate === last.logdate && leftOn.every(({ status }) => status === last.status)
  const status = isEndedHere ? last.status : untold(last, Math.max(endtime, now)).status
  return [...copy.filter((row) => row !== last), ...goesOn(last, endtime, status).flatMap(byDay)]
}

/** Each day goes up by itself: the carrier may have heard how this duty went on after midnight, and not how it went on before. */
function overMidnight(row: NewElogRow, heard: NewElogRow[]): NewElogRow[] {
  const midnight = dayDelta(row.logdate, 1)
  const isGoingOn = heard.some(
    (next) => tellsTime(next) && next.starttime === midnight && next.status === row.status,
  )
  const isLast = !heard.some(
    (next) => tellsTime(next) && row.starttime < next.starttime && next.starttime < midnight,
  )
  return tellsTime(row) && row.status !== DRIVING && row.endtime < midnight && isLast && isGoingOn
    ? goesOn(row, midnight)
    : [row]
}

function goesOn(row: NewElogRow, endtime: number, status = row.status): NewElogRow[] {
  // The office has told no more than it saw.
  if (status === row.status && !isSaidByOffice(row)) return [{ ...row, endtime, uploaded: heardUntil(row) }]
  const rest = {
    ...row,
    status,
    starttime: row.endtime,
    endtime,
    uploaded: UNHEARD,
    eventstatus: RECORDED,
    reason: '',
  }
  return [row, assumed(rest, saidAt(row))]
}

function byDay(row: NewElogRow): NewElogRow[] {
  const midnight = dayDelta(row.starttime, 1)
  if (row.endtime <= midnight) return [row]
  const rest = { ...row, logdate: midnight, starttime: midnight }
  return [{ ...row, endtime: midnight }, ...byDay(rest)]
}
