// Whose word counts where two copies of a log day tell the same time, minute by minute.
//
// An example: the driver goes to work at 7:00 with tablet A, which loses its network at 9:00. At 17:00 he takes tablet B. It has heard of
// his work until 9:00, so it assumes a rest behind the word of 7:00, and he goes on there off duty. Back on A, which went on with that
// word, the work until 17:00 counts: nobody had said that he rested. The rest since 17:00 counts, too: it is his later word. Had he
// signed the rest on B, it would be his word since 9:00.
import { roundLastMin } from '../../core/time/clock.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { assumed, isAssumed, isSaidByOffice, said, saidAt } from '../rows/claim.ts'
import {
  besides,
  byStart,
  type DayRow,
  isRecordedDriving,
  partedAt,
  type Span,
  shared,
  tellsTime,
} from '../rows/dayRows.ts'
import { heardUntil, tellsBeginning } from '../rows/heard.ts'

/** Where the other copy comes from. */
export type Source =
  /** The carrier, and nobody can have changed it since this phone sent the day. */
  | 'own copy'
  /** The carrier, whose office has changed the day. */
  | 'office'
  /** The carrier, to whom the driver may have told the day with another phone. */
  | 'another phone'
  /** A backup or a restore point, which the driver wants back. */
  | 'earlier state'
  /** The office's proposal, which the driver has accepted. */
  | 'accepted change'

export type Known = {
  source: Source
  /** The day as the carrier had it when the phone last knew. Without it, what the phone's rows say to be heard. */
  agreed?: DayRow[]
  /** Duties of the carrier's that this phone can't read: what it only assumed leaves them their time. */
  unread?: Span[]
  /** When the driver has last chosen a duty on this phone. */
  tappedAt?: number
}

/** A tap on the duty that the phone shows already begins no row, and is his word all the same. */
export const withTap = (rows: DayRow[], tappedAt = 0): DayRow[] =>
  rows.flatMap((row) => {
    const [before, since] =
      tellsTime(row) && row.status !== DRIVING ? partedAt(row, roundLastMin(tappedAt)) : [row]
    return since ? [before, said(since, tappedAt)] : [before]
  })

/** The driver has asked for the other copy: it takes the phone's place, but not that of recorded driving. */
export const isWanted = (source: Source) => source === 'earlier state' || source === 'accepted change'

/** What is left of the duties of each of the two. */
export function joinDuties(
  own: DayRow[],
  copy: DayRow[],
  { source, agreed, unread = [] }: Known & { agreed: DayRow[] },
): { mine: DayRow[]; theirs: DayRow[] } {
  const [ours, others] = [own, copy].map((rows) => rows.filter(tellsTime))
  const partingOf = (row: DayRow, other: DayRow) => partingIn(row, other, source, agreed)
  const mine = ours.flatMap((row) => {
    const lost = others.flatMap((other) => common(row, other, -Infinity, partingOf(row, other)))
    return besides(row, isAssumed(row) ? [...lost, ...unread] : lost)
  })
  const theirs = others.flatMap((other) =>
    besides(
      other,
      ours.flatMap((row) => common(row, other, partingOf(row, other), Infinity)),
    ),
  )
  if (source !== 'another phone') return { mine, theirs }
  const anew = derivedFrom([...mine, ...theirs])
  return { mine: mine.map(anew), theirs: theirs.map(anew) }
}

/** What nobody has said follows from the last word before it. In the joined day, that may be another word than the phone knew that filled the time. */
function derivedFrom(duties: DayRow[]) {
  const told = duties.filter((row) => !isAssumed(row)).sort(byStart)
  return (row: DayRow): DayRow => {
    const last = told.findLast(({ endtime }) => endtime <= row.starttime)
    if (!isAssumed(row) || !last) return row
    const next = told.find(({ starttime }) => row.endtime <= starttime)
    const { status, isHisWord } = untold(last, next?.starttime ?? row.endtime)
    // The office has told no more than it saw.
    return (isHisWord && !isSaidByOffice(last) ? said : assumed)({ ...row, status }, saidAt(last))
  }
}

/**
 * Up to when the other copy has the time that both tell. From then on it is the phone's. Recorded driving stands, of two persons the
 * later word counts, and what nobody said yields to anybody. But of the time that the carrier had heard from this phone, the copy tells
 * more: whoever has changed it knew what the phone had told.
 */
function partingIn(own: DayRow, copys: DayRow, source: Source, agreed: DayRow[]): number {
  if (source === 'own copy') return isAssumed(own) ? Infinity : -Infinity
  const [mine, theirs] = [weightOf(own, true, source, agreed), weightOf(copys, false, source, agreed)]
  // Of two words of one minute, the phone has the later one: the carrier may have heard only his first tap.
  if (mine < theirs || (mine === theirs && own.status === copys.status)) return Infinity
  const isSameWork = own.status === copys.status && !isRecordedDriving(copys)
  return isSameWork || source === 'earlier state' ? -Infinity : heardUntil(own)
}

function weightOf(row: DayRow, isOwn: boolean, source: Source, agreed: DayRow[]): number {
  // The office's copy repeats driving of this phone, which the driver may have changed since.
  if (isRecordedDriving(row) && (isOwn || source === 'another phone')) return Infinity
  if (!isOwn && isWanted(source)) return Number.MAX_VALUE
  // The driver may have gone on with that word: the phone where he said it knows more than one that has only filled the time behind it.
  if (!isSaidByOffice(row)) return saidAt(row) + (isAssumed(row) ? 0 : 1)
  // What the phone knew of the office's, the driver has told otherwise since.
  return agreed.some((told) => isSaidByOffice(told) && tellsBeginning(told, row)) ? 0 : Number.MAX_VALUE
}

/** The time that both tell, within these bounds. */
const common = (row: DayRow, other: DayRow, starttime: number, endtime: number): Span[] =>
  shared(row, other).flatMap((span) => shared(span, { starttime, endtime }))
