// Each duty row bears a claim: who said that the driver did this, and when. It stands behind the twelve slots of `authority`, which the
// carrier gives back as they came. The number is a minute since 1970. "3@29683320": somebody said "on duty" in that minute. "0?29683320":
// nobody said "off duty". A phone filled the time after the driver's last word that it knew, which was of that minute.
import { MINUTE } from '../../core/text/units.ts'
import { BY_OFFICE, type ElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { markOf } from './authority.ts'

type Claimed = Pick<ElogRow, 'status' | 'starttime' | 'eventstatus' | 'authority' | 'uploaded'>
type Duty = Pick<Claimed, 'status' | 'authority'>

const SLOT = 12
const FORM = /^(\d+)([@?])(\d+)$/

function claimIn({ status, authority }: Duty) {
  const [, duty, sign, minute] = FORM.exec(authority?.split('|')[SLOT] ?? '') ?? []
  // If the duty isn't the claim's, the office has changed it since: the claim is void.
  return duty === String(status) ? { isAssumed: sign === '?', at: Number(minute) * MINUTE } : undefined
}

function withClaim<Row extends Duty>(row: Row, sign: '@' | '?', at: number): Row {
  const slots = (row.authority ?? '').split('|')
  const others = [...slots, ...Array(SLOT).fill('')].slice(0, SLOT)
  const claim = `${row.status}${sign}${Math.floor(at / MINUTE)}`
  return { ...row, authority: [...others, claim, ...slots.slice(SLOT + 1)].join('|') }
}

/** The row as somebody's word of the time `at`. */
export const said = <Row extends Duty>(row: Row, at: number): Row => withClaim(row, '@', at)

/** The row as a phone's assumption. `at`: when the driver said his last word before it. */
export const assumed = <Row extends Duty>(row: Row, at = 0): Row => withClaim(row, '?', at)

/**
 * The row as what follows the `last` duty where nobody says anything: that duty goes on, by the same word and with the same mark, or a phone
 * assumes this one.
 */
export function following<Row extends Duty>(row: Row, last: Claimed | undefined): Row {
  const goesOn = last?.status === row.status && !isAssumed(last)
  const marked = { ...row, authority: goesOn ? markOf(last.authority) : '' }
  return (goesOn ? said : assumed)(marked, last ? saidAt(last) : 0)
}

/** When the row was said. A row without a claim, of an older phone or of the office, counts as said when it began. */
export const saidAt = (row: Claimed): number => claimIn(row)?.at ?? row.starttime

/** Whether nobody has said this duty. */
export const isAssumed = (row: Claimed): boolean => claimIn(row)?.isAssumed ?? false

/** Whether the office has changed the duty itself. If it has only added a note, the claim still fits the duty. */
export const isSaidByOffice = (row: Claimed): boolean =>
  row.eventstatus === BY_OFFICE && claimIn(row) === undefined

/**
 * The driver's later answer to what he did in a time that the phone hadn't recorded. It counts more than a phone's assumption. What he said
 * at that time, on another phone for example, counts more than the answer.
 */
export const answered = <Row extends Duty>(row: Row): Row => said(row, 0)
export const isAnswer = (row: Duty): boolean => claimIn(row)?.at === 0 && !claimIn(row)?.isAssumed

/**
 * Whether the log may make one row of both. Recorded rows of the same duty are joined, also if the driver has said that duty again in
 * between. His own entries and answers stay as he said them.
 */
export const mayGoOnIn = (row: Claimed, other: Claimed): boolean =>
  row.eventstatus === other.eventstatus &&
  isAnswer(row) === isAnswer(other) &&
  (row.eventstatus === RECORDED || isOneWord(row, other))

/** Whether both rows follow from the same word. Rows of an older phone, without a claim, may always do. */
export function isOneWord(row: Claimed, other: Claimed): boolean {
  const [one, two] = [claimIn(row), claimIn(other)]
  return one && two
    ? one.at === two.at && one.isAssumed === two.isAssumed
    : isAssumed(row) === isAssumed(other)
}
