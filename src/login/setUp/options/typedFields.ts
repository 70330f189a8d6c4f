import { showToast } from '../../../core/screen/prompts/messages.ts'
import { withoutQuotes } from '../../../core/text/texts.ts'

/** Removes quotation marks from a new password, and tells the driver: the carrier's server doesn't take them. */
export function refuseQuotes(typed: string): string {
  const kept = withoutQuotes(typed)
  if (kept !== typed) showToast('Invalid Character.', 'short', 'top')
  return kept
}

export function digitsOnly(typed: string): string {
  const kept = typed.replace(/\D/g, '')
  if (kept !== typed || !typed) showToast('Invalid Character, must be numeric.', 'short', 'top')
  return kept
}
