import { addTexts } from '../../i18n/text.ts'

addTexts({
  'sources.arrivalTime': 'Arrival time',
  'sources.calculating': 'Calculating . . .',
})
