import { addTexts } from '../../i18n/text.ts'

addTexts({
  'newAsset.notStored':
    'The phone could not store it. Nothing is lost: please free some space and save it again.',
})
