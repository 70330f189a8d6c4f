import type { ToastPlace } from '../../../platform/handset/dialogs.ts'
import { phone } from '../../../platform/phone.ts'
import { translate } from '../../text/translate.ts'

/** Resolves when the driver has closed it. The button's label is shown as it is. */
export function showMessage(message: string, title = '', button = ''): Promise<void> {
  return phone.dialogs.alert(translate(message), translate(title || 'Alert'), button || 'OK').answer
}

/** The number of the pressed button from 1; 0 when the question was dismissed. */
export const confirmMessage = (message: string, title: string, buttons: string[]): Promise<number> =>
  phone.dialogs.confirm(translate(message), translate(title), buttons).answer

export const showToast = (
  message: string,
  length: 'short' | 'long' = 'short',
  place: ToastPlace = 'bottom',
) => phone.dialogs.toast(translate(message), length, place)
