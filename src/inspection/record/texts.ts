/*
 * Registers one English text, about an inspection that wasn't stored, by key.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'inspection.notStored':
    'The phone could not store your inspection. Nothing is lost: please free some space and save it again.',
})
