/*
 * Registers the texts for the gauges, under keys that end in a gauge's name: its label, the words
 * behind the time left, and the sentence for when nothing is left. Rests have no `hours.over`
 * text, since `comingNext` passes over a rest with 0 left.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'hours.driving': 'Driving',
  'hours.shift': 'Shift',
  'hours.cycle': 'Cycle',
  'hours.shiftReset': 'Shift Reset',
  'hours.cycleReset': 'Cycle Reset',
  'hours.untilBreak': 'Until Break',
  'hours.break': 'Break Remaining',

  // These stand behind a time: "11:00 of driving left".
  'hours.next.driving': 'of driving left',
  'hours.next.shift': 'until your shift ends',
  'hours.next.cycle': 'left in your cycle',
  'hours.next.untilBreak': 'of driving until your break',
  'hours.next.break': 'of your break left',
  'hours.next.shiftReset': 'until a new shift',
  'hours.next.cycleReset': 'until a new cycle',

  'hours.over.driving': 'Your driving hours are over',
  'hours.over.shift': 'Your shift is over',
  'hours.over.cycle': 'Your cycle is over',
  'hours.over.untilBreak': 'Take a 30-minute break',
})
