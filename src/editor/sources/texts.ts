/*
 * Adds the source list's own texts to the shared ones.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'sources.arrivalTime': 'Arrival time',
  'sources.calculating': 'Calculating . . .',
})
