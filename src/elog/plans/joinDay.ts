// A log day that two have told: this phone, and the carrier's copy, into which the office and the driver's other phones write.
// Minute by minute the stronger word counts, and what happened on the way is never lost.
import {
  BY_DRIVER,
  BY_OFFICE,
  CERTIFIED,
  DRIVING,
  type ElogRow,
  HOURS_DEFERRED,
  HOURS_MADE_UP,
  INTERMEDIATE_LOG,
  type NewElogRow,
  NON_CDL_DAY,
  OFF_DUTY,
  SHORT_HAUL_DAY,
  SLEEPER,
} from '../../records/log/elogRow.ts'
import {
  besides,
  byStart,
  type DayPlan,
  type DayRow,
  hasSpan,
  isMoveRow,
  isRecordedDriving,
  isViolationRow,
  planTo,
  type Span,
  tellsTime,
} from '../rows/dayRows.ts'
import { ASSUMED, goesAgain, HEARD, heardOf, heardUntil, isSameEvent, isWaiting } from '../rows/heard.ts'
import { driversText, regulationNotes } from '../rows/notes.ts'
import { dutyUnder } from '../specialMoves.ts'
import { joinRows } from './joinRows.ts'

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
  /** The days around, as each of the two tells them: a duty may have begun before midnight. */
  ownLog?: DayRow[]
  copysLog?: DayRow[]
  /** Duties of the carrier's that this phone can't read: what it only assumed leaves them their time. */
  unread?: Span[]
}

/** A duty as one of the two tells it. */
type Word = {
  row: DayRow
  isOwn: boolean
  /** Over all rows and midnights in which it went on. */
  since: number
  /** `entered`: a time gone by, corrected here. `answered`: what he did since midnight. `assumed`: no driver said so, but a phone. */
  by: 'entered' | 'chosen' | 'answered' | 'assumed'
}

const isWanted = (source: Source) => source === 'earlier state' || source === 'accepted change'

/** For time that the carrier hasn't heard from this phone: the strongest word first. Of two equal ones, the later duty counts. */
const ORDER: ((word: Word, source: Source) => boolean)[] = [
  ({ row, isOwn }, source) => isRecordedDriving(row) && (isOwn || source === 'another phone'),
  ({ isOwn }, source) => !isOwn && isWanted(source),
  ({ row }) => row.eventstatus === BY_OFFICE,
  // All else in the office's copy is what this phone told it before.
  ({ isOwn }, source) => isOwn && source === 'office',
  ({ by }) => by === 'entered',
  ({ by }) => by === 'chosen',
  ({ by }) => by === 'answered',
  () => true,
]

/** The joined day. What the phone holds already stays that row. */
export function joinDay(own: DayRow[], copy: NewElogRow[], known: Known): DayRow[] {
  const { source, ownLog = own, copysLog = copy, unread = [] } = known
  const mine = own.filter(tellsTime).map((row) => wordOf(row, ownLog))
  const theirs = (source === 'another phone' ? restingOn(copy, own) : copy)
    .filter(tellsTime)
    .map((row) => wordOf(row, copysLog, ownLog))
  const copysUntil = (word: Word, other: Word) => partingOf(word, other, source)

  const ownDuties = mine.flatMap((word) => {
    const lost = theirs.flatMap((other) => common(word, other, -Infinity, copysUntil(word, other)))
    return besides(word.row, word.by === 'assumed' ? [...lost, ...unread] : lost)
  })
  const copysDuties = theirs.flatMap((other) => {
    const lost = mine.flatMap((word) => common(word, other, copysUntil(word, other), Infinity))
    return besides(other.row, lost)
  })
  const duties = [...ownDuties, ...copysDuties]

  const ofCopy = copy.filter((row) => !isSignature(row) && !own.some((other) => isSameEntry(row, other)))
  const moves = [
    ...own.filter(isMoveRow).flatMap((move) => besides(move, isWanted(source) ? copysDuties : [])),
    ...(isWanted(source) ? copy : ofCopy)
      .filter(isMoveRow)
      .flatMap((move) => besides(move, source === 'another phone' ? [] : ownDuties)),
  ].flatMap((move) =>
    besides(
      move,
      duties.filter(({ status }) => status !== dutyUnder(move.status)),
    ),
  )
  const events = [...own.map((row) => asHeard(row, copy)), ...ofCopy].filter(isEvent)

  const signature = signatureFor(duties, own, copy, source)
  // A signed day stays as its signer had it, row by row.
  const isOwnSigned = own.some(isSignature) && !(own.every(isHeard) && copy.some(isSignature))
  const signer = isOwnSigned && !isWanted(source) ? own : copy
  const isWhole = signature.length > 0 && timeIn(signer) === timeIn(duties)
  const found = (isWhole ? signer : runsOf(duties) === runsOf(copy) ? copy : own).filter(isFound)
  const rows = [...(isWhole ? signer.filter(tellsTime) : duties), ...moves, ...found, ...events]
  const isMixed = !isWhole && ownDuties.length > 0 && copysDuties.length > 0
  const day = (isMixed ? joinRows(rows) : rows).map((row) => withNoteOf(row, own, copy, source))
  return [...day, ...signature]
}

const timeIn = (rows: DayRow[]) =>
  rows.filter(tellsTime).reduce((sum, { starttime, endtime }) => sum + endtime - starttime, 0)

/** The plan that joins the carrier's copy to a stored day. Where he doesn't hold it so, it goes to him again. */
export function planJoin(own: ElogRow[], copy: NewElogRow[], known: Known): DayPlan {
  const day = joinDay(own, copy, known)
  const marked = day.map((row) => {
    if (row.uploaded === ASSUMED) return row
    const twin = copy.find((other) => isSameTelling(row, other))
    const uploaded = twin ? twin.uploaded : heardOf(row, copy)
    return isWaiting(row) ? goesAgain({ ...row, uploaded }) : { ...row, uploaded }
  })
  const isHeld = marked.some(isWaiting) || copy.every((row) => day.some((other) => isSameTelling(row, other)))
  return planTo(own, isHeld ? marked : marked.map(goesAgain))
}

const isSameTelling = (row: DayRow, other: DayRow) =>
  hasSpan(row)(other) &&
  isSameEvent(row, other) &&
  row.eventstatus === other.eventstatus &&
  driversText(row.reason) === driversText(other.reason)

/** A rest that he began elsewhere goes on behind the end of the copy, whatever the phone that he had left was still telling. */
function restingOn(copy: DayRow[], own: DayRow[]): DayRow[] {
  const last = copy.filter(tellsTime).sort(byStart).at(-1)
  if (!last || last.status > SLEEPER) return copy
  const others = own.filter(
    (row) => tellsTime(row) && row.status !== last.status && row.starttime < last.starttime,
  )
  const endtime = Math.max(last.endtime, ...others.map((row) => row.endtime))
  return copy.map((row) => (row === last ? { ...last, endtime } : row))
}

/** `log` is that of its teller; for a duty of the carrier's copy, `ownLog` is the phone's. */
function wordOf(row: DayRow, log: DayRow[], ownLog?: DayRow[]): Word {
  const isOwn = ownLog === undefined
  const duties = log.filter(tellsTime)
  const before = (row: DayRow) =>
    duties.find((other) => {
      // With each phone that he takes, a row of another origin begins.
      const goesOn = isOwn || row.starttime === row.logdate || row.eventstatus === other.eventstatus
      return goesOn && other.status === row.status && other.endtime === row.starttime
    })
  let first = row
  for (let earlier = before(row); earlier; earlier = before(earlier)) first = earlier
  const since = first.starttime
  const beginsDay = since === first.logdate
  const left = duties.find(({ endtime }) => endtime === since)
  if (row.uploaded === ASSUMED || (ownLog && isGuess(row, since, beginsDay, left, ownLog)))
    return { row, isOwn, since, by: 'assumed' }

  const goesOn = duties.every(({ status, starttime }) => starttime < row.starttime || status === row.status)
  // "Driving since midnight" is all that he could answer to a phone without his log.
  const isAnswer = beginsDay && row.status === DRIVING
  const isEntered = isOwn && row.eventstatus === BY_DRIVER && !goesOn && !isAnswer
  // The row with which he took this phone looks like one that he has entered.
  if (isEntered && first !== row) return { row, isOwn, since: row.starttime, by: 'chosen' }
  if (isEntered) return { row, isOwn, since, by: 'entered' }
  return { row, isOwn, since, by: beginsDay && !left ? 'answered' : 'chosen' }
}

/**
 * A phone that knows nothing puts its driver to rest: since midnight, or since another one's last word. Not so one that has told
 * the duty before it.
 */
function isGuess(
  row: DayRow,
  since: number,
  beginsDay: boolean,
  left: DayRow | undefined,
  ownLog: DayRow[],
): boolean {
  const own = ownLog.filter(tellsTime)
  const isCutOff = own.some((other) => heardUntil(other) === since && since < other.endtime)
  const isOwnTold =
    left && own.some((other) => isSameEvent(left, other) && left.eventstatus === other.eventstatus)
  return row.status === OFF_DUTY && (beginsDay || isCutOff) && (!left || isOwnTold === true)
}

/** Up to when the other copy has the time that both tell. From then on it is the phone's. */
function partingOf(word: Word, other: Word, source: Source): number {
  const [own, copys] = [word.row, other.row]
  if (source === 'own copy') return -Infinity
  const isSameDuty = own.status === copys.status && own.eventstatus === copys.eventstatus
  // Truck, place and odometer are as the carrier has them, as far as he has heard the duty.
  if (isSameDuty && !isWanted(source)) return heardUntil(own)
  const placeOf = (told: Word) => ORDER.findIndex((isSo) => isSo(told, source))
  if ((placeOf(word) - placeOf(other) || other.since - word.since) >= 0) return Infinity
  // What the carrier had heard and tells otherwise now was changed by somebody who knew it.
  return source === 'earlier state' ? -Infinity : heardUntil(own)
}

/** The time that both tell, within these bounds. */
function common({ row }: Word, { row: other }: Word, from: number, until: number): Span[] {
  const starttime = Math.max(row.starttime, other.starttime, from)
  const endtime = Math.min(row.endtime, other.endtime, until)
  return starttime < endtime ? [{ starttime, endtime }] : []
}

/** What happened once, or marks the day as a whole: of such a mark there is one of its kind. */
const isSameEntry = (row: DayRow, other: DayRow) =>
  isSameEvent(row, other) || (row.status in MARKS && MARKS[row.status] === MARKS[other.status])

const MARKS: Record<number, string> = {
  [SHORT_HAUL_DAY]: 'radius',
  [NON_CDL_DAY]: 'radius',
  [HOURS_DEFERRED + 1]: 'deferred',
  [HOURS_DEFERRED + 2]: 'deferred',
  [HOURS_MADE_UP + 1]: 'made up',
  [HOURS_MADE_UP + 2]: 'made up',
}

/** What the carrier had heard, he or his workshop may have completed since. */
function asHeard(row: DayRow, copy: DayRow[]): DayRow {
  const told = row.uploaded === HEARD && isEvent(row) && copy.find((other) => isSameEntry(row, other))
  return told ? { ...told, rowid: row.rowid } : row
}

const isHeard = ({ uploaded }: DayRow) => uploaded === HEARD
/** By the rules, which look again when the day is open. */
const isFound = (row: DayRow) => isViolationRow(row) || row.status === INTERMEDIATE_LOG
const isSignature = ({ status }: DayRow) => status === CERTIFIED
const isEvent = (row: DayRow) => !tellsTime(row) && !isMoveRow(row) && !isFound(row) && !isSignature(row)

/** A signature stands under the duties for which it was given, and under no others. */
function signatureFor(duties: DayRow[], own: DayRow[], copy: DayRow[], source: Source): DayRow[] {
  const [mine, theirs] = [own, copy].map((rows) => rows.filter(isSignature))
  const [isMine, isTheirs] = [own, copy].map((rows) => runsOf(rows) === runsOf(duties))
  const isLeftOver = source === 'office' && mine.some(({ uploaded }) => uploaded === ASSUMED)
  if (isWanted(source) && isTheirs && theirs.length > 0) return theirs
  if (mine.length > 0 && isMine) return isLeftOver ? [] : mine
  if (!isTheirs || source === 'office') return []
  // The office leaves it in its copy when it changes the day. Whether it came later, only the next upload tells.
  return mine.length === 0 && copy.some(isOffices)
    ? theirs.map((row) => ({ ...row, uploaded: ASSUMED }))
    : theirs
}

const isOffices = (row: DayRow) => tellsTime(row) && row.eventstatus === BY_OFFICE

/** The duties of a day as one text, however many rows tell them. A rest may go on after it was signed. */
function runsOf(rows: DayRow[]): string {
  const duties = rows.filter(tellsTime).sort(byStart)
  const begun = duties.filter(({ status, starttime }, place) => {
    const before = duties[place - 1]
    return before?.status !== status || before.endtime < starttime
  })
  const last = duties.at(-1)
  const end = last && last.status > SLEEPER ? last.endtime : ''
  return [...begun.map(({ status, starttime }) => `${status} ${starttime}`), end].join()
}

/** What was written on a duty stays with it. Of two texts the office's counts, and then what it hadn't heard from this phone. */
function withNoteOf(row: DayRow, own: DayRow[], copy: DayRow[], source: Source): DayRow {
  if (!tellsTime(row)) return row
  const [mine, theirs] = [own, copy].map((rows) =>
    rows.find((other) => tellsTime(other) && isSameEvent(row, other)),
  )
  const isLater = isWanted(source) || mine?.uploaded === HEARD || theirs?.eventstatus === BY_OFFICE
  const first = isLater && theirs ? [theirs] : [mine, theirs]
  const text = first.map((told) => driversText(told?.reason ?? '')).find(Boolean) ?? ''
  return driversText(row.reason) === text
    ? row
    : { ...row, reason: [...regulationNotes(row.reason), text].join(' ') }
}
