/*
 * Registers the wording with which a driver is asked to claim or reject unexplained driving.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'unidentified.minutes': '{0} minutes',
  'unidentified.none': 'All driving of your trucks is in a log.',
  'unidentified.question':
    'The truck moved, and no log says who drove. Accept what you drove, and reject the rest.',
})
