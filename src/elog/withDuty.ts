/*
 * Merges a new duty into a day's rows and leaves the array passed in unchanged. A barred duty
 * returns the rows as they came. Otherwise the rows are walked by start, those that belong to the
 * duty are folded into one growing row, and the others are kept; the result is sorted again.
 */
import { MOVE_STATUS, type MoveType } from '../records/duty.ts'
import { type NewElogRow, RECORDED } from '../records/elogRow.ts'
import { getAuthority } from './authority.ts'
import { byStart, type DayRow, hasSpan, isDutyRow, isRecordedDriving, overlap } from './dayRows.ts'

/** Adds a duty to a day's rows: where an equal one stands beside it, that one grows. */
export function withDuty(rows: DayRow[], duty: NewElogRow, moveType?: MoveType): DayRow[] {
  if (isBarred(rows, duty)) return rows

  const goesOn = (row: DayRow, grown: DayRow) =>
    row.eventstatus === duty.eventstatus &&
    moveType !== undefined &&
    isInMove(rows, row, moveType) &&
    row.starttime <= grown.endtime &&
    grown.starttime <= row.endtime
  // Strict at both ends: 8:00 to 11:00 swallows a row from 9:00 to 10:00, but one from 8:00 to
  // 10:00 must pass `goesOn`.
  const isInside = (row: DayRow, grown: DayRow) =>
    grown.starttime < row.starttime && row.endtime < grown.endtime

  let grown: DayRow = duty
  const others: DayRow[] = []
  // The order lets the duty grow step by step: 8:00 to 9:00 takes in 9:00 to 10:00, and only then
  // touches a row that starts at 10:00.
  for (const row of rows.toSorted(byStart)) {
    const isPart = isDutyRow(row) && isSameDuty(row, duty) && (goesOn(row, grown) || isInside(row, grown))
    if (isPart) grown = joined(row, grown)
    else others.push(row)
  }
  return [...others, grown].sort(byStart)
}

/** What the driver enters gives way to recorded driving, and isn't entered twice. */
const isBarred = (rows: DayRow[], duty: NewElogRow) =>
  duty.eventstatus !== RECORDED &&
  rows.some(
    (row) =>
      (isRecordedDriving(row) && overlap(row, duty)) ||
      (row.status === duty.status && row.eventstatus === duty.eventstatus && hasSpan(row)(duty)),
  )

const flagsOf = (row: DayRow) => {
  const { waitTime, fhExempt } = getAuthority(row.authority)
  return `${waitTime === 'W'} ${fhExempt === 'B'}`
}

const isSameDuty = (row: DayRow, duty: DayRow) => row.status === duty.status && flagsOf(row) === flagsOf(duty)

/**
 * The rows with the same start must hold the status of this move and of no other, so a start
 * shared by two moves matches neither.
 */
function isInMove(rows: DayRow[], { starttime }: DayRow, moveType: MoveType): boolean {
  const moves = rows.filter((row) => row.starttime === starttime).map(({ status }) => status)
  return Object.entries(MOVE_STATUS).every(
    ([type, status]) => moves.includes(status) === (Number(type) === moveType),
  )
}

/** The earlier of the two keeps its place in the table and what it says. */
function joined(row: DayRow, grown: DayRow): DayRow {
  const endtime = Math.max(row.endtime, grown.endtime)
  if (row.starttime > grown.starttime) return { ...grown, endtime }
  // A text that both rows share is kept once: two rows saying "Fuel" give "Fuel", not "Fuel Fuel".
  const reason = grown.reason ? `${grown.reason} ${row.reason.replace(grown.reason, '')}`.trim() : row.reason
  return { ...row, endtime, reason, odometer: row.odometer || grown.odometer }
}
