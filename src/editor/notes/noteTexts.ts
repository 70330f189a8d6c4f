import { cleanReason } from '../../core/text/texts.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { driversText, regulationNotes } from '../../elog/rows/notes.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { agricultureReason } from '../exemptions/agriculture.ts'

type Noted = Pick<ElogRow, 'reason' | 'violation'>

/** A duty's note as the driver finds it. Under Canadian rules the notes of their regulations stand apart. */
export const shownNote = ({ reason, violation }: Noted, isUnderCanadianRules: boolean): string =>
  cleanReason(
    isUnderCanadianRules ? `${(violation ?? '').trim()} ${driversText(reason)}`.trimStart() : reason,
  )

/** What the driver typed beside these notes of regulations. He can't type another: that would be an exemption. */
const typedBeside = (notes: string[], text: string): string =>
  notes
    .reduce((rest, note) => rest.replace(cleanReason(note), ''), text)
    .replaceAll('|', '')
    .trim()

/** A note as the driver has rewritten it, with what he has left there of regulations. */
export function rewrittenNote(before: string | null, text: string): string {
  const left = regulationNotes(before ?? '').filter((note) => text.includes(cleanReason(note)))
  return [...left, typedBeside(left, text)].join(' ').trim()
}

/** What the log keeps of it. The notes of Canadian regulations are the rules' own, and a driver can't rewrite them. */
export function storedNote(
  row: Noted & Pick<ElogRow, 'authority'>,
  text: string,
  isUnderCanadianRules: boolean,
): Noted {
  const shown = regulationNotes(row.violation ?? '')
  const reason = isUnderCanadianRules
    ? [...regulationNotes(row.reason), typedBeside(shown, text)].join(' ').trim()
    : rewrittenNote(row.reason, text)
  const violation = isUnderCanadianRules ? shown.join(' ') : ''
  // An exemption that was claimed by hand keeps its note.
  const lacksClaim =
    getAuthority(row.authority).manAgExempt === 'M' && !reason.includes('Agriculture Exemption')
  return { reason: lacksClaim ? agricultureReason(reason) : reason, violation }
}
