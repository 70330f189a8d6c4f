import { showToast } from '../core/screen/prompts/messages.ts'
import { text } from '../i18n/text.ts'
import './texts.ts'

export const tellNotStored = () => showToast(text('work.notStored'), 'long')
