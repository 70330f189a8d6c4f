/*
 * Tells the driver in a long toast that storing has failed.
 */
import { showToast } from '../core/screen/prompts/messages.ts'
import { text } from './texts.ts'

export const tellNotStored = () => showToast(text('work.notStored'), 'long')
