// Whose word counts where two copies of a log day tell the same time, minute by minute.
//
// An example: the driver goes to work at 7:00 with tablet A, which loses its network at 9:00. At 17:00 he takes tablet B. It has heard of
// his work until 9:00, so it assumes a rest behind the word of 7:00, and he goes on there off duty. Back on A, which went on with that
// word, the work until 17:00 counts: nobody had said that he rested. The rest since 17:00 counts, too: it is his later word. Had he
// signed the rest on B, it would be his word since 9:00.
import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { DRIVING, RECORDED } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { assumed, isAnswer, isAssumed, isOneWord, isSaidByOffice, said, saidAt } from '../rows/claim.ts'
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
  /** Of another phone: what both tell of this and other days, and the present time. */
  log?: DayRow[]
  now?: number
  /** When the driver has last chosen a duty on this phone. */
  tappedAt?: number
}

/**
 * A tap on the duty that the phone shows already begins no row, and is his word all the same. It is later than whatever else was said
 * in its minute.
 */
export function withTap(rows: DayRow[], tappedAt = 0): DayRow[] {
  const minute = roundLastMin(tappedAt)
  return rows.flatMap((row) => {
    const [before, since] = tellsTime(row) && row.status !== DRIVING ? partedAt(row, minute) : [row]
    return since ? [before, said(since, minute + MINUTE)] : [before]
  })
}

/** The driver has asked for the other copy: it takes the phone's place, but not that of recorded driving. */
export const isWanted = (source: Source) => source === 'earlier state' || source === 'accepted change'

/** What is left of the duties of each of the two. */
export function joinDuties(
  own: DayRow[],
  copy: DayRow[],
  { source, agreed, unread = [], log = [], now = 0 }: Known & { agreed: DayRow[] },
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
  const words = [...mine, ...theirs, ...log].filter(isLiveWord)
  return {
    mine: mine.map((row) => goingOn(row, words, now, mine)),
    theirs: theirs.map((row) => goingOn(row, words, now)),
  }
}

/** Said while he did it: what he corrects afterwards says nothing of the time behind it, and neither does the office. */
const isLiveWord = (row: DayRow) =>
  tellsTime(row) && !isAssumed(row) && !isSaidByOffice(row) && saidAt(row) <= row.endtime

/**
 * What a phone has filled, or went on telling after he had left it, follows from his last word before that, on whichever phone. `ownDay`:
 * on this one he has ended it himself that day.
 */
function goingOn(row: DayRow, words: DayRow[], now: number, ownDay: DayRow[] = []): DayRow {
  const last = words
    .filter(({ starttime }) => starttime < row.starttime)
    .sort((a, b) => saidAt(a) - saidAt(b) || a.endtime - b.endtime)
    .at(-1)
  if (!last || isAnswer(row) || isRecordedDriving(row) || wordOf(row) > saidAt(last)) return row
  const next = words
    .filter((word) => word.starttime >= row.endtime && saidAt(word) >= saidAt(last))
    .sort(byStart)[0]
  const isGoingOn = next && (isOneWord(next, last) || (row.status === last.status && ownDay.includes(next)))
  const { status, isHisWord } = isGoingOn
    ? { status: last.status, isHisWord: true }
    : untold(last, next?.starttime ?? Math.max(row.endtime, now))
  const { logdate, starttime, endtime, rowid } = row
  const lasts = last.status === status ? last : { ...last, reason: '', eventstatus: RECORDED }
  // What he has added to another day of the same rest was said of that day.
  const isOtherDay = row.status === status && last.logdate !== logdate
  const like = isAssumed(row) || isOtherDay ? row : lasts
  return (isHisWord ? said : assumed)({ ...like, status, logdate, starttime, endtime, rowid }, saidAt(last))
}

/**
 * Up to when the other copy has the time that both tell. From then on it is the phone's. Recorded driving stands, of two persons the
 * later word counts, and what nobody said yields to anybody. But of the time that the carrier had heard from this phone, the copy tells
 * more: whoever has changed it knew what the phone had told.
 */
function partingIn(own: DayRow, copys: DayRow, source: Source, agreed: DayRow[]): number {
  if (source === 'own copy') return isAssumed(own) ? Infinity : -Infinity
  if (weightOf(own, true, source, agreed) <= weightOf(copys, false, source, agreed)) return Infinity
  const isSameWork = own.status === copys.status && !isRecordedDriving(copys)
  return isSameWork || source === 'earlier state' ? -Infinity : heardUntil(own)
}

function weightOf(row: DayRow, isOwn: boolean, source: Source, agreed: DayRow[]): number {
  // The office's copy repeats driving of this phone, which the driver may have changed since.
  if (isRecordedDriving(row) && (isOwn || source === 'another phone')) return Infinity
  if (isWanted(source)) return Number.MAX_VALUE
  if (!isSaidByOffice(row)) return wordOf(row)
  // What the phone knew of the office's, the driver has told otherwise since.
  return agreed.some((told) => isSaidByOffice(told) && tellsBeginning(told, row)) ? 0 : Number.MAX_VALUE
}

/** He may have gone on with it: the phone where he said it knows more than one that has only filled the time behind it. */
const wordOf = (row: DayRow) => saidAt(row) + (isAssumed(row) ? 0 : 1)

/** The time that both tell, within these bounds. */
const common = (row: DayRow, other: DayRow, starttime: number, endtime: number): Span[] =>
  shared(row, other).flatMap((span) => shared(span, { starttime, endtime }))
