/*
 * Registers the short English phrases that describe the state of the engine link, with the labels
 * and the wrong-truck notice that go with them.
 */
import { addTexts } from '../i18n/text.ts'

/**
 * `troubles.test.ts` looks for the words "not in your truck" in the prompt, so a new wording of
 * `link.otherTruck` must change there too.
 */
export const text = addTexts({
  'link.device': 'Engine device',
  'link.connected': 'Engine connected',
  'link.buffering': 'Engine is silent',
  'link.updating': 'Updating the engine device',
  'link.connecting': 'Connecting to the engine',
  'link.waiting': 'Looking for the engine device',
  'link.inRange': 'Engine in range, not connected',
  'link.down': 'Engine is not Connected',
  'link.coDriver': 'Your co-driver has the engine',
  'link.connect': 'Connect',
  'link.help': 'Engine connection help',
  'link.otherTruck': 'This device is not in your truck.',
})
