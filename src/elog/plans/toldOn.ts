// The driver has left a phone that goes on telling what he did there. Back on it, his last word elsewhere counts.
import { dutyUntold } from '../../config/store/settleSettings.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { BY_OFFICE, DRIVING, type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { byStart, type DayRow, tellsTime } from '../rows/dayRows.ts'
import { heardUntil, isAssumed } from '../rows/heard.ts'

/**
 * The carrier's copy ends with the last word that was heard. What the driver had begun by then goes on behind it, for as long as
 * the phone of `ownLog` was still telling a duty from before.
 */
export function toldOn(heard: NewElogRow[], ownLog: DayRow[], now = 0): NewElogRow[] {
  const copy = heard.flatMap((row) => overMidnight(row, heard))
  const last = copy.filter(tellsTime).sort(byStart).at(-1)
  const leftOn = last ? toldOnSince(last, copy, ownLog) : []
  // An old part of his log ends before what the carrier has heard since.
  if (!last || leftOn.length === 0 || leftOn.some((row) => heardUntil(row) > last.endtime)) return copy
  const endtime = Math.max(...leftOn.map((row) => row.endtime))
  // He has ended it here, on the same day: he was at work until then.
  const isEndedHere =
    leftOn.every((row) => row.status === last.status) &&
    ownLog.some((row) => tellsTime(row) && row.starttime === endtime && row.logdate === last.logdate)
  // Else this phone may have been in other hands since.
  const status = isEndedHere ? last.status : dutyUntold(last.status, Math.max(endtime, now) - last.endtime)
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
  const longer = { ...row, endtime, uploaded: heardUntil(row) }
  // The office has told no more than it saw.
  if (status === row.status && row.eventstatus !== BY_OFFICE) return [longer]
  return [row, { ...longer, status, starttime: row.endtime, eventstatus: RECORDED, reason: '' }]
}

/** How the phone's duty from before went on behind this one, which he began elsewhere. */
function toldOnSince(begun: DayRow, copy: DayRow[], ownLog: DayRow[]): DayRow[] {
  const told = ownLog.filter(tellsTime).sort(byStart)
  // Over all midnights in which it went on.
  const begunAt = copy
    .filter((row) => tellsTime(row) && isSameDuty(row, begun))
    .sort(byStart)
    .reduceRight((begin, row) => (row.endtime === begin ? row.starttime : begin), begun.starttime)
  const left = told.findLast(({ starttime }) => starttime <= begunAt)
  if (!left) return []
  const since = told.reduceRight(
    (begin, row) => (row.endtime === begin && row.status === left.status ? row.starttime : begin),
    left.starttime,
  )
  const isBetween = ({ starttime }: DayRow) => since < starttime && starttime < begunAt
  const didOtherwise = copy.some((row) => tellsTime(row) && isBetween(row) && row.status !== left.status)
  if (!didOtherwise && isSameDuty(left, begun)) return []
  // A phone that has nothing from before is new: what it tells since midnight, he has said on it.
  if (left === told[0] && heardUntil(left) <= left.starttime) return []
  // What the phone has only assumed since is no word of his: it may have slept for days.
  const next = told.find(
    (row) => row.starttime > left.starttime && row.status !== left.status && !isAssumed(row),
  )
  return told.filter((row) => row.endtime > begun.endtime && row.starttime < (next?.starttime ?? Infinity))
}

/** With each phone that he takes, a row of another origin begins. */
const isSameDuty = (row: DayRow, other: DayRow) =>
  row.status === other.status && row.eventstatus === other.eventstatus

function byDay(row: NewElogRow): NewElogRow[] {
  const midnight = dayDelta(row.starttime, 1)
  if (row.endtime <= midnight) return [row]
  const rest = { ...row, logdate: midnight, starttime: midnight }
  return [{ ...row, endtime: midnight }, ...byDay(rest)]
}
