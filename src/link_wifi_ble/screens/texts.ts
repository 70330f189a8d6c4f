/*
 * Registers the English wording for the engine check, the gauges and the connection help, and
 * exports what `addTexts` returns, so that a screen can ask for a text by its key.
 */
import { addTexts } from '../../i18n/text.ts'

/**
 * In the help, a key such as `trouble.clock` names a trouble, and the same key with `.1`, `.2` and
 * so on holds its steps in the order in which the driver takes them. Keep the numbers without gaps
 * when you add a step: `trouble.clock` runs to 3, `trouble.connection` to 4. `trouble.none` has no
 * steps.
 */
export const text = addTexts({
  'check.startEngine': 'Start the engine: only then does the device tell what it reads.',
  'check.noTruck':
    'You need to select an Asset/Tractor. Please go to the manifest page and select your asset',
  'check.noOdometer': 'Enter what your dashboard shows.',
  'gauges.title': 'HOS Status',
  'trouble.title': 'Engine connection help',
  'trouble.hint': 'New: tap the line above for help with the engine device.',
  'trouble.hideHint': 'Hide this hint',
  'trouble.done': 'I have done this',
  'trouble.clock': 'The device’s clock is wrong',
  'trouble.clock.1': 'Park where the sky is open.',
  'trouble.clock.2': 'Pull the device out of its plug, and wait 30 seconds.',
  'trouble.clock.3': 'Plug it in again, and leave the engine on for 5 minutes.',
  'trouble.satellite': 'The device finds no satellites',
  'trouble.satellite.1': 'Drive out from under roofs and bridges.',
  'trouble.satellite.2': 'See that nothing made of metal lies on the device.',
  'trouble.satellite.3': 'Pull the device out of its plug, wait 30 seconds, and plug it in again.',
  'trouble.connection': 'The phone doesn’t reach the device',
  'trouble.connection.1': 'Start the engine.',
  'trouble.connection.2': 'See that the device sits firmly in its plug, and that its light is on.',
  'trouble.connection.3': 'Turn Bluetooth off and on again in the phone’s settings.',
  'trouble.connection.4': 'Pull the device out of its plug, wait 30 seconds, and plug it in again.',
  'trouble.none': 'The engine device is connected, and all is well.',
})
