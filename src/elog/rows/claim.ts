// Who said that the driver did this, and when. The claim travels with the row, behind the twelve slots of `authority`, which the carrier
// gives back as they came. "3@29683320" is on duty, said in that minute since 1970. "0?29683320" is off duty that nobody has said: a phone
// has filled the time behind the last word that it knew, which was said in that minute.
import { MINUTE } from '../../core/text/units.ts'
import { BY_OFFICE, type ElogRow, RECORDED } from '../../records/log/elogRow.ts'

type Claimed = Pick<ElogRow, 'status' | 'starttime' | 'eventstatus' | 'authority' | 'uploaded'>
type Duty = Pick<Claimed, 'status' | 'authority'>

const SLOT = 12
const FORM = /^(\d+)([@?])(\d+)$/

function claimIn({ status, authority }: Duty) {
  const [, duty, sign, minute] = FORM.exec(authority?.split('|')[SLOT] ?? '') ?? []
  // The office has made another duty of the row since.
  return duty === String(status) ? { isAssumed: sign === '?', at: Number(minute) * MINUTE } : undefined
}

function withClaim<Row extends Duty>(row: Row, sign: '@' | '?', at: number): Row {
  const slots = (row.authority ?? '').split('|')
  const others = [...slots, ...Array(SLOT).fill('')].slice(0, SLOT)
  const claim = `${row.status}${sign}${Math.floor(at / MINUTE)}`
  return { ...row, authority: [...others, claim, ...slots.slice(SLOT + 1)].join('|') }
}

/** Somebody says this duty. */
export const said = <Row extends Duty>(row: Row, at: number): Row => withClaim(row, '@', at)

/** Nobody says this duty: a phone fills the time behind the word of `at`. */
export const assumed = <Row extends Duty>(row: Row, at = 0): Row => withClaim(row, '?', at)

/** It was said by a clock that ran ahead. */
export function saidEarlier<Row extends Duty>(row: Row, by: number): Row {
  const claim = claimIn(row)
  return claim ? withClaim(row, claim.isAssumed ? '?' : '@', claim.at - by) : row
}

/** A row without a claim, of an older phone or of the office, was said when it begins. */
export const saidAt = (row: Claimed): number => claimIn(row)?.at ?? row.starttime

/** An older version marked it by `uploaded`. */
export const isAssumed = (row: Claimed): boolean => claimIn(row)?.isAssumed ?? row.uploaded === -1

/** The office has made this duty of what was told. Where it has only added a note, the claim stands. */
export const isSaidByOffice = (row: Claimed): boolean =>
  row.eventstatus === BY_OFFICE && claimIn(row) === undefined

/**
 * The driver has answered for a time of which the phone had no log. Whatever was said in that time counts more, but no phone's
 * assumption does.
 */
export const answered = <Row extends Duty>(row: Row): Row => said(row, 0)
export const isAnswer = (row: Duty): boolean => claimIn(row)?.at === 0 && !claimIn(row)?.isAssumed

/**
 * Whether the log may keep the two in one row. What the device has recorded goes on in it, whoever says so again; the driver's entries
 * stay as he said them, and so does an answer.
 */
export const mayGoOnIn = (row: Claimed, other: Claimed): boolean =>
  row.eventstatus === other.eventstatus &&
  isAnswer(row) === isAnswer(other) &&
  (row.eventstatus === RECORDED || isOneWord(row, other))

/** Two rows of one word, that went on. Of an older phone's rows nobody knows. */
export function isOneWord(row: Claimed, other: Claimed): boolean {
  const [one, two] = [claimIn(row), claimIn(other)]
  return one && two
    ? one.at === two.at && one.isAssumed === two.isAssumed
    : isAssumed(row) === isAssumed(other)
}
