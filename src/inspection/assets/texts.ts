import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'newAsset.noName': 'Please give it a name.',
  'newAsset.exists': 'There is one of this name already.',
  'newAsset.notStored':
    'The phone could not store it. Nothing is lost: please free some space and save it again.',
})
