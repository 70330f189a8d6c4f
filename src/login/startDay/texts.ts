/*
 * Registers the English wording of the start-of-day pages and exports the result for them to use.
 * The {0} in the warning about a vehicle is a slot for its name.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'startDay.title': 'Start My Day',
  'startDay.before': 'Before you drive',
  'startDay.certified': "Certified Yesterday's Log",
  'startDay.truckInspected': 'Pre-Trip Inspection',
  'startDay.trailerInspected': 'Pre-Trip Trailer Inspection',
  'startDay.document': 'Manifest/Shipping Document #',
  'startDay.askForDocument': 'Enter your Manifest/Shipping Document #',
  'startDay.ready': 'You are ready to start your day',
  'startDay.mustStand': '{0} should not be driven',
  'startDay.done': 'Done',
  'startDay.open': 'Pending',
  'startDay.near': 'Near you',
})
