/*
 * Hands the wording of the off-duty deferral prompt to addTexts and exports the result.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'deferral.title': 'Enter Number of Off-Duty hours to defer',
  'deferral.hours': 'Enter Number of Off-Duty hours to defer (1 or 2):',
  'deferral.hint': 'Hours',
  'deferral.save': 'Save',
})
