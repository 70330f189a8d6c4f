import {
  BY_DRIVER,
  CERTIFIED,
  DRIVING,
  type ElogRow,
  type HOURS_DEFERRED,
  type HOURS_MADE_UP,
  type NewElogRow,
  NORTHERN_VIOLATION,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  US_VIOLATION,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'

/** A row of a day while a plan works on it; a new one has no `rowid` yet. */
export type DayRow = NewElogRow & { rowid?: number }
export type Span = { starttime: number; endtime: number }

export const isDutyRow = ({ status }: { status: number }) => status <= ON_DUTY
export const tellsTime = (row: Span & { status: number }) => isDutyRow(row) && row.starttime < row.endtime
export const isMoveRow = ({ status }: { status: number }) =>
  status === YARD_MOVE || status === PERSONAL_CONVEYANCE
/** A duty, or the special move over it. Everything else is an event, or marks the day as a whole. */
export const lasts = (row: { status: number }) => isDutyRow(row) || isMoveRow(row)
export const isViolationRow = ({ status }: { status: number }) =>
  status >= US_VIOLATION && status <= NORTHERN_VIOLATION

/** The log days that the driver has certified: what the app mends by itself stays away from them. */
export const certifiedDays = (rows: DayRow[]) =>
  new Set(rows.filter(({ status }) => status === CERTIFIED).map(({ logdate }) => logdate))

/** How many hours off duty a day's rows defer, or make up for. */
export const movedHours = (rows: DayRow[], kind: typeof HOURS_DEFERRED | typeof HOURS_MADE_UP) =>
  ([2, 1] as const).find((hours) => rows.some(({ status }) => status === kind + hours)) ?? 0

export const byStart = (a: Span, b: Span) => a.starttime - b.starttime
export const hasSpan = (row: Span) => (other: Span) =>
  row.starttime === other.starttime && row.endtime === other.endtime
export const overlap = (a: Span, b: Span) => a.starttime < b.endtime && b.starttime < a.endtime
export const isAt =
  (time: number) =>
  ({ starttime, endtime }: Span) =>
    starttime <= time && time < endtime
/** The time of both. */
export const shared = (a: Span, b: Span): Span[] =>
  overlap(a, b)
    ? [{ starttime: Math.max(a.starttime, b.starttime), endtime: Math.min(a.endtime, b.endtime) }]
    : []
/** `inner` lies in `outer`, bounds included. */
export const covers = (outer: Span, inner: Span) =>
  outer.starttime <= inner.starttime && inner.endtime <= outer.endtime

/** What is left of a row outside of the span: nothing, one piece or two. The first piece stays the stored row. */
function cutOut(row: DayRow, span: Span): DayRow[] {
  if (covers(span, row)) return []
  if (!overlap(row, span)) return [row]
  const before = row.starttime < span.starttime ? [{ ...row, endtime: span.starttime }] : []
  const after = row.endtime > span.endtime ? [{ ...row, starttime: span.endtime }] : []
  return [...before, ...after].map((piece, index) => (index === 0 ? piece : { ...piece, rowid: undefined }))
}

/** The row in two, where it tells that time and an earlier one. */
export const partedAt = (row: DayRow, time: number): DayRow[] =>
  row.starttime < time && time < row.endtime
    ? [
        { ...row, endtime: time },
        { ...row, starttime: time, rowid: undefined },
      ]
    : [row]

/** The parts of a row that none of the spans has taken. */
export const besides = (row: DayRow, taken: Span[]): DayRow[] =>
  taken.reduce<DayRow[]>((pieces, span) => pieces.flatMap((piece) => cutOut(piece, span)), [row])

/**
 * Takes a span out of a day's duties and special moves. A duty that goes on behind it does so as a new row, without the
 * special move.
 */
export const clearSpan = (
  rows: DayRow[],
  span: Span,
  behind = (rest: DayRow, _whole: DayRow) => rest,
): DayRow[] =>
  rows.flatMap((row) => {
    if (!lasts(row)) return [row]
    const [first, second] = cutOut(row, span)
    if (!second || isMoveRow(row)) return first ? [first] : []
    return [first, behind(second, row)]
  })

/** What a plan makes of the rows it was given. New rows come from `newRow`, which knows what a row must hold. */
export type DayPlan = {
  inserts: NewElogRow[]
  updates: ElogRow[]
  deletes: ElogRow[]
  /** The carrier's copy of the day, where the plan has taken it in: from now on, phone and carrier agree on it. */
  agreed?: DayRow[]
}

/** The plan that leads from a day's rows to these. */
export function planTo(before: ElogRow[], after: DayRow[]): DayPlan {
  const kept = new Map(after.flatMap((row) => (isStored(row) ? [[row.rowid, row] as const] : [])))
  return {
    inserts: after.filter((row) => !isStored(row)),
    updates: before.flatMap((row) => {
      const now = kept.get(row.rowid)
      return now && (!isSameRow(row, now) || row.uploaded !== now.uploaded) ? [now] : []
    }),
    deletes: before.filter(({ rowid }) => !kept.has(rowid)),
  }
}

const isStored = (row: DayRow): row is ElogRow => row.rowid !== undefined

/** The same entry, whether or not the server has it. */
export const isSameRow = (row: NewElogRow, other: NewElogRow) =>
  (Object.keys(row) as (keyof NewElogRow)[]).every((name) => name === 'uploaded' || row[name] === other[name])

/** Or nobody has named one of them yet. */
export const isInSameTruck = (row: DayRow, other: DayRow) =>
  !row.assetid || !other.assetid || row.assetid === other.assetid

/** Driving in the next truck is a record of its own. */
export const isOtherDrive = (row: DayRow, other: DayRow) =>
  row.status === DRIVING && !isInSameTruck(row, other)

/** A driver without a truck may learn on the way which one he drives. Work before that was in none. */
export const truckOfBoth = (earlier: DayRow, row: DayRow) =>
  earlier.status === DRIVING ? earlier.assetid || row.assetid : earlier.assetid

/** Driving that the device or the carrier's office recorded: the driver's edits leave it alone. */
export const isRecordedDriving = ({ status, eventstatus }: DayRow) =>
  status === DRIVING && eventstatus !== BY_DRIVER
