/*
 * Registers the English wording of the truck finder under keys that begin with 'finder.', and
 * exports what addTexts returns for it. The call runs once, when the module is first imported, so
 * the keys exist from then on.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'finder.title': 'Truck Finder',
  'finder.paired': 'This tablet is paired with',
  'finder.devices': 'Engine devices near you',
  'finder.searching': 'Listening for engine devices. Start the truck, and stay close to it.',
  'finder.none': 'No engine device in range. You can enter its ID from its label.',
  'finder.addByHand': 'Enter a device by hand',
  'finder.refresh': 'Search again',
  'finder.deviceID': 'Device ID',
  'finder.deviceIDHint': '12 characters, as on its label',
  'finder.chooseTruck': 'Choose the truck',
  'finder.ignition': 'Ignition',
  'finder.pair': 'Pair this tablet',
  'finder.unpair': 'Unpair',
  'finder.exit': 'Exit Admin Mode',
})
