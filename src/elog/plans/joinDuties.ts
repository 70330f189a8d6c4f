// Whose word counts where two copies of a log day tell the same time, minute by minute.
//
// An example. At 7:00 the driver goes to work with tablet A. At 9:00 A loses its network. At 17:00 he takes tablet B, which has heard of
// his work until 9:00. B assumes that he has rested since, and he goes off duty there. Then he comes back to A, which still tells work.
// 9:00-17:00 is work: A goes on with his word of 7:00, and nobody has said that he rested. From 17:00 on he rests: that is his later word.
// Had he signed the day on B, the rest since 9:00 would be his word, too.
import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { DRIVING, RECORDED } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { assumed, isAnswer, isAssumed, isOneWord, isSaidByOffice, said, saidAt } from '../rows/claim.ts'
import {
  byStart,
  type DayRow,
  isRecordedDriving,
  outsideOf,
  partedAt,
  type Span,
  shared,
  tellsTime,
} from '../rows/dayRows.ts'
import { whereHeWas } from '../rows/dutyRow.ts'
import { heardUntil, tellsBeginning } from '../rows/heard.ts'

/** Whose copy is joined to this phone's. */
export type Source =
  /** The carrier's. Nobody but this phone can have changed the day. */
  | 'own copy'
  /** The carrier's, in which the office has changed the day. */
  | 'office'
  /** The carrier's. The driver may have told the day with another phone. */
  | 'another phone'
  /** A backup or a restore point, which the driver wants back. */
  | 'earlier state'
  /** The office's proposal, which the driver has accepted. */
  | 'accepted change'

export type Known = {
  source: Source
  /** The day as phone and carrier last agreed on it. If not given, it follows from the own rows' `uploaded`. */
  agreed?: DayRow[]
  /** Only for `another phone`: the rows of both copies, of other days too. */
  log?: DayRow[]
  /** Only for `another phone`: the present time. */
  now?: number
  /** When the driver last chose a duty on this phone. */
  tappedAt?: number
}

/**
 * The rows with the driver's last tap in them. If he taps the duty that the phone shows already, no new row begins, but it is his word from
 * then on. The tap counts as later than all else that was said in its minute.
 */
export function withTap(rows: DayRow[], tappedAt = 0): DayRow[] {
  const minute = roundLastMin(tappedAt)
  return rows.flatMap((row) => {
    // Of a duty that the office has made since, or a phone has only filled, the driver has said nothing.
    if (!tellsTime(row) || row.status === DRIVING || isSaidByOffice(row) || isAssumed(row)) return [row]
    const [before, since] = partedAt(row, minute)
    if (since) return [before, said(since, minute + MINUTE)]
    const isTapped = minute <= row.starttime && saidAt(row) <= minute && !isAnswer(row)
    return [isTapped ? said(row, minute + MINUTE) : row]
  })
}

/** Whether the driver has asked for the other copy. It replaces the phone's duties, but no recorded driving. */
export const isWanted = (source: Source) => source === 'earlier state' || source === 'accepted change'

/** The duties of the joined day: `mine` are left of the phone's, `theirs` of the other copy's. */
export function joinDuties(
  own: DayRow[],
  copy: DayRow[],
  { source, agreed, log = [], now = 0 }: Known & { agreed: DayRow[] },
): { mine: DayRow[]; theirs: DayRow[] } {
  const [ours, others] = [own, copy].map((rows) => rows.filter(tellsTime))
  const partingOf = (row: DayRow, other: DayRow) => partingIn(row, other, source, agreed)
  const mine = ours.flatMap((row) => {
    const lost = others.flatMap((other) => common(row, other, -Infinity, partingOf(row, other)))
    return outsideOf(row, lost)
  })
  const theirs = others.flatMap((other) =>
    outsideOf(
      other,
      ours.flatMap((row) => common(row, other, partingOf(row, other), Infinity)),
    ),
  )
  if (source !== 'another phone') return { mine, theirs }
  const saidLive = [...mine, ...theirs, ...log].filter(isSaidLive)
  // Behind the carrier's copy, a phone that he had left fills the time. He has rested where that copy ends.
  const before = (row: DayRow) => theirs.find(({ endtime }) => isAssumed(row) && endtime === row.starttime)
  return {
    mine: mine.map((row) => ({ ...goingOn(row, saidLive, now, mine), ...whereHeWas(before(row)) })),
    theirs: theirs.map((row) => goingOn(row, saidLive, now)),
  }
}

/**
 * Whether the driver said the duty as it began, so that it may have gone on. If he enters or answers at 10:00 that he has rested since 9:00, nothing
 * follows for the time after that. Neither does it from what the office enters.
 */
const isSaidLive = (row: DayRow) =>
  tellsTime(row) && !isAssumed(row) && !isSaidByOffice(row) && saidAt(row) <= row.starttime + MINUTE

/**
 * The row, corrected by the driver's last word before it. A phone that he has left goes on telling his old duty, and a phone that he takes
 * fills the time before. Neither knows what he has said on the other one meanwhile. `ownDay`: this phone's duties of the day, if the row is
 * this phone's. If the driver has ended that duty on this phone himself, it had gone on until then.
 */
function goingOn(row: DayRow, saidLive: DayRow[], now: number, ownDay: DayRow[] = []): DayRow {
  const last = saidLive
    .filter(({ starttime }) => starttime < row.starttime)
    .sort((a, b) => saidAt(a) - saidAt(b) || a.endtime - b.endtime)
    .at(-1)
  if (!last || isAnswer(row) || isRecordedDriving(row) || rankOf(row) > saidAt(last)) return row
  const next = saidLive
    .filter((other) => other.starttime >= row.endtime && saidAt(other) >= saidAt(last))
    .sort(byStart)[0]
  const isGoingOn = next && (isOneWord(next, last) || (row.status === last.status && ownDay.includes(next)))
  const { status } = isGoingOn ? last : untold(last, next?.starttime ?? Math.max(row.endtime, now))
  const { logdate, starttime, endtime, rowid } = row
  const lasts = last.status === status ? last : { ...last, reason: '', eventstatus: RECORDED }
  // What was added to a row of the same duty stays with it. Only this phone's row becomes one with the other copy's before it, unless midnight
  // parts them.
  const isApart = !ownDay.includes(row) || last.logdate !== logdate
  const like = isAssumed(row) || (row.status === status && isApart) ? row : lasts
  // Nobody has said what follows a drive.
  return (status === last.status ? said : assumed)(
    { ...like, status, logdate, starttime, endtime, rowid },
    saidAt(last),
  )
}

/**
 * Both copies tell a duty for the same time. Up to the returned instant the other copy's counts, from then on the phone's. Recorded driving
 * stands. Of two persons, the later word counts. What nobody said yields to anybody. But up to where the carrier had heard this phone's
 * duty, the other copy counts: whoever told it otherwise there knew what the phone had said.
 */
function partingIn(own: DayRow, copys: DayRow, source: Source, agreed: DayRow[]): number {
  if (source === 'own copy') return isAssumed(own) ? Infinity : -Infinity
  const isReplaced =
    own.status !== copys.status && !isAssumed(own) && isAgreedAt(own.starttime, copys, agreed)
  if (weightOf(own, true, source) <= weightOf(copys, false, source, isReplaced)) return Infinity
  const isSameWork = own.status === copys.status && !isRecordedDriving(copys)
  return isSameWork || source === 'earlier state' ? -Infinity : heardUntil(own)
}

/**
 * Whether phone and carrier had agreed on the copy's duty. If the phone tells another one, the driver has replaced it since, perhaps within
 * the same minute.
 */
function isAgreedAt(time: number, copys: DayRow, agreed: DayRow[]): boolean {
  const starttime = Math.max(time, copys.starttime)
  return agreed.some((other) => tellsBeginning(other, { ...copys, starttime }) && isOneWord(other, copys))
}

function weightOf(row: DayRow, isOwn: boolean, source: Source, isReplaced = false): number {
  // In the office's copy, recorded driving may be this phone's own, which the driver has changed since.
  if (isRecordedDriving(row) && (isOwn || source === 'another phone')) return Infinity
  if (isWanted(source)) return Number.MAX_VALUE
  if (isReplaced) return 0
  return isSaidByOffice(row) ? Number.MAX_VALUE : rankOf(row)
}

/** When the row was said. Of the same word, a row that was said counts more than one that a phone has filled after it. */
const rankOf = (row: DayRow) => saidAt(row) + (isAssumed(row) ? 0 : 1)

const common = (row: DayRow, other: DayRow, starttime: number, endtime: number): Span[] =>
  shared(row, other).flatMap((span) => shared(span, { starttime, endtime }))
