import { hideSoftKeyboard, showSoftKeyboard } from '../handset.ts'

/** The fields for which the app itself shows the keyboard. A page marks a single-line field that needs it with `data-keyboard`. */
const FIELDS = 'textarea, [data-keyboard]'

/** Shows the keyboard when such a field gets the focus, and hides it when the field loses it. Call once, at the start. */
export function showKeyboardWithFields(): void {
  const heard = (act: () => void) => (event: FocusEvent) => {
    if (event.target instanceof Element && event.target.matches(FIELDS)) act()
  }
  document.addEventListener('focusin', heard(showSoftKeyboard))
  document.addEventListener('focusout', heard(hideSoftKeyboard))
}
