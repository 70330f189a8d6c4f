import { SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import {
  BY_DRIVER,
  DRIVING,
  type Duty,
  FUEL,
  type NewElogRow,
  OFF_DUTY,
  ON_DUTY,
  RECORDED,
  SIXTEEN_HOUR_DAY,
  SLEEPER,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'
import { getAuthority, setAuthority } from '../rows/authority.ts'
import { assumed, following, isAssumed, isSaidByOffice, said, saidAt } from '../rows/claim.ts'
import {
  byStart,
  covers,
  type DayRow,
  hasSpan,
  isAt,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  outsideOf,
  overlap,
  type Span,
  tellsTime,
} from '../rows/dayRows.ts'
import { HEARD, isPartlyHeard } from '../rows/heard.ts'
import { newRow } from '../rows/newRow.ts'
import { hasNote, SHORT_HAUL_16, withNote } from '../rows/notes.ts'
import { coveredBy, dutyUnder } from '../specialMoves.ts'
import { joinRows } from './joinRows.ts'

type Place = Pick<DayRow, 'lat' | 'lon' | 'city' | 'state' | 'citydist'>

/** What the repair must know beside the day's own rows. */
export type Around = {
  day: number
  /** The day is over, so it is filled up to its midnight. */
  isOver: boolean
  /** Where the driver was when the day began. */
  place: Place
  /** Up to when a day without any duty is filled. */
  until: number
  /** The duty with which such a day is filled. */
  duty: Duty
  /** The last duty of an earlier day. */
  before?: DayRow
  assetid: number
  /** Since when the driver has been on his present duty. A hole after that is no loss: the phone slept. `Infinity` if nobody knows. */
  presentSince: number
  /** Time that isn't to be made up: the server tells it in rows that the phone can't read, or the driver is being asked. */
  untold: Span[]
}

/** Makes a day one unbroken run of duties. */
export function repairDay(rows: DayRow[], around: Around): DayRow[] {
  const own = untilMidnight(rows, around)
  const before = withoutOverlaps(own)
  const duties = spreadShortHaul(fillHoles(locateFirst(before, around), around))
  const others = withoutFuelDoubles(own.filter((row) => !isDutyRow(row))).map((row) => overHole(row, before))
  const all = [...duties, ...others.filter((row) => !isWrongMove(row, duties))]
  const repaired = joinRows(all, around.isOver ? isFilledBeside : undefined)
  const misfiled = rows.filter(({ starttime }) => starttime >= dayDelta(around.day, 1))
  return [...withForceOff(repaired, before), ...misfiled]
}

/** Who is in a yard when a hole begins is there until his next duty. An example: his last phone hadn't sent its last minutes. */
function overHole(move: DayRow, duties: DayRow[]): DayRow {
  const next = duties.find(({ endtime }) => endtime > move.endtime)
  return move.status === YARD_MOVE && next
    ? { ...move, endtime: Math.max(move.endtime, next.starttime) }
    : move
}

/**
 * A hole was filled beside a row that the carrier has heard. The carrier's copy may hold what the phone has lost there, and is asked for
 * before the day goes up. Until then the filled time stays a row of its own.
 */
const isFilledBeside = (earlier: DayRow, row: DayRow) =>
  (isAssumed(earlier) && isPartlyHeard(row)) || (isAssumed(row) && isPartlyHeard(earlier))

/** How many ms of the day its duties tell. */
export const timeTold = (rows: DayRow[], around: Around) =>
  withoutOverlaps(untilMidnight(rows, around)).reduce((sum, row) => sum + row.endtime - row.starttime, 0)

function untilMidnight(rows: DayRow[], { day }: Around): DayRow[] {
  const midnight = dayDelta(day, 1)
  return rows
    .filter(({ starttime }) => starttime < midnight)
    .map((row) => ({ ...row, endtime: Math.min(row.endtime, midnight) }))
}

const STRENGTH: Record<number, number> = { [DRIVING]: 3, [ON_DUTY]: 2, [SLEEPER]: 1, [OFF_DUTY]: 0 }

/** Where duties overlap, the stronger one stays, and the weaker one is cut. */
function withoutOverlaps(rows: DayRow[]): DayRow[] {
  const strengthOf = (row: DayRow) => {
    if (isRecordedDriving(row)) return 4
    // Of two rows of the same duty, the one with a special move stays.
    const isUnderMove = rows.some((other) => isMoveRow(other) && hasSpan(row)(other))
    return STRENGTH[row.status] + (isUnderMove ? 0.5 : 0)
  }
  const kept: DayRow[] = []
  for (const row of rows.filter(tellsTime).sort((a, b) => strengthOf(b) - strengthOf(a) || byStart(a, b))) {
    kept.push(...outsideOf(row, kept))
  }
  return kept.sort(byStart)
}

/** If the day's first row has no place, it takes that of the second one, or else the one where the driver was when the day began. */
function locateFirst(duties: DayRow[], { place }: Around): DayRow[] {
  const [first, second] = duties
  if (!first || isLocated(first)) return duties
  const neighbour = [second, place].find((other) => other && isLocated(other))
  if (!neighbour) return duties
  const authority = setAuthority(first.authority, { direction: neighbour.citydist })
  return [{ ...first, ...placeOf(neighbour), authority }, ...duties.slice(1)]
}

const isLocated = ({ lat, lon, city }: Place) => Boolean(Number(lat) && Number(lon) && city)
const placeOf = ({ lat, lon, city, state, citydist }: Place): Place => ({
  lat,
  lon,
  city,
  state,
  citydist,
})

const fillHoles = (duties: DayRow[], around: Around) =>
  withFillers(duties, around).filter(
    (row) => duties.includes(row) || !around.untold.some(({ starttime }) => isAt(starttime)(row)),
  )

/** Fills each hole with the duty before it. After driving that is on duty: nobody drove unrecorded. */
function withFillers(duties: DayRow[], around: Around): DayRow[] {
  const last = duties.at(-1)
  if (!last) return around.until > around.day ? [wholeDay(around)] : []

  const nothing = beginning(around)
  const filled = duties.flatMap((row, index) => {
    const before = duties[index - 1] ?? nothing
    return before.endtime < row.starttime ? [filler(before, row.starttime, row, around), row] : [row]
  })
  const isUnfinished = around.isOver && last.endtime < around.until
  return isUnfinished ? [...filled, filler(last, around.until, last, around)] : filled
}

/** What a day without a first duty begins with: the rest of the day before, or else off duty. */
function beginning({ day, before }: Around): DayRow {
  const row = newRow({ status: OFF_DUTY, starttime: day, endtime: day, uploaded: HEARD })
  if (!before || before.status > SLEEPER) return row
  return following({ ...row, status: before.status }, before)
}

function filler(before: DayRow, until: number, beside: DayRow, around: Around): NewElogRow {
  const { eventstatus, endtime } = before
  const { odometer, assetid } = beside
  const span = { starttime: endtime, endtime: until, ...placeOf(beside), odometer, assetid }
  const isDrive = before.status === DRIVING
  // With the duty and the origin of the row before it, so that `joinRows` can make one row of both.
  const origin = eventstatus === BY_DRIVER && !isDrive ? BY_DRIVER : RECORDED
  const row = newRow({ ...span, status: isDrive ? ON_DUTY : before.status, eventstatus: origin })
  // The carrier has heard the row before the hole, so its copy may hold what the phone has lost here.
  const isLost = around.isOver && isPartlyHeard(before) && endtime <= around.presentSince
  const filled = following(row, before)
  // The office's word counts for its own row only.
  return isLost || isSaidByOffice(before) ? assumed(filled, saidAt(before)) : filled
}

/** Whether the driver's rest of the day before goes on. One that a phone only assumed doesn't: nobody had ended the work before it. */
const isRestGoingOn = ({ duty, before }: Around) =>
  duty <= SLEEPER && duty === before?.status && !isAssumed(before)

function wholeDay(around: Around): NewElogRow {
  const row = newRow({
    status: around.duty,
    starttime: around.day,
    endtime: around.until,
    ...placeOf(around.place),
    odometer: around.before?.assetid === around.assetid ? around.before.odometer : 0,
    assetid: around.assetid,
    forceoff: around.isOver && around.duty === OFF_DUTY ? 1 : 0,
  })
  const isHisWord = isRestGoingOn(around) && around.presentSince <= around.day
  return isHisWord ? said(row, around.presentSince) : assumed(row, around.before && saidAt(around.before))
}

/** `forceoff` lets the server overrule a day. Only a day that is off duty for want of anything better bears it. */
function withForceOff(rows: DayRow[], before: DayRow[]): DayRow[] {
  const [first, second] = rows.filter(isDutyRow)
  if (before.length === 0 && first?.forceoff) return rows.map((row) => ({ ...row, forceoff: 1 }))
  return second ? rows.map((row) => (row.forceoff ? { ...row, forceoff: 0 } : row)) : rows
}

/** The 16-hour exception, claimed in one duty, counts for the whole day. */
function spreadShortHaul(duties: DayRow[]): DayRow[] {
  if (!duties.some(({ reason }) => hasNote(reason, SHORT_HAUL_16))) return duties
  return duties.map((row) => {
    if (getAuthority(row.authority).long16 === SIXTEEN_HOUR_DAY) return row
    const authority = setAuthority(row.authority, { long16: SIXTEEN_HOUR_DAY })
    return { ...row, authority, reason: withNote(row.reason, SHORT_HAUL_16) }
  })
}

/** Of fuel stops within one second, the first stays. */
const withoutFuelDoubles = (rows: DayRow[]) =>
  rows.filter(
    (row, index) => row.status !== FUEL || index === rows.findIndex((other) => isSameFuel(row, other)),
  )

const isSameFuel = (row: DayRow, other: DayRow) =>
  other.status === FUEL && Math.floor(row.starttime / SECOND) === Math.floor(other.starttime / SECOND)

/** A special move that covers no duty of its kind, but touches another: a yard move over off-duty time. */
const isWrongMove = (move: DayRow, duties: DayRow[]) =>
  isMoveRow(move) &&
  coveredBy(move, duties).length === 0 &&
  duties.some((row) => row.status !== dutyUnder(move.status) && (overlap(row, move) || covers(row, move)))
