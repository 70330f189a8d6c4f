import { getAuthority } from '../rows/authority.ts'
import { mayGoOnIn } from '../rows/claim.ts'
import {
  byStart,
  type DayRow,
  isAt,
  isDutyOrMove,
  isDutyRow,
  isMoveRow,
  isOtherDrive,
  truckOfBoth,
} from '../rows/dayRows.ts'
import { movesByDuty } from '../specialMoves.ts'

/** Joins neighbouring duties that say the same into one row. A hole between them stays. `staysApart` keeps two rows apart all the same. */
export function joinRows(rows: DayRow[], staysApart = (_earlier: DayRow, _row: DayRow) => false): DayRow[] {
  const logged = rows.filter(isDutyRow).sort(byStart)
  const moves = movesByDuty(longestMoves(rows), logged)
  const duties: DayRow[] = []
  for (const row of logged) {
    const earlier = duties.at(-1)
    if (!earlier || !saysTheSame(earlier, row, moves) || staysApart(earlier, row)) duties.push(row)
    else {
      const endtime = Math.max(earlier.endtime, row.endtime)
      duties[duties.length - 1] = { ...earlier, endtime, assetid: truckOfBoth(earlier, row) }
    }
  }
  const others = rows.filter((row) => !isDutyOrMove(row))
  return [...others, ...duties, ...movesByDuty(moves, duties)].sort(byStart)
}

/** Of special moves that begin together, only the longest counts. */
const longestMoves = (rows: DayRow[]) =>
  rows
    .filter(isMoveRow)
    .sort((a, b) => byStart(a, b) || b.endtime - a.endtime)
    .filter((move, index, moves) => move.starttime !== moves[index - 1]?.starttime)

function saysTheSame(earlier: DayRow, row: DayRow, moves: DayRow[]): boolean {
  const move = moveAt(moves, row.starttime)
  return (
    row.starttime <= earlier.endtime &&
    row.status === earlier.status &&
    mayGoOnIn(earlier, row) &&
    !isOtherDrive(earlier, row) &&
    move === moveAt(moves, earlier.starttime) &&
    exemptionsOf(row) === exemptionsOf(earlier) &&
    (noteOf(row) === noteOf(earlier) || (move !== undefined && noteOf(row) === ''))
  )
}

const moveAt = (moves: DayRow[], time: number) => moves.find(isAt(time))?.status

function exemptionsOf({ authority }: DayRow): string {
  const { jobid, manAgExempt, waitTime, long16, fhExempt } = getAuthority(authority)
  return [jobid, manAgExempt, waitTime, long16, fhExempt].map((slot) => slot || '0').join('|')
}

/** What the driver said, without the marks of an edit and of an agriculture exemption. */
const noteOf = ({ reason }: DayRow) =>
  reason
    .replace(/Manual Edit(, ?)?/g, '')
    .replace(/\|Agriculture[^|]+\|/g, '')
    .trim()
    .toLowerCase()
