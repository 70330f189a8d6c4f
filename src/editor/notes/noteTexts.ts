import { cleanReason } from '../../core/text/texts.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { driversText, regulationNotes } from '../../elog/rows/notes.ts'
import { CLAIMED_BY_HAND, type ElogRow } from '../../records/log/elogRow.ts'
import { agricultureReason } from '../exemptions/agriculture.ts'

type Noted = Pick<ElogRow, 'reason' | 'violation'>

/** A duty's note as the driver sees it. Under Canadian rules the texts of their regulations are shown separately. */
export const shownNote = ({ reason, violation }: Noted, isUnderCanadianRules: boolean): string =>
  cleanReason(
    isUnderCanadianRules ? `${(violation ?? '').trim()} ${driversText(reason)}`.trimStart() : reason,
  )

/** The driver's own words, without texts of regulations. Such a text claims an exemption, so he can't add one by typing it. */
const typedBeside = (notes: string[], text: string): string =>
  notes
    .reduce((rest, note) => rest.replace(cleanReason(note), ''), text)
    .replaceAll('|', '')
    .trim()

/** The new note: the driver's words, and those texts of regulations that he hasn't deleted. */
export function rewrittenNote(before: string | null, text: string): string {
  const left = regulationNotes(before ?? '').filter((note) => text.includes(cleanReason(note)))
  return [...left, typedBeside(left, text)].join(' ').trim()
}

/** The note as the log stores it. Texts of Canadian regulations are written by the rules; the driver can't change them. */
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
  // If the driver has claimed the exemption by hand, its text must stay in the note.
  const lacksClaim =
    getAuthority(row.authority).manAgExempt === CLAIMED_BY_HAND && !reason.includes('Agriculture Exemption')
  return { reason: lacksClaim ? agricultureReason(reason) : reason, violation }
}
