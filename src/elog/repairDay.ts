import { dayDelta } from '../core/clock.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { DRIVING, type Duty, FUEL, type NewElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../records/elogRow.ts'
import { getAuthority, setAuthority } from './authority.ts'
import {
  besides,
  byStart,
  type DayRow,
  hasSpan,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  overlap,
} from './dayRows.ts'
import { joinRows } from './joinRows.ts'
import { newRow } from './newRow.ts'
import { hasNote, SHORT_HAUL_16, withNote } from './notes.ts'
import { coveredBy, dutyUnder } from './specialMoves.ts'

type Place = Pick<DayRow, 'lat' | 'lon' | 'city' | 'state' | 'citydist'>

/** What the rows of a log day don't tell about it. */
export type Around = {
  day: number
  /** Where the driver was when it began. */
  place: Place
  /** A day that tells nothing is filled up to here. */
  until: number
  /** With this. */
  duty: Duty
}

/** A last row that ends no earlier before midnight just missed its last minutes. */
const MISSED = 5 * MINUTE

/** Makes a day one unbroken run of duties. */
export function repairDay(rows: DayRow[], around: Around): DayRow[] {
  const duties = spreadShortHaul(fillHoles(locateFirst(withoutOverlaps(rows, around), around), around))
  const others = withoutFuelDoubles(rows.filter((row) => !isDutyRow(row)))
  return joinRows([...duties, ...others.filter((row) => !isWrongMove(row, duties))])
}

/** How much of the day its duties tell. */
export const timeTold = (rows: DayRow[], around: Around) =>
  withoutOverlaps(rows, around).reduce((sum, { starttime, endtime }) => sum + endtime - starttime, 0)

const STRENGTH: Record<number, number> = { [DRIVING]: 3, [ON_DUTY]: 2, [SLEEPER]: 1, [OFF_DUTY]: 0 }

/** What a stronger duty covers is cut from the weaker ones. */
function withoutOverlaps(rows: DayRow[], { day }: Around): DayRow[] {
  const midnight = dayDelta(day, 1)
  const strengthOf = (row: DayRow) => {
    if (isRecordedDriving(row)) return 4
    // Of two equal duties, the one under a special move says more.
    const isUnderMove = rows.some((other) => isMoveRow(other) && hasSpan(row)(other))
    return STRENGTH[row.status] + (isUnderMove ? 0.5 : 0)
  }
  const told: DayRow[] = []
  for (const row of rows.filter(tellsTime).sort((a, b) => strengthOf(b) - strengthOf(a) || byStart(a, b))) {
    told.push(...besides({ ...row, endtime: Math.min(row.endtime, midnight) }, told))
  }
  return told.sort(byStart)
}

const tellsTime = (row: DayRow) => isDutyRow(row) && row.starttime < row.endtime

/** A first row without a place takes it from its neighbour. */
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

/** Each hole takes the duty before it; nobody drove in it. */
function fillHoles(duties: DayRow[], around: Around): DayRow[] {
  const last = duties.at(-1)
  if (!last) return around.until > around.day ? [wholeDay(around)] : []

  const filled = duties.flatMap((row, index) => {
    const { status, endtime } = duties[index - 1] ?? { status: OFF_DUTY, endtime: around.day }
    return endtime < row.starttime ? [filler(status, endtime, row.starttime, row), row] : [row]
  })
  return finished(filled, last, around)
}

function finished(duties: DayRow[], last: DayRow, { day, until }: Around): DayRow[] {
  const missing = until === dayDelta(day, 1) ? until - last.endtime : 0
  if (missing <= 0) return duties
  if (missing > MISSED) return [...duties, filler(last.status, last.endtime, until, last)]
  return [...duties.slice(0, -1), { ...last, endtime: until }]
}

const filler = (status: number, starttime: number, endtime: number, beside: DayRow): NewElogRow =>
  newRow({
    status: status === DRIVING ? ON_DUTY : status,
    starttime,
    endtime,
    ...placeOf(beside),
    odometer: beside.odometer,
    assetid: beside.assetid,
  })

const wholeDay = ({ day, until, duty, place }: Around): NewElogRow =>
  newRow({
    status: duty,
    starttime: day,
    endtime: until,
    ...placeOf(place),
    forceoff: until === dayDelta(day, 1) && duty === OFF_DUTY ? 1 : 0,
  })

/** The 16-hour exception counts for the whole day. */
function spreadShortHaul(duties: DayRow[]): DayRow[] {
  if (!duties.some(({ reason }) => hasNote(reason, SHORT_HAUL_16))) return duties
  return duties.map((row) => {
    if (getAuthority(row.authority).long16 === 'S') return row
    const authority = setAuthority(row.authority, { long16: 'S' })
    return { ...row, authority, reason: withNote(row.reason, SHORT_HAUL_16) }
  })
}

/** The first of each second stays. */
const withoutFuelDoubles = (rows: DayRow[]) =>
  rows.filter(
    (row, index) => row.status !== FUEL || index === rows.findIndex((other) => isSameFuel(row, other)),
  )

const isSameFuel = (row: DayRow, other: DayRow) =>
  other.status === FUEL && Math.floor(row.starttime / SECOND) === Math.floor(other.starttime / SECOND)

/** It covers no duty of its own, and reaches over another. */
const isWrongMove = (move: DayRow, duties: DayRow[]) =>
  isMoveRow(move) &&
  coveredBy(move, duties).length === 0 &&
  duties.some((row) => row.status !== dutyUnder(move.status) && overlap(row, move))
