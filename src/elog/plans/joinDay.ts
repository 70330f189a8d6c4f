// Joins two copies of a log day: this phone's, and the carrier's, into which the office and the driver's other phones write. Whose duty
// counts, `joinDuties` decides. Of notes, odometers, events and special moves, each side keeps what it has changed since phone and carrier
// last agreed.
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
  byStart,
  type DayPlan,
  type DayRow,
  hasSpan,
  isAt,
  isBorderRow,
  isDutyOrMove,
  isMoveRow,
  isViolationRow,
  outsideOf,
  overlap,
  planTo,
  type Span,
  shared,
  tellsTime,
} from '../rows/dayRows.ts'
import {
  goesAgain,
  heardOf,
  heardPart,
  isPartlyHeard,
  isSameEvent,
  isWaiting,
  tellsBeginning,
  timeOf,
  UNSURE,
} from '../rows/heard.ts'
import { driversText, regulationNotes } from '../rows/notes.ts'
import { dutyUnder } from '../specialMoves.ts'
import { isWanted, joinDuties, type Known, type Source, withTap } from './joinDuties.ts'
import { joinRows } from './joinRows.ts'
import { isSaidAlike, joinSaid } from './joinSaid.ts'

/** The joined day. Rows that the phone has already keep their `rowid`. */
export function joinDay(ownRows: DayRow[], copysRows: NewElogRow[], known: Known): DayRow[] {
  const { source } = known
  const own = namedByCarrier(withTap(ownRows, known.tappedAt), copysRows)
  const copy = namedByCarrier(copysRows, ownRows)
  // If the driver wants an earlier state back, nothing counts that he has changed since. So his present day is what both agree on.
  const agreed = isWanted(source)
    ? own
    : namedByCarrier(known.agreed ?? own.flatMap(heardPart), [...copysRows, ...ownRows])
  const { mine, theirs } = joinDuties(own, copy, { ...known, agreed })
  const isToldOtherwise = (row: DayRow) =>
    own.some((other) => tellsTime(other) && overlap(other, row) && !isOneWord(other, row))
  const days = { own, copy, agreed, elsewhere: theirs.filter(isToldOtherwise) }
  const duties = [...mine, ...theirs]
  const signature = signatureFor(duties, days, source)
  // A signed day keeps the very rows that the driver signed. It doesn't if the other copy has news: a change of the office's, or something
  // that he has said with another phone.
  const isNewSince = (row: DayRow) => !agreed.some((other) => isSameTelling(other, row))
  const isWhole = signature.length > 0 && !copy.some(isNewSince) && timeIn(own) === timeIn(duties)
  const judged = (!isWhole && runsOf(duties) === runsOf(copy) ? copy : own).filter(isFound)
  // This phone may have found a violation that the carrier doesn't know yet, and the driver may have explained it.
  const isNews = (row: DayRow) => ![...judged, ...agreed].some((other) => isTwin(other, row))
  const found = [...judged, ...own.filter((row) => isViolationRow(row) && isNews(row))]

  // A special move belongs to the duty under it.
  const isTheirs = (row: DayRow) => isDutyOrMove(row) && theirs.some(isAt(row.starttime))
  const rows = [
    ...(isWhole ? own.filter(tellsTime) : duties),
    ...movesOver({ mine, theirs }, days, source),
    ...found,
    ...eventsOf(days, source),
  ].map((row) => (isWanted(source) ? withNoteOf(row, days) : withChanges(row, days, duties, isTheirs(row))))
  // Time that the phone had filled was kept apart (`isFilledBeside`) until the carrier's copy came. Now it may join its neighbours.
  const isMixed = !isWhole && (source === 'own copy' || (mine.length > 0 && theirs.length > 0))
  const isApart = (earlier: DayRow, row: DayRow) => source === 'another phone' && !isOneWord(earlier, row)
  return [...(isMixed ? joinRows(rows, isApart) : rows), ...signature]
}

type Days = {
  /** This phone's. */
  own: DayRow[]
  /** The other one. */
  copy: DayRow[]
  /** As phone and carrier last agreed on it. */
  agreed: DayRow[]
  /** Duties from the other copy, at times when this phone told something else: the driver had left the other phone behind, in the yard or at a border. */
  elsewhere: DayRow[]
}

/**
 * The row with what both sides have said of it since they agreed: note, odometer and the like. Where both have changed the same, the office
 * counts more than the driver. If they had never agreed on this duty, the driver may have begun it anew on another phone: then only that
 * phone's word counts.
 */
function withChanges(row: DayRow, { own, copy, agreed }: Days, duties: DayRow[], isTheirs: boolean): DayRow {
  const [mine, theirs, before] = [own, copy, agreed].map((rows) => rows.find((other) => isTwin(other, row)))
  if (!mine && isOffices(row)) return withDriversWords(row, own, agreed)
  if (!mine || !theirs) return row
  // If the phone has only filled this time, the driver has deleted nothing there: what its row lacks is no change of his.
  const isFilled = isAssumed(mine) && !(before && isAssumed(before))
  const isBegunLater = isTheirs && !goesOn(mine, row, duties)
  if (isBegunLater && (!before || isFilled)) return row
  const said = isBegunLater && before ? claimedAs(mine, before) : mine
  const copies = { agreed: isFilled ? undefined : before, mine: said, theirs }
  const isEntered = theirs.eventstatus === BY_OFFICE || theirs.eventstatus > mine.eventstatus
  const isTheirWord = isFilled || isEntered || (isTheirs && !before)
  return joinSaid(row, copies, isTheirWord ? 'theirs' : 'mine')
}

/**
 * The row with the exemptions that `mine` claims. They count for all of a duty, also behind another one that somebody has entered in its
 * midst. Its note and odometer stand only where it begins.
 */
function claimedAs(mine: DayRow, row: DayRow): DayRow {
  const { direction, moveType, ...exemptions } = getAuthority(mine.authority)
  const reason = [...regulationNotes(mine.reason), driversText(row.reason)].join(' ')
  return { ...row, reason, authority: setAuthority(row.authority, exemptions) }
}

/** Whether `row` only continues the earlier duty, with no other in between. Then what was said of that one is said of `row`, too. */
const goesOn = ({ starttime }: DayRow, row: DayRow, duties: DayRow[]) => {
  const between = { starttime, endtime: row.starttime }
  return duties.every((other) => other.status === row.status || !overlap(other, between))
}

/**
 * The office has made another duty of this row. What the driver has added to the old duty since then stays: his 16-hour exception, which counts
 * for the whole day, and his note and odometer, if the new duty begins when the old one did.
 */
function withDriversWords(row: DayRow, own: DayRow[], agreed: DayRow[]): DayRow {
  const dutyThen = (rows: DayRow[]) => rows.find((other) => tellsTime(other) && overlap(other, row))
  const [mine, before] = [dutyThen(own), dutyThen(agreed)]
  if (!mine || !before) return row
  const { reason, assetid, odometer, driveodomedit } = mine
  const isBegunAlike = mine.status === before.status && mine.starttime === row.starttime
  const words = isBegunAlike ? { reason, assetid, odometer, driveodomedit } : {}
  const { long16 } = getAuthority(mine.authority)
  const said = { ...before, ...words, authority: setAuthority(before.authority, { long16 }) }
  return joinSaid(row, { agreed: before, mine: said, theirs: row }, 'theirs')
}

/**
 * The row with the note that the driver wants back. If there was none then, what he has written since stays. A recorded drive stays, and gets the
 * earlier note, too.
 */
function withNoteOf(row: DayRow, { own, copy }: Days): DayRow {
  const [wanted, mine = row] = [copy, own].map((rows) => rows.find((other) => isTwin(other, row)))
  if (!wanted) return row
  const words = driversText(wanted.reason) || driversText(mine.reason)
  return { ...row, reason: [...regulationNotes(wanted.reason), words].join(' ') }
}

const isTwin = (other: DayRow, row: DayRow) =>
  isViolationRow(row)
    ? other.status === row.status && other.starttime === row.starttime && breachIn(other) === breachIn(row)
    : tellsBeginning(other, row)

/** A violation's text without its numbers: while the driver goes on, it counts the hours. */
const breachIn = ({ violation }: DayRow) => violation?.replace(/\d+/g, '')

/** Gives the carrier's ids to trailers that were made on a phone: one of the copies may have them already. */
function namedByCarrier<Row extends DayRow>(rows: Row[], others: DayRow[]): Row[] {
  const named = unknownTo(rows, others)
  return rows.map((row) => {
    const { inspectionassetid } = row
    const isNamed = (other: DayRow) => isSameEvent({ ...other, inspectionassetid }, row)
    const carriers = Number(inspectionassetid) > LAST_SERVER_ID && named.find(isNamed)
    return carriers ? { ...row, inspectionassetid: carriers.inspectionassetid } : row
  })
}

/** The events of both copies, as fuel stops. An event that one side has deleted since they agreed doesn't come back from the other. */
function eventsOf({ own, copy, agreed, elsewhere }: Days, source: Source): DayRow[] {
  const isGoneFrom = (rows: DayRow[]) => (row: DayRow) =>
    agreed.some((other) => isSameEntry(row, other)) &&
    rows.filter(isTold).some(isAt(timeOf(row))) &&
    !rows.some((other) => isSameEntry(row, other))
  const isGone = (row: DayRow) =>
    source === 'another phone' &&
    (isGoneFrom(copy)(row) || (isBorderRow(row) && elsewhere.some(isAt(row.starttime))))
  const kept = own.filter((row) => isEvent(row) && !isGone(row))
  const news = copy.filter((row) => !isGoneFrom(own)(row))
  return [...kept, ...unknownTo(kept, news).filter(isEvent)]
}

/** A duty that somebody said. Under one that a phone has only filled, missing events were lost, and not deleted. */
const isTold = (row: DayRow) => tellsTime(row) && !isAssumed(row)

/**
 * The special moves of both copies, as far as the duty under them is still one of theirs: yard moves on duty, personal conveyance off duty.
 * A move that one side has taken back since they agreed doesn't come back.
 */
function movesOver(
  { mine, theirs }: Record<'mine' | 'theirs', DayRow[]>,
  { own, copy, agreed, elsewhere }: Days,
  source: Source,
): DayRow[] {
  const isElsewhere = source === 'another phone'
  const lost = isElsewhere ? [...takenBackIn(copy, agreed), ...elsewhere] : []
  // Behind the end of the copy, the driver's duty may have gone on by the same word. Then its move has gone on, too.
  const goesOn = (row: DayRow) =>
    theirs.some(({ endtime, ...last }) => endtime === row.starttime && isOneWord(last, row))
  const endOf = ({ endtime }: Span) => mine.filter(goesOn).find(isAt(endtime))?.endtime ?? endtime
  const ownMoves = own.filter(isMoveRow).flatMap((move) => outsideOf(move, isWanted(source) ? theirs : lost))
  const copysMoves = copy
    .filter(isMoveRow)
    .map((move) => ({ ...move, endtime: endOf(move) }))
    .flatMap((move) =>
      outsideOf(move, [...ownMoves, ...takenBackIn(own, agreed), ...(isElsewhere ? [] : mine)]),
    )
  const othersThan = (under: number) => [...mine, ...theirs].filter(({ status }) => status !== under)
  return [...ownMoves, ...copysMoves].flatMap((move) => outsideOf(move, othersThan(dutyUnder(move.status))))
}

/** The time of special moves that both had agreed on, and that these rows tell without them now. */
const takenBackIn = (rows: DayRow[], agreed: DayRow[]): Span[] =>
  agreed.filter(isMoveRow).flatMap((move) => {
    const left = outsideOf(
      move,
      rows.filter(({ status }) => status === move.status),
    )
    return left.flatMap((span) => rows.filter(isTold).flatMap((row) => shared(span, row)))
  })

const unknownTo = (own: DayRow[], copy: DayRow[]) =>
  copy.filter((row) => !own.some((other) => isSameEntry(row, other)))

const timeIn = (rows: DayRow[]) =>
  rows.filter(tellsTime).reduce((sum, { starttime, endtime }) => sum + endtime - starttime, 0)

/** The plan that joins the carrier's copy to a stored day. Where the copy differs, the day goes up again. */
export function planJoin(own: ElogRow[], copy: NewElogRow[], known: Known): DayPlan {
  const day = joinDay(own, copy, known)
  // The office may have replaced a row that the carrier had heard from this phone: it was heard all the same.
  const heard = known.source === 'own copy' ? [...copy, ...own] : copy
  const marked = day.map((row) => {
    if (row.uploaded === UNSURE) return row
    // If only the claim differs, the row goes up, too: the next phone must know who has said it last.
    const twin = copy.find((other) => isSameTelling(row, other) && isOneWord(row, other))
    const uploaded = twin ? twin.uploaded : heardOf(row, heard)
    return isWaiting(row) ? goesAgain({ ...row, uploaded }) : { ...row, uploaded }
  })
  const isHeld = marked.some(isWaiting) || copy.every((row) => day.some((other) => isSameTelling(row, other)))
  const sent = isHeld ? marked : marked.map(goesAgain)
  const plan = planTo(own, sent)
  // The day goes up, and the carrier's answer decides. Until then they haven't agreed on it.
  const isOpen = known.source === 'own copy' && sent.some(isWaiting)
  return isOpen ? plan : { ...plan, agreed: copy.flatMap(heardPart) }
}

const isSameTelling = (row: DayRow, other: DayRow) =>
  hasSpan(row)(other) &&
  isSameEvent(row, other) &&
  row.eventstatus === other.eventstatus &&
  isSaidAlike(row, other)

/** Whether both rows are the same event, or marks of the same kind: a day defers either one hour or two. */
const isSameEntry = (row: DayRow, other: DayRow) =>
  isSameEvent(row, other) || MARKS.some((kind) => [row, other].every(({ status }) => kind.includes(status)))

const MARKS: number[][] = [
  [SHORT_HAUL_DAY, NON_CDL_DAY],
  [HOURS_DEFERRED + 1, HOURS_DEFERRED + 2],
  [HOURS_MADE_UP + 1, HOURS_MADE_UP + 2],
]

/** A row that the app finds by itself. On a day that isn't signed, it will look again. */
const isFound = (row: DayRow) => isViolationRow(row) || row.status === INTERMEDIATE_LOG
const isSignature = ({ status }: DayRow) => status === CERTIFIED
const isEvent = (row: DayRow) => !tellsTime(row) && !isMoveRow(row) && !isFound(row) && !isSignature(row)

/** Whether the driver has taken back his signature on one of his phones. One that a change of the office's has ended doesn't count. */
function isUnsignedSince({ own, copy, agreed }: Days): boolean {
  if (!copy.some(isSignature)) return copy.some(isTold)
  const isKnown = agreed.some(isSignature) && !agreed.some(isOffices) && runsOf(agreed) === runsOf(copy)
  return isKnown && own.some(isTold) && !own.some(isSignature)
}

/** The signature that still counts. It does if the joined duties are those that the driver signed. */
function signatureFor(duties: DayRow[], days: Days, source: Source): DayRow[] {
  const { own, copy } = days
  const isTakenBack = source === 'another phone' && isUnsignedSince(days)
  const [mine, theirs] = [own, copy].map((rows) =>
    rows.filter((row) => isSignature(row) && !(isTakenBack && isPartlyHeard(row))),
  )
  const [isMine, isTheirs] = [own, copy].map((rows) => runsOf(rows) === runsOf(duties))
  const isLeftOver = source === 'office' && mine.some(({ uploaded }) => uploaded === UNSURE)
  if (isWanted(source) && isTheirs && theirs.length > 0) return theirs
  if (mine.length > 0 && isMine) return isLeftOver ? [] : mine
  if (!isTheirs || source === 'office') return []
  // The office leaves the signature in the day that it changes. Whether the driver signed after that, the next upload's answer tells.
  return copy.some(isOffices) ? theirs.map((row) => ({ ...row, uploaded: UNSURE })) : theirs
}

export const isOffices = (row: DayRow) => tellsTime(row) && row.eventstatus === BY_OFFICE

/** A day's duties as one text, to compare days. Neither the number of rows counts nor the end of the last rest, which may go on. */
function runsOf(rows: DayRow[]): string {
  const duties = rows.filter(tellsTime).sort(byStart)
  const begun = duties.filter(({ status }, place) => duties[place - 1]?.status !== status)
  const last = duties.at(-1)
  const end = last && last.status > SLEEPER ? last.endtime : ''
  return [...begun.map(({ status, starttime }) => `${status} ${starttime}`), end].join()
}
