import { HOUR } from '../../core/text/units.ts'
import { calendarOf, dayDelta } from '../../core/time/clock.ts'
import type { ELogData, LogItem, LogSpan } from '../../records/log/eLogData.ts'
import { type Duty, OFF_DUTY, ON_DUTY, PERSONAL_CONVEYANCE } from '../../records/log/elogRow.ts'
import { type BandKind, bandsOf, type Overlay, type Span } from './bands.ts'

export type DrawnDay = Pick<ELogData, 'items' | 'specialMove' | 'border'> & {
  day: number
  /** Draws `exemptStatus` in place of the duties, as for an officer and in the log editor. */
  asExempt: boolean
  /** Only for today: the driver's present duty. It is drawn before its row is stored. */
  present?: Duty
  over?: Overlay
}

/** A line along one lane, or between two where the duty changes. */
export type Line = { from: number; to: number; lane: Duty; toLane: Duty; isMove: boolean }

/** `at`, `from` and `to` are shares of the day, from 0 to 1. */
type LogDrawing = {
  hours: { at: number; hour: number }[]
  lines: Line[]
  /** The places for the names of special moves. */
  names: { at: number; lane: Duty }[]
  bands: { kind: BandKind; from: number; to: number }[]
}

const ROOM_OF_A_NAME = 0.07

type Row = Span & { lane: Duty; isMove: boolean }

export const laneOf = (item: LogItem, asExempt: boolean) => (asExempt ? item.exemptStatus : item.status)

export function logDrawing(drawn: DrawnDay): LogDrawing {
  const { day } = drawn
  const nextDay = dayDelta(day, 1)
  // A day of 23 or 25 hours is as wide as any other.
  const shareOf = (time: number) => Math.min(1, Math.max(0, (time - day) / (nextDay - day)))

  const lines = linesOf(rowsOf(drawn)).map((line) => ({
    ...line,
    from: shareOf(line.from),
    to: shareOf(line.to),
  }))
  const times = Array.from({ length: (nextDay - day) / HOUR }, (_, index) => day + index * HOUR)
  return {
    hours: times.map((time) => ({ at: shareOf(time), hour: calendarOf(time).hour })),
    lines,
    names: namesOf(lines),
    bands: bandsOf(drawn, drawn.over).map(({ kind, startTime, endTime }) => ({
      kind,
      from: shareOf(startTime),
      to: shareOf(endTime),
    })),
  }
}

/** The duties, with special moves in place of the duty under them. The present duty stands at the log's end, without length. */
function rowsOf({ items, specialMove, asExempt, present }: DrawnDay): Row[] {
  const duties = items.map((item) => ({ ...spanOf(item), lane: laneOf(item, asExempt), isMove: false }))
  const isFarming = (move: Span) =>
    asExempt && items.some(({ agExempt, startTime }) => agExempt && startTime === move.startTime)
  const rows = specialMove
    .filter((move) => !isFarming(move) && duties.some((duty) => overlap(duty, move)))
    .reduce<Row[]>((rows, move) => [...rows.flatMap((row) => outsideOf(row, move)), moveRow(move)], duties)
    .sort((a, b) => a.startTime - b.startTime)
  const end = rows.at(-1)?.endTime
  if (end === undefined || present === undefined) return rows
  return [...rows, { startTime: end, endTime: end, lane: present, isMove: false }]
}

const spanOf = ({ startTime, endTime }: Span) => ({ startTime, endTime })
const overlap = (a: Span, b: Span) => a.startTime < b.endTime && b.startTime < a.endTime
const moveRow = (move: LogSpan): Row => ({
  ...spanOf(move),
  lane: move.status === PERSONAL_CONVEYANCE ? OFF_DUTY : ON_DUTY,
  isMove: true,
})

const outsideOf = (row: Row, { startTime, endTime }: Span): Row[] =>
  [
    { ...row, endTime: Math.min(row.endTime, startTime) },
    { ...row, startTime: Math.max(row.startTime, endTime) },
  ].filter((piece) => piece.startTime < piece.endTime)

/** The lines along the duties, and those between them. A gap in the log stays empty. */
const linesOf = (rows: Row[]): Line[] =>
  rows.flatMap((row, index) => {
    const { startTime, endTime, lane, isMove } = row
    const before = rows[index - 1]
    const along = { from: startTime, to: endTime, lane, toLane: lane, isMove }
    if (before?.endTime !== startTime || before.lane === lane) return [along]
    return [{ from: startTime, to: startTime, lane: before.lane, toLane: lane, isMove: false }, along]
  })

/** Of special moves that lie close together, only the first is named. */
function namesOf(lines: Line[]): LogDrawing['names'] {
  const names: LogDrawing['names'] = []
  for (const { from, to, lane, isMove } of lines) {
    const at = (from + to) / 2
    const isFree = names.every((other) => other.lane !== lane || at - other.at > ROOM_OF_A_NAME)
    if (isMove && isFree) names.push({ at, lane })
  }
  return names
}
