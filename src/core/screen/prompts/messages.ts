import type { Shown, ToastPlace } from '../../../platform/handset/dialogs.ts'
import { phone } from '../../../platform/phone.ts'
import { record } from '../../record.ts'
import { translate } from '../../text/translate.ts'
import { ownTimers } from '../../time/timers.ts'

const { after } = ownTimers()

const unanswered = record(() => ({ messages: new Set<Shown<unknown>>() }))

export const isMessageOpen = () => unanswered.messages.size > 0

function answerTo<Answer>(shown: Shown<Answer>): Promise<Answer> {
  unanswered.messages.add(shown)
  return shown.answer.finally(() => unanswered.messages.delete(shown))
}

/** Resolves when the driver has closed the message, or after `goesAfter` ms. The button's label isn't translated. */
export function showMessage(message: string, title = '', button = '', { goesAfter = 0 } = {}): Promise<void> {
  const shown = phone.dialogs.alert(translate(message), translate(title || 'Alert'), button || 'OK')
  if (goesAfter) after('brief message', goesAfter, shown.close)
  return answerTo(shown)
}

/** Resolves with the number of the pressed button, the first being 1; 0 if the question was dismissed. */
export const confirmMessage = (message: string, title: string, buttons: string[]): Promise<number> =>
  answerTo(phone.dialogs.confirm(translate(message), translate(title), buttons))

export const showToast = (
  message: string,
  length: 'short' | 'long' = 'short',
  place: ToastPlace = 'bottom',
) => phone.dialogs.toast(translate(message), length, place)
