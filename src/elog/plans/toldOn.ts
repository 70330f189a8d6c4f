// The driver has left a phone that goes on telling what he did there. Back on it, his last word elsewhere counts.
import { dutyUntold } from '../../config/store/settleSettings.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { BY_OFFICE, type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { byStart, type DayRow, tellsTime } from '../rows/dayRows.ts'
import { ASSUMED, heardUntil } from '../rows/heard.ts'

/**
 * The carrier's copy ends with the last word that was heard. What the driver had begun by then goes on behind it, for as long as
 * the phone of `ownLog` was still telling a duty from before.
 */
export function toldOn(copy: NewElogRow[], ownLog: DayRow[], now = 0): NewElogRow[] {
  const last = copy.filter(tellsTime).sort(byStart).at(-1)
  const leftOn = last ? toldOnSince(last, copy, ownLog) : []
  // An old part of his log ends before what the carrier has heard since.
  if (!last || leftOn.length === 0 || leftOn.some((row) => heardUntil(row) > last.endtime)) return copy
  const endtime = Math.max(...leftOn.map((row) => row.endtime))
  // This phone may have been in other hands since.
  const status = dutyUntold(last.status, Math.max(endtime, now) - last.endtime)
  const goesOn = { ...last, endtime, uploaded: heardUntil(last) }
  const next = { ...goesOn, status, starttime: last.endtime, eventstatus: RECORDED, reason: '' }
  // The office has told no more than it saw.
  const told = status === last.status && last.eventstatus !== BY_OFFICE ? [goesOn] : [last, next]
  return [...copy.filter((row) => row !== last), ...told.flatMap(byDay)]
}

/** How the phone's duty from before went on behind this one, which he began elsewhere. */
function toldOnSince(begun: DayRow, copy: DayRow[], ownLog: DayRow[]): DayRow[] {
  const told = ownLog.filter(tellsTime).sort(byStart)
  const left = told.findLast(({ starttime }) => starttime <= begun.starttime)
  if (!left) return []
  const since = told.reduceRight(
    // Over all midnights in which it went on.
    (begin, row) => (row.endtime === begin && row.status === left.status ? row.starttime : begin),
    left.starttime,
  )
  const isBetween = ({ starttime }: DayRow) => since < starttime && starttime < begun.starttime
  const didOtherwise = copy.some((row) => tellsTime(row) && isBetween(row) && row.status !== left.status)
  if (!didOtherwise && isSameDuty(left, begun)) return []
  // A phone that has nothing from before is new: what it tells since midnight, he has said on it.
  if (left === told[0] && heardUntil(left) <= left.starttime) return []
  // What the phone has only assumed since is no word of his: it may have slept for days.
  const next = told.find(
    (row) => row.starttime > left.starttime && row.status !== left.status && !isFilled(row),
  )
  return told.filter((row) => row.endtime > begun.endtime && row.starttime < (next?.starttime ?? Infinity))
}

const isFilled = ({ uploaded }: DayRow) => uploaded === ASSUMED

/** With each phone that he takes, a row of another origin begins. */
const isSameDuty = (row: DayRow, other: DayRow) =>
  row.status === other.status && row.eventstatus === other.eventstatus

function byDay(row: NewElogRow): NewElogRow[] {
  const midnight = dayDelta(row.starttime, 1)
  if (row.endtime <= midnight) return [row]
  const rest = { ...row, logdate: midnight, starttime: midnight }
  return [{ ...row, endtime: midnight }, ...byDay(rest)]
}
