// Whose word counts where two copies of a log day tell the same time, minute by minute.
import { MINUTE } from '../../core/text/units.ts'
import { BY_DRIVER, BY_OFFICE, DRIVING, OFF_DUTY, RECORDED } from '../../records/log/elogRow.ts'
import {
  besides,
  byStart,
  type DayRow,
  isAt,
  isRecordedDriving,
  overlap,
  type Span,
  shared,
  tellsTime,
} from '../rows/dayRows.ts'
import { heardUntil, isAssumed, tellsBeginning, UNHEARD } from '../rows/heard.ts'
import { driversText } from '../rows/notes.ts'
import { isSaidAlike } from './joinSaid.ts'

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
  /** The days around, as each of the two tells them: a duty may have begun before midnight. */
  ownLog?: DayRow[]
  copysLog?: DayRow[]
  /** What the carrier had heard of all these days when the phone last knew. */
  heardLog?: DayRow[]
  /** Duties of the carrier's that this phone can't read: what it only assumed leaves them their time. */
  unread?: Span[]
}

/** A duty as one of the two tells it. */
type Word = {
  row: DayRow
  isOwn: boolean
  /** Over all rows and midnights in which it went on. */
  since: number
  /**
   * `entered`: a time gone by, corrected here. `answered`: what he did since midnight. `assumed`: no driver said so, but a phone.
   * `corrected`: he said so on another phone, after he had left this one.
   */
  by: 'corrected' | 'entered' | 'chosen' | 'answered' | 'assumed'
}

/** The driver has asked for the other copy: it takes the phone's place, but not that of recorded driving. */
export const isWanted = (source: Source) => source === 'earlier state' || source === 'accepted change'

/** For time that the carrier hasn't heard from this phone: the strongest word first. Of two equal ones, the later duty counts. */
const ORDER: ((word: Word, source: Source) => boolean)[] = [
  ({ row, isOwn }, source) => isRecordedDriving(row) && (isOwn || source === 'another phone'),
  ({ isOwn }, source) => !isOwn && isWanted(source),
  ({ row }) => row.eventstatus === BY_OFFICE,
  // All else in the office's copy is what this phone told it before.
  ({ isOwn }, source) => isOwn && source === 'office',
  ({ by }) => by === 'corrected',
  ({ by }) => by === 'entered',
  ({ by }) => by === 'chosen',
  ({ by }) => by === 'answered',
  () => true,
]

/** What is left of the duties of each of the two. */
export function joinDuties(
  own: DayRow[],
  copy: DayRow[],
  known: Known & { agreed: DayRow[] },
): { mine: DayRow[]; theirs: DayRow[] } {
  const { source, agreed, ownLog = own, copysLog = copy, unread = [] } = known
  const words = own.filter(tellsTime).map((row) => wordOf(row, ownLog))
  const heardLog = known.heardLog ?? agreed
  const told = copy
    .filter(tellsTime)
    .flatMap((row) => (isRecordedDriving(row) ? [row] : besides(row, correctedIn(row, own, agreed))))
  const others = told.map((row) => {
    const word = wordOf(row, copysLog, heardLog)
    return source === 'another phone' && isCorrected(row, agreed)
      ? { ...word, by: 'corrected' as const }
      : word
  })

  const mine = words.flatMap((word) => {
    const lost = others.flatMap((other) =>
      common(word, other, -Infinity, partingOf(word, other, source, agreed)),
    )
    if (!isAssumed(word.row)) return besides(word.row, lost)
    // What holds against the other's duty is more than a guess.
    return besides(word.row, [...lost, ...unread]).map((row) =>
      copy.some((other) => tellsTime(other) && overlap(other, row)) ? { ...row, uploaded: UNHEARD } : row,
    )
  })
  const theirs = others.flatMap((other) => {
    const lost = words.flatMap((word) =>
      common(word, other, partingOf(word, other, source, agreed), Infinity),
    )
    return besides(other.row, lost)
  })
  return { mine, theirs }
}

/** `log` is that of its teller; for a duty of the carrier's copy, `heardLog` is what the phone had told by then. */
function wordOf(row: DayRow, log: DayRow[], heardLog?: DayRow[]): Word {
  const isOwn = heardLog === undefined
  const duties = log.filter(tellsTime)
  const before = (row: DayRow) =>
    duties.find((other) => {
      // With each phone that he takes, a row of another origin begins.
      const isNextDay = row.starttime === row.logdate && row.eventstatus !== BY_DRIVER
      const goesOn = isOwn || isNextDay || row.eventstatus === other.eventstatus
      return goesOn && other.status === row.status && other.endtime === row.starttime
    })
  let first = row
  for (let earlier = before(row); earlier; earlier = before(earlier)) first = earlier
  const since = first.starttime
  const beginsDay = since === first.logdate
  const left = duties.find(({ endtime }) => endtime === since)
  const isFirst = beginsDay && !left
  // A phone that knows nothing puts its driver to rest, or lets him go on.
  const isUnsaid = first.eventstatus !== BY_DRIVER && (row.status === OFF_DUTY || row.status === left?.status)
  const isGuess = heardLog && ((isFirst && isUnsaid) || isBeforeTaking(row, since, heardLog, log, isUnsaid))
  const isUnsure = isAssumed(first) || isGuess
  // With that row he took this phone, whatever it had filled before.
  const isTakenOver = isOwn && row.eventstatus === BY_DRIVER && !isAssumed(row)
  if (isUnsure && !isTakenOver) return { row, isOwn, since, by: 'assumed' }

  const goesOn = duties.every(({ status, starttime }) => starttime < row.starttime || status === row.status)
  // "Driving since midnight" is all that he could answer to a phone without his log.
  const isAnswer = beginsDay && row.status === DRIVING
  const isEntered = isOwn && row.eventstatus === BY_DRIVER && !goesOn && !isAnswer
  // The row with which he took this phone looks like one that he has entered.
  if (isUnsure || (isEntered && first !== row)) return { row, isOwn, since: row.starttime, by: 'chosen' }
  if (isEntered) return { row, isOwn, since, by: 'entered' }
  return { row, isOwn, since, by: isFirst ? 'answered' : 'chosen' }
}

/** The time of this duty, on which both had agreed, of which the driver has told the phone otherwise since. */
const correctedIn = (row: DayRow, own: DayRow[], agreed: DayRow[]): Span[] =>
  own
    .filter((other) => !isAssumed(other) && other.status !== row.status)
    .map((other) => ({ ...other, starttime: Math.max(other.starttime, heardUntil(other)) }))
    .filter(tellsTime)
    .filter(({ starttime }) =>
      agreed.some((told) => isKnownAs(row, told) && [row, told].every(isAt(starttime))),
    )

/** An office that confirms a duty, or adds a note, has said something new. */
const isKnownAs = (row: DayRow, told: DayRow) =>
  told.status === row.status &&
  (row.eventstatus !== BY_OFFICE ||
    (told.eventstatus === BY_OFFICE && driversText(told.reason) === driversText(row.reason)))

/** It begins in a time for which both had agreed on another duty. */
const isCorrected = (row: DayRow, agreed: DayRow[]) =>
  row.eventstatus === BY_DRIVER &&
  agreed.some((told) => tellsTime(told) && told.status !== row.status && isAt(row.starttime)(told))

/** Two phones tell the minute in which he takes the second one. */
const TAKEN_OVER = 2 * MINUTE

/**
 * Whether another phone has only assumed what begins there. Until he took it, it filled the time of which the carrier hadn't heard
 * with the duty in which he began on it. What else it tells of that time he, the truck or the office has put there.
 */
function isBeforeTaking(
  { status }: DayRow,
  since: number,
  heardLog: DayRow[],
  copysLog: DayRow[],
  isUnsaid: boolean,
): boolean {
  const heard = heardLog.filter(tellsTime)
  if (heard.some(isAt(since))) return false
  const heardLast = Math.max(...heard.map(({ endtime }) => endtime).filter((endtime) => endtime <= since))
  const duties = copysLog.filter(tellsTime).sort(byStart)
  const isHeard = (row: DayRow) => heard.some(({ starttime }) => starttime === row.starttime)
  const taking = duties.find((row, place) => {
    const before = duties[place - 1]
    if (before?.endtime !== row.starttime || before.status !== row.status) return false
    // With each phone that he takes, a row of another origin begins, which goes on with the duty before it.
    const isAnothers =
      row.eventstatus === BY_DRIVER
        ? before.eventstatus !== BY_DRIVER
        : isHeard(before) &&
          before.eventstatus === BY_DRIVER &&
          row.eventstatus === RECORDED &&
          row.starttime !== row.logdate
    return isAnothers && row.starttime >= heardLast - TAKEN_OVER && !isHeard(row)
  })
  // He had left that phone, too: what it lacks is filled from the last word heard.
  const isUntold = isUnsaid && since === heardLast
  if (!taking) return isUntold
  if (taking.starttime <= since) return false
  // Who went on with the last duty of this phone knew of it, and has chosen what comes behind.
  const wentOn = duties.find((row) => isHeard(row) && row.starttime < heardLast && heardLast < row.endtime)
  const hasChosen = duties.some(
    (row) =>
      row.eventstatus === RECORDED &&
      row.status !== DRIVING &&
      row.status !== status &&
      heardLast <= row.starttime &&
      row.endtime <= since,
  )
  const isAsBegun = status === taking.status && (wentOn?.status ?? status) === status
  return isUntold || (isAsBegun && !hasChosen)
}

/** Up to when the other copy has the time that both tell. From then on it is the phone's. */
function partingOf(word: Word, other: Word, source: Source, agreed: DayRow[]): number {
  const [own, copys] = [word.row, other.row]
  // What a phone has only filled is no word against anybody's. Where it was left, his last choice went on.
  const isLost = source !== 'another phone' || agreed.some((told) => tellsTime(told) && overlap(told, own))
  if (word.by === 'assumed' || (isAssumed(own) && isLost)) return Infinity
  if (source === 'own copy') return -Infinity
  const [before, known] = [own, copys].map((row) => agreed.find((told) => tellsBeginning(told, row)))
  const isSameDuty = own.status === copys.status && own.eventstatus === copys.eventstatus
  // What he has said of it since stands in rows of its own, with what the carrier tells of them.
  const isCompleted = before && known && own.status === copys.status && !isSaidAlike(before, own)
  if (isCompleted && !isRecordedDriving(copys)) return -Infinity
  const placeOf = (told: Word) => ORDER.findIndex((isSo) => isSo(told, source))
  const order = placeOf(word) - placeOf(other) || other.since - word.since
  // Truck, place and odometer of one and the same duty are as the carrier has them, as far as it was heard.
  if (order > 0 || (order === 0 && !isSameDuty)) return Infinity
  // What the carrier had heard and tells otherwise now was changed by somebody who knew it.
  return source === 'earlier state' ? -Infinity : heardUntil(own)
}

/** The time that both tell, within these bounds. */
const common = ({ row }: Word, { row: other }: Word, starttime: number, endtime: number): Span[] =>
  shared(row, other).flatMap((span) => shared(span, { starttime, endtime }))
