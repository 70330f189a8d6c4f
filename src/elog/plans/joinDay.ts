// A log day that two have told: this phone, and the carrier's copy, into which the office and the driver's other phones write.
// Whose duty counts, `joinDuties` says; of all else, both keep what they have changed since they last agreed.
import { LAST_SERVER_ID } from '../../records/carrier/referenceLists.ts'
import {
  BY_OFFICE,
  CERTIFIED,
  type ElogRow,
  HOURS_DEFERRED,
  HOURS_MADE_UP,
  INTERMEDIATE_LOG,
  type NewElogRow,
  NON_CDL_DAY,
  SHORT_HAUL_DAY,
  SLEEPER,
} from '../../records/log/elogRow.ts'
import { getAuthority, setAuthority } from '../rows/authority.ts'
import { isAssumed, isOneWord } from '../rows/claim.ts'
import {
  besides,
  byStart,
  type DayPlan,
  type DayRow,
  hasSpan,
  isAt,
  isMoveRow,
  isViolationRow,
  overlap,
  planTo,
  type Span,
  shared,
  tellsTime,
} from '../rows/dayRows.ts'
import {
  goesAgain,
  HEARD,
  heardOf,
  heardPart,
  isSameEvent,
  isWaiting,
  tellsBeginning,
  timeOf,
  UNHEARD,
  UNSURE,
} from '../rows/heard.ts'
import { dutyUnder } from '../specialMoves.ts'
import { isWanted, joinDuties, type Known, type Source, withTap } from './joinDuties.ts'
import { joinRows } from './joinRows.ts'
import { isSaidAlike, joinSaid } from './joinSaid.ts'

/** The joined day. What the phone holds already stays that row. */
export function joinDay(ownRows: DayRow[], copysRows: NewElogRow[], known: Known): DayRow[] {
  const { source } = known
  const own = namedByCarrier(withTap(ownRows, known.tappedAt), copysRows)
  const copy = namedByCarrier(copysRows, ownRows)
  // What the driver wants back takes the place of all that he has changed since.
  const agreed = isWanted(source)
    ? own
    : namedByCarrier(known.agreed ?? own.flatMap(heardPart), [...copysRows, ...ownRows])
  const days = { own, copy, agreed }
  const { mine, theirs } = joinDuties(own, copy, { ...known, agreed })
  const duties = [...mine, ...theirs]
  const signature = signatureFor(duties, days, source)
  // A signed day stays as its signer had it, row by row, but for what the office has confirmed since, or he has said elsewhere.
  const signer = signerOf(own, copy, source)
  const isOfficesNews = (row: DayRow) => isOffices(row) && !agreed.some((told) => isSameTelling(told, row))
  const isOvertaken = signer === own && copy.some((row) => isOfficesNews(row) || isSaidSince(agreed)(row))
  const isWhole = signature.length > 0 && !isOvertaken && timeIn(signer) === timeIn(duties)
  const judged = (isWhole ? signer : runsOf(duties) === runsOf(copy) ? copy : own).filter(isFound)
  // The carrier doesn't know yet what this phone has just found, and the driver may have explained it already.
  const isNews = (row: DayRow) => ![...judged, ...agreed].some((other) => isTwin(other, row))
  const found = [...judged, ...own.filter((row) => isViolationRow(row) && isNews(row))]

  const rows = [
    ...(isWhole ? signer.filter(tellsTime) : duties),
    ...movesOver(duties, mine, days, source),
    ...found,
    ...eventsOf(days, source),
  ].map((row) =>
    isWanted(source) ? withNoteOf(row, copy) : withChanges(row, days, duties, theirs.includes(row)),
  )
  // What the phone had filled has waited beside its neighbours for the carrier's own copy.
  const isMixed = source === 'own copy' || (mine.length > 0 && theirs.length > 0)
  return [
    ...(isMixed ? joinRows(rows, source === 'another phone' ? isOtherWord : undefined) : rows),
    ...signature,
  ]
}

const isOtherWord = (earlier: DayRow, row: DayRow) => !isOneWord(earlier, row)

/** A log day as each of the two has it, and as the carrier had it when the phone last knew. */
type Days = Record<'own' | 'copy' | 'agreed', DayRow[]>

/**
 * What both tell is as each has changed it since. The office's word outweighs the driver's where both changed the same. A duty on
 * which they had never agreed may be one that he began anew elsewhere: then it is as it was told there.
 */
function withChanges(row: DayRow, { own, copy, agreed }: Days, duties: DayRow[], isTheirs: boolean): DayRow {
  const [mine, theirs, before] = [own, copy, agreed].map((rows) => rows.find((other) => isTwin(other, row)))
  if (!mine && isOffices(row)) return withWords(row, own, agreed)
  if (!mine || !theirs || (isTheirs && !before && !goesOn(mine, row, duties))) return row
  // Where the phone has only filled the time, what is missing there isn't missing by his will.
  const isFilled = isAssumed(mine)
  const copies = { agreed: isFilled ? undefined : before, mine, theirs }
  const isEntered = theirs.eventstatus === BY_OFFICE || theirs.eventstatus > mine.eventstatus
  const isTheirWord = isFilled || isEntered || (isTheirs && !before)
  return joinSaid(row, copies, isTheirWord ? 'theirs' : 'mine')
}

/** Nothing else lies between: what was said of the one is said of the other. */
const goesOn = (told: DayRow, row: DayRow, duties: DayRow[]) =>
  duties.every(
    (other) =>
      other.status === row.status || other.endtime <= told.starttime || row.starttime <= other.starttime,
  )

/**
 * The office has made another duty of it. That he has claimed the 16-hour exception since counts for the day, whatever he did; his
 * note and odometer are those of the time at which it begins.
 */
function withWords(row: DayRow, own: DayRow[], agreed: DayRow[]): DayRow {
  const [mine, before] = [own, agreed].map((rows) =>
    rows.find((told) => tellsTime(told) && overlap(told, row)),
  )
  if (!mine || !before) return row
  const { long16 } = getAuthority(mine.authority)
  const isBegunAlike = mine.status === before.status && mine.starttime === row.starttime
  const { reason, assetid, odometer, driveodomedit } = isBegunAlike ? mine : before
  const authority = setAuthority(before.authority, { long16 })
  const said = { ...before, reason, assetid, odometer, driveodomedit, authority }
  return joinSaid(row, { agreed: before, mine: said, theirs: row }, 'theirs')
}

/** Of a duty on which both had agreed. */
const isSaidSince = (agreed: DayRow[]) => (row: DayRow) => {
  const before = tellsTime(row) && agreed.find((told) => isTwin(told, row))
  return before && !isSaidAlike(before, row)
}

/** What he wants back are his own words, also on a drive that stays as it was recorded. */
function withNoteOf(row: DayRow, copy: DayRow[]): DayRow {
  const told = copy.find((other) => isTwin(other, row))
  return told ? { ...row, reason: told.reason } : row
}

const isTwin = (told: DayRow, row: DayRow) =>
  isViolationRow(row)
    ? told.status === row.status && told.starttime === row.starttime && breachIn(told) === breachIn(row)
    : tellsBeginning(told, row)

/** The text of one that goes on counts its hours. */
const breachIn = ({ violation }: DayRow) => violation?.replace(/\d+/g, '')

/** A trailer that was made on a phone has an id of that phone's in the one copy, and may have the carrier's in the other one. */
function namedByCarrier<Row extends DayRow>(rows: Row[], others: DayRow[]): Row[] {
  const named = unknownTo(rows, others)
  return rows.map((row) => {
    const { inspectionassetid } = row
    const isNamed = (other: DayRow) => isSameEvent({ ...other, inspectionassetid }, row)
    const carriers = isMadeOnPhone(inspectionassetid) && named.find(isNamed)
    return carriers ? { ...row, inspectionassetid: carriers.inspectionassetid } : row
  })
}

const isMadeOnPhone = (id: number | null) => Number(id) > LAST_SERVER_ID

/** What happened on the way. What the one has deleted or replaced since they agreed, the other doesn't bring back. */
function eventsOf({ own, copy, agreed }: Days, source: Source): DayRow[] {
  const isGoneFrom = (rows: DayRow[]) => (row: DayRow) =>
    agreed.some((other) => isSameEntry(row, other)) &&
    rows.some(isToldAt(timeOf(row))) &&
    !rows.some((other) => isSameEntry(row, other))
  const isGone = source === 'another phone' ? isGoneFrom(copy) : () => false
  const news = copy.filter((row) => !isGoneFrom(own)(row))
  return [...own.filter((row) => isEvent(row) && !isGone(row)), ...unknownTo(own, news).filter(isEvent)]
}

/** Where a phone has lost a part of the day and filled it, nobody has taken anything away. */
const isTold = (row: DayRow) => tellsTime(row) && !isAssumed(row)
const isToldAt = (time: number) => (row: DayRow) => isTold(row) && isAt(time)(row)

/** The special moves of both, where the duty under them is still theirs, but for those that one of the two has taken back. */
function movesOver(duties: DayRow[], mine: DayRow[], { own, copy, agreed }: Days, source: Source): DayRow[] {
  const isAnew = isWanted(source)
  const isElsewhere = source === 'another phone'
  const theirs = duties.filter((row) => !mine.includes(row))
  const ownMoves = own
    .filter(isMoveRow)
    .flatMap((move) => besides(move, isAnew ? theirs : isElsewhere ? takenBackIn(copy, agreed) : []))
  const copysMoves = copy
    .filter(isMoveRow)
    .flatMap((move) =>
      besides(move, [...ownMoves, ...takenBackIn(own, agreed), ...(isElsewhere ? [] : mine)]),
    )
  const othersThan = (under: number) => duties.filter(({ status }) => status !== under)
  return [...ownMoves, ...copysMoves].flatMap((move) => besides(move, othersThan(dutyUnder(move.status))))
}

/** The time of special moves that these rows tell without them, although both had agreed on them. */
const takenBackIn = (rows: DayRow[], agreed: DayRow[]): Span[] =>
  agreed.filter(isMoveRow).flatMap((move) => {
    const left = besides(
      move,
      rows.filter(({ status }) => status === move.status),
    )
    return left.flatMap((span) => rows.filter(isTold).flatMap((row) => shared(span, row)))
  })

const unknownTo = (own: DayRow[], copy: DayRow[]) =>
  copy.filter((row) => !own.some((other) => isSameEntry(row, other)))

/** Whose rows stand under a signature: the carrier's, if there is one, and all of the phone's has been heard there. */
function signerOf(own: DayRow[], copy: DayRow[], source: Source): DayRow[] {
  const isHeard = own.every(({ uploaded }) => uploaded === HEARD)
  return isWanted(source) || isHeard || !own.some(isSignature) ? copy : own
}

const timeIn = (rows: DayRow[]) =>
  rows.filter(tellsTime).reduce((sum, { starttime, endtime }) => sum + endtime - starttime, 0)

/** The plan that joins the carrier's copy to a stored day. Where the copy differs, the day goes up again. */
export function planJoin(own: ElogRow[], copy: NewElogRow[], known: Known): DayPlan {
  const day = joinDay(own, copy, known)
  // What the office has replaced since in this phone's own log, the carrier had heard all the same.
  const heard = known.source === 'own copy' ? [...copy, ...own] : copy
  const marked = day.map((row) => {
    if (row.uploaded === UNSURE) return row
    // The next phone needs to know who has said it last.
    const twin = copy.find((other) => isSameTelling(row, other) && isOneWord(row, other))
    const uploaded = twin ? twin.uploaded : heardOf(row, heard)
    return isWaiting(row) ? goesAgain({ ...row, uploaded }) : { ...row, uploaded }
  })
  const isHeld = marked.some(isWaiting) || copy.every((row) => day.some((other) => isSameTelling(row, other)))
  const sent = isHeld ? marked : marked.map(goesAgain)
  const plan = planTo(own, sent)
  // The day goes up, and the carrier has the last word: until then, what the phone holds otherwise isn't agreed on.
  const isOpen = known.source === 'own copy' && sent.some(isWaiting)
  return isOpen ? plan : { ...plan, agreed: copy.flatMap(heardPart) }
}

const isSameTelling = (row: DayRow, other: DayRow) =>
  hasSpan(row)(other) &&
  isSameEvent(row, other) &&
  row.eventstatus === other.eventstatus &&
  isSaidAlike(row, other)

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

/** By the rules, which look again when the day is open. */
const isFound = (row: DayRow) => isViolationRow(row) || row.status === INTERMEDIATE_LOG
const isSignature = ({ status }: DayRow) => status === CERTIFIED
const isEvent = (row: DayRow) => !tellsTime(row) && !isMoveRow(row) && !isFound(row) && !isSignature(row)

/** On one of his phones he has taken back the signature that the carrier had. What the office has changed may have ended it. */
function isUnsignedSince({ own, copy, agreed }: Days): boolean {
  if (!copy.some(isSignature)) return copy.some(isTold)
  const isKnown = agreed.some(isSignature) && !agreed.some(isOffices) && runsOf(agreed) === runsOf(copy)
  return isKnown && own.some(isTold) && !own.some(isSignature)
}

/** A signature stands under the duties for which it was given, and under no others. */
function signatureFor(duties: DayRow[], days: Days, source: Source): DayRow[] {
  const { own, copy } = days
  const isTakenBack = source === 'another phone' && isUnsignedSince(days)
  const [mine, theirs] = [own, copy].map((rows) =>
    rows.filter((row) => isSignature(row) && !(isTakenBack && row.uploaded > UNHEARD)),
  )
  const [isMine, isTheirs] = [own, copy].map((rows) => runsOf(rows) === runsOf(duties))
  const isLeftOver = source === 'office' && mine.some(({ uploaded }) => uploaded === UNSURE)
  if (isWanted(source) && isTheirs && theirs.length > 0) return theirs
  if (mine.length > 0 && isMine) return isLeftOver ? [] : mine
  if (!isTheirs || source === 'office') return []
  // The office leaves it in its copy when it changes the day. Whether it came later, only the next upload tells.
  return copy.some(isOffices) ? theirs.map((row) => ({ ...row, uploaded: UNSURE })) : theirs
}

export const isOffices = (row: DayRow) => tellsTime(row) && row.eventstatus === BY_OFFICE

/** The duties of a day as one text, however many rows tell them. A rest may go on after it was signed. */
function runsOf(rows: DayRow[]): string {
  const duties = rows.filter(tellsTime).sort(byStart)
  const begun = duties.filter(({ status }, place) => duties[place - 1]?.status !== status)
  const last = duties.at(-1)
  const end = last && last.status > SLEEPER ? last.endtime : ''
  return [...begun.map(({ status, starttime }) => `${status} ${starttime}`), end].join()
}
