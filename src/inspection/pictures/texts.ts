import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'camera.title': 'Camera',
  'camera.photo': 'Your picture',
  'camera.record': 'Record a note',
  'camera.stop': 'Stop',
  'camera.play': 'Play',
  'camera.cancel': 'Cancel',
  'camera.save': 'Use this picture',
  'camera.sign': 'Sign',
  'camera.draw': 'Draw',
  'camera.done': 'Done',
  'camera.drawHint': 'Draw on the picture with your finger.',
  'camera.signHint': 'Tap where the signature goes.',
  'camera.signature': 'The signature',
  'camera.cancelled': 'No picture was taken.',
  'camera.not allowed': 'The app may not use the camera. Please allow it in the settings of your phone.',
  'camera.failed': 'The camera did not give a picture. Please try again.',
  'camera.noMicrophone':
    'The microphone could not record. Please allow it for this app in the settings of your phone.',
  'camera.notStored':
    'The phone could not store your picture. Nothing is lost: please free some space and save it again.',
})
