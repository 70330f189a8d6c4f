import { addTexts } from '../../i18n/text.ts'

addTexts({
  'pages.noCertificate': 'This app has come without its certificate.',
  'pages.noSignature': 'Nothing has been signed on this phone yet.',
})
