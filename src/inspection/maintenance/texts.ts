/*
 * Registers two texts about saving records under their keys.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'record.shortResolution': 'Please write at least 10 characters.',
  'record.notStored':
    'The phone could not store your record. Nothing is lost: please free some space and save it again.',
})
