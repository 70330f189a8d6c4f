// A log day that two have told: this phone, and the carrier's copy, into which the office and the driver's other phones write.
// Whose duty counts, `joinDuties` says; what happened on the way is never lost.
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
import {
  besides,
  byStart,
  type DayPlan,
  type DayRow,
  hasSpan,
  isMoveRow,
  isViolationRow,
  planTo,
  tellsTime,
} from '../rows/dayRows.ts'
import { ASSUMED, goesAgain, HEARD, heardOf, isSameEvent, isWaiting, timeOf } from '../rows/heard.ts'
import { driversText, regulationNotes } from '../rows/notes.ts'
import { dutyUnder } from '../specialMoves.ts'
import { isWanted, joinDuties, type Known, type Source } from './joinDuties.ts'
import { joinRows } from './joinRows.ts'

/** The joined day. What the phone holds already stays that row. */
export function joinDay(ownRows: DayRow[], copysRows: NewElogRow[], known: Known): DayRow[] {
  const { source } = known
  const own = namedByCarrier(ownRows, copysRows)
  const copy = namedByCarrier(copysRows, ownRows)
  const { mine, theirs } = joinDuties(own, copy, known)
  const duties = [...mine, ...theirs]
  const signature = signatureFor(duties, own, copy, source)
  // A signed day stays as its signer had it, row by row.
  const signer = signerOf(own, copy, source)
  const isWhole = signature.length > 0 && timeIn(signer) === timeIn(duties)
  const found = (isWhole ? signer : runsOf(duties) === runsOf(copy) ? copy : own).filter(isFound)

  const rows = [
    ...(isWhole ? signer.filter(tellsTime) : duties),
    ...movesOver(mine, theirs, own, copy, source),
    ...found,
    ...own
      .filter((row) => isEvent(row) && !isTakenBack(row, copy, source))
      .map((row) => (isWanted(source) ? row : asHeard(row, copy))),
    ...unknownTo(own, copy).filter(isEvent),
  ]
  // What the phone had filled has waited beside its neighbours for the carrier's own copy.
  const isMixed = !isWhole && (source === 'own copy' || (mine.length > 0 && theirs.length > 0))
  const day = (isMixed ? joinRows(rows) : rows).map((row) => withNoteOf(row, own, copy, source))
  return [...day, ...signature]
}

/** A trailer that was made on a phone has an id of that phone's in the one copy, and may have the carrier's in the other one. */
function namedByCarrier<Row extends DayRow>(rows: Row[], others: DayRow[]): Row[] {
  const named = unknownTo(rows, others).filter(({ inspectionassetid }) => !isMadeOnPhone(inspectionassetid))
  return rows.map((row) => {
    const { inspectionassetid } = row
    const isNamed = (other: DayRow) => isSameEvent({ ...other, inspectionassetid }, row)
    const carriers = isMadeOnPhone(inspectionassetid) && named.find(isNamed)
    return carriers ? { ...row, inspectionassetid: carriers.inspectionassetid } : row
  })
}

const isMadeOnPhone = (id: number | null) => Number(id) > LAST_SERVER_ID

/** The special moves of both, where the duty under them is still theirs. */
function movesOver(
  mine: DayRow[],
  theirs: DayRow[],
  own: DayRow[],
  copy: DayRow[],
  source: Source,
): DayRow[] {
  const isAnew = isWanted(source)
  const ownMoves = own.filter(isMoveRow).flatMap((move) => besides(move, isAnew ? theirs : []))
  const copysMoves = (isAnew ? copy : unknownTo(own, copy))
    .filter(isMoveRow)
    .flatMap((move) => besides(move, source === 'another phone' ? [] : mine))
  const duties = [...mine, ...theirs]
  const othersThan = (under: number) => duties.filter(({ status }) => status !== under)
  return [...ownMoves, ...copysMoves].flatMap((move) => besides(move, othersThan(dutyUnder(move.status))))
}

const unknownTo = (own: DayRow[], copy: DayRow[]) =>
  copy.filter((row) => !own.some((other) => isSameEntry(row, other)))

/** Whose rows stand under a signature: the carrier's, if he has one and has heard all of the phone's. */
function signerOf(own: DayRow[], copy: DayRow[], source: Source): DayRow[] {
  const isHeard = own.every(({ uploaded }) => uploaded === HEARD) && copy.some(isSignature)
  return isWanted(source) || isHeard || !own.some(isSignature) ? copy : own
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
  const told = row.uploaded === HEARD && copy.find((other) => isSameEntry(row, other))
  const { rowid, peopleid, timezone } = row
  return told ? { ...told, rowid, peopleid, timezone } : row
}

/** The carrier had heard it, and tells its time without it: the driver has deleted or replaced it on another phone. */
const isTakenBack = (row: DayRow, copy: DayRow[], source: Source) =>
  source === 'another phone' &&
  row.uploaded === HEARD &&
  copy.some((other) => tellsTime(other) && other.starttime <= timeOf(row) && timeOf(row) < other.endtime) &&
  !copy.some((other) => isSameEntry(row, other))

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
  return copy.some(isOffices) ? theirs.map((row) => ({ ...row, uploaded: ASSUMED })) : theirs
}

export const isOffices = (row: DayRow) => tellsTime(row) && row.eventstatus === BY_OFFICE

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
  // The rest of a duty whose beginning the other copy tells otherwise.
  if (!mine && !theirs) return row
  const isLater = isWanted(source) || mine?.uploaded === HEARD || theirs?.eventstatus === BY_OFFICE
  const first = isLater && theirs ? [theirs] : [mine, theirs]
  const text = first.map((told) => driversText(told?.reason ?? '')).find(Boolean) ?? ''
  return driversText(row.reason) === text
    ? row
    : { ...row, reason: [...regulationNotes(row.reason), text].join(' ').trim() }
}
