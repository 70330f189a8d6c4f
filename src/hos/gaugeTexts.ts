/*
 * Registers the English gauge texts on import; {0} stands for the limit filled in.
 */
import { addTexts } from '../i18n/text.ts'

addTexts({
  'hours.next': 'Next limit: {0}',
  'hours.driving': 'Driving',
  'hours.shift': 'Shift',
  'hours.cycle': 'Cycle',
  'hours.untilBreak': 'Until Break',
  'hours.break': 'Break Left',
  'hours.shiftReset': 'Shift Reset',
  'hours.cycleReset': 'Cycle Reset',
})
