import {
  BORDER_CROSSED,
  BORDER_TO_ALBERTA,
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
/** A duty, or a special move over it. All other rows are events, as a fuel stop, or mark the whole day. */
export const isDutyOrMove = (row: { status: number }) => isDutyRow(row) || isMoveRow(row)
export const isBorderRow = ({ status }: { status: number }) =>
  status > BORDER_CROSSED && status <= BORDER_TO_ALBERTA
export const isViolationRow = ({ status }: { status: number }) =>
  status >= US_VIOLATION && status <= NORTHERN_VIOLATION

/** The log days that the driver has certified. The app mends nothing there by itself. */
export const certifiedDays = (rows: DayRow[]) =>
  new Set(rows.filter(({ status }) => status === CERTIFIED).map(({ logdate }) => logdate))

/** Canada: how many hours off duty the day leaves to the next one, or makes up for. */
export const movedHours = (rows: DayRow[], kind: typeof HOURS_DEFERRED | typeof HOURS_MADE_UP) =>
  ([2, 1] as const).find((hours) => rows.some(({ status }) => status === kind + hours)) ?? 0

export const byStart = (a: Span, b: Span) => a.starttime - b.starttime
/** The last duty that tells any time. */
export const lastDuty = <Row extends DayRow>(rows: Row[]) => rows.filter(tellsTime).sort(byStart).at(-1)
export const hasSpan = (row: Span) => (other: Span) =>
  row.starttime === other.starttime && row.endtime === other.endtime
export const overlap = (a: Span, b: Span) => a.starttime < b.endtime && b.starttime < a.endtime
export const isAt =
  (time: number) =>
  ({ starttime, endtime }: Span) =>
    starttime <= time && time < endtime
/** The duty that the log tells of that time. */
export const dutyAt = <Row extends DayRow>(rows: Row[], time: number): Row | undefined =>
  rows.find((row) => isDutyRow(row) && isAt(time)(row))
/** The time that both spans cover: one span, or none. */
export const shared = (a: Span, b: Span): Span[] =>
  overlap(a, b)
    ? [{ starttime: Math.max(a.starttime, b.starttime), endtime: Math.min(a.endtime, b.endtime) }]
    : []
/** `inner` lies in `outer`, bounds included. */
export const covers = (outer: Span, inner: Span) =>
  outer.starttime <= inner.starttime && inner.endtime <= outer.endtime

/** What is left of a row outside of the span: nothing, one piece or two. The first piece keeps the `rowid`. */
function cutOut(row: DayRow, span: Span): DayRow[] {
  if (covers(span, row)) return []
  if (!overlap(row, span)) return [row]
  const before = row.starttime < span.starttime ? [{ ...row, endtime: span.starttime }] : []
  const after = row.endtime > span.endtime ? [{ ...row, starttime: span.endtime }] : []
  return [...before, ...after].map((piece, index) => (index === 0 ? piece : { ...piece, rowid: undefined }))
}

/** Splits the row at a time within it. The first half keeps the `rowid`. */
export const partedAt = (row: DayRow, time: number): DayRow[] =>
  row.starttime < time && time < row.endtime
    ? [
        { ...row, endtime: time },
        { ...row, starttime: time, rowid: undefined },
      ]
    : [row]

/** What is left of a row outside of all `taken` spans: of off duty 6-9, a drive 7-8 leaves 6-7 and 8-9. */
export const outsideOf = (row: DayRow, taken: Span[]): DayRow[] =>
  taken.reduce<DayRow[]>((pieces, span) => pieces.flatMap((piece) => cutOut(piece, span)), [row])

/**
 * Takes a span out of a day's duties and special moves. A duty that goes on after the span becomes a row of its own, which `behind`
 * may change. A special move ends where the span begins.
 */
export const clearSpan = (
  rows: DayRow[],
  span: Span,
  behind = (rest: DayRow, _whole: DayRow) => rest,
): DayRow[] =>
  rows.flatMap((row) => {
    if (!isDutyOrMove(row)) return [row]
    const [first, second] = cutOut(row, span)
    if (!second || isMoveRow(row)) return first ? [first] : []
    return [first, behind(second, row)]
  })

/** The changes that a plan asks for. Its new rows come from `newRow`, which knows what a row must hold. */
export type DayPlan = {
  inserts: NewElogRow[]
  updates: ElogRow[]
  deletes: ElogRow[]
  /** The carrier's copy of the day, if the plan has taken it in. It becomes the copy on which phone and carrier agree. */
  agreed?: DayRow[]
}

/** The changes that turn the stored rows `before` into `after`. */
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

/** Equal in every column but `uploaded`. */
export const isSameRow = (row: NewElogRow, other: NewElogRow) =>
  (Object.keys(row) as (keyof NewElogRow)[]).every((name) => name === 'uploaded' || row[name] === other[name])

type OfTruck = Pick<DayRow, 'assetid'>

/** Also true where one of the rows names no truck yet. */
export const isInSameTruck = (row: OfTruck, other: OfTruck) =>
  !row.assetid || !other.assetid || row.assetid === other.assetid

/** Driving in another truck needs a row of its own. */
export const isOtherDrive = (row: DayRow, other: DayRow) =>
  row.status === DRIVING && !isInSameTruck(row, other)

/**
 * The truck of a row that is made of two. A drive may begin before the phone knows the truck: it takes the later row's. On-duty time
 * before that was in no truck, and stays so.
 */
export const truckOfBoth = (earlier: DayRow, row: DayRow) =>
  earlier.status === DRIVING ? earlier.assetid || row.assetid : earlier.assetid

/** Driving that the device or the carrier's office recorded. What may shorten it, `DrivingRight` lists. */
export const isRecordedDriving = ({ status, eventstatus }: DayRow) =>
  status === DRIVING && eventstatus !== BY_DRIVER
