import { AS_BREAK, AS_ITSELF, AS_WAITING, type CountsAs } from '../../records/log/duty.ts'
import { BREAK_ON_DUTY, WAITED_AT_WELL } from '../../records/log/elogRow.ts'

const SLOTS = [
  // The farm or reporting location whose exemption covers the row, and the air miles from there.
  'jobid',
  'dist',
  // Exemptions that the driver has claimed, each by its letter: "M", "W", "S", "B" and "M".
  'manAgExempt',
  'waitTime',
  'long16',
  'fhExempt',
  'mile100ManualExemption',
  'engineHours',
  // The same location text as in `citydist`: "Tulsa, OK -- 5 Miles S".
  'direction',
  'moveType',
  'manFlExempt',
  'scraExempt',
] as const

/** What the column `authority` says of a row: its exemptions, location text and special move, in this order, with bars between them. */
export type Authority = Record<(typeof SLOTS)[number], string>

const slotsOf = (text: string | null | undefined) => {
  const slots = text ? text.split('|') : []
  return [...slots, ...SLOTS.slice(slots.length).map(() => '')]
}

export function getAuthority(text: string | null | undefined): Authority {
  const slots = slotsOf(text)
  return Object.fromEntries(SLOTS.map((name, index) => [name, slots[index]])) as Authority
}

type AuthorityChange = { [Name in keyof Authority]?: string | number | null }

/** An empty text clears a slot. A slot that is absent or null in `change` stays. Bars are taken out of texts: they part the slots. */
export function setAuthority(text: string | null | undefined, change: AuthorityChange): string {
  return slotsOf(text)
    .map((slot, index) => String(change[SLOTS[index]] ?? slot).replaceAll('|', ' '))
    .join('|')
}

export function countsAsIn(text: string | null | undefined): CountsAs {
  const { waitTime, fhExempt } = getAuthority(text)
  if (waitTime === WAITED_AT_WELL) return AS_WAITING
  return fhExempt === BREAK_ON_DUTY ? AS_BREAK : AS_ITSELF
}

/** What a duty counts as, waiting time at a well or a rest on duty, for another row in which it goes on. */
export function markOf(text: string | null | undefined): string {
  const { waitTime, fhExempt } = getAuthority(text)
  return waitTime || fhExempt ? setAuthority('', { waitTime, fhExempt }) : ''
}
