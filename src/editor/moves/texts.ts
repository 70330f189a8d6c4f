/*
 * Hands the wordings for choosing a move to addTexts and exports its result.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'moves.title': 'Move Type',
  'moves.select': 'Select a category',
  'moves.none': 'None - Automatic Movement Detection',
  'moves.yard': 'Yard Moves',
  'moves.personal': 'Authorized Personal Use of',
})
