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

/** What the log keeps of it. The notes of Canadian regulations are the rules' own, and a driver can't rewrite them. */
export function storedNote(
  row: Noted & Pick<ElogRow, 'authority'>,
  text: string,
  isUnderCanadianRules: boolean,
): Noted {
  const reason = isUnderCanadianRules
    ? [...regulationNotes(row.reason), driversText(text)].join(' ').trim()
    : text
  const violation = isUnderCanadianRules ? regulationNotes(row.violation ?? '').join(' ') : ''
  // An exemption that was claimed by hand keeps its note.
  const lacksClaim =
    getAuthority(row.authority).manAgExempt === 'M' && !reason.includes('Agriculture Exemption')
  return { reason: lacksClaim ? agricultureReason(text) : reason, violation }
}
