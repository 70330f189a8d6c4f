import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'dashcam.title': 'Dash Cam',
  'dashcam.archive': 'Archive List',
  'dashcam.settings': 'Dash Cam Settings',
  'dashcam.switchOn': 'Record with the dash camera',
  'dashcam.none': 'Nothing has been recorded yet.',
  'dashcam.noneArchived': 'No recording has been archived yet. What is archived stays until you delete it.',
  'dashcam.notStarted': 'The dash camera does not record: the phone did not start the camera.',
  'dashcam.not allowed':
    'The dash camera does not record. Please allow camera and microphone for this app in the settings of your phone.',
  'dashcam.notStored':
    'The last minutes of the dash camera could not be stored. Please free some space on your phone.',
  'dashcam.notArchived':
    'The recording could not be archived. Please free some space on your phone and try again.',
})
