/*
 * Adds the wording of the home page's side pages to the app's texts, under keys that begin with
 * "pages.".
 */
import { addTexts } from '../../i18n/text.ts'

/**
 * `{0}` takes the first value given with the key: 3 turns `pages.syncWaits` into "3 still to be
 * sent."
 */
export const text = addTexts({
  'pages.syncOffline': 'Offline. What waits is sent when the phone has a network again.',
  'pages.syncWaits': '{0} still to be sent. The app goes on by itself.',
  'pages.lastUpload': 'Last log upload',
  'pages.noCertificate': 'This app has come without its certificate.',
  'pages.noSignature': 'Nothing has been signed on this phone yet.',
  'pages.noWebLinks': 'Your carrier asks for nothing here.',
  'pages.choose': 'Choose',
  'pages.noVideos': 'No videos. They come from your carrier, over the internet.',
  'pages.badVideo': 'This video can’t be played here.',
})
