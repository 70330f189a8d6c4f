/*
 * Registers the English texts for the office's change requests, under keys that begin with
 * `changes.`, and exports what `addTexts` returns.
 */
import { addTexts } from '../../i18n/text.ts'

export const text = addTexts({
  'changes.none': 'The office has asked for no changes of your log.',
  'changes.asked': 'The office asks for',
  'changes.now': 'Your log says',
  'changes.nothing': 'Nothing that would be replaced.',
  'changes.change': 'Change',
  'changes.download': 'Get this log from the server',
  'changes.downloading': 'Loading the log . . .',
})
