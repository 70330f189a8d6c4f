import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'signature.title': 'Signature',
  'signature.name': 'Name of the signer',
  'signature.sign': 'Sign here with your finger',
  'signature.checkNumber': 'Check number: {0}',
  'signature.amountPaid': 'Amount paid: {0}',
  'signature.clear': 'Clear',
  'signature.save': 'Save',
  'signature.refused': 'There was a problem saving your signature, please try again.',
})
