import { hideSoftKeyboard, showSoftKeyboard } from '../handset.ts'

/** A page marks a single-line field that needs it with `data-keyboard`. */
const FIELDS = 'textarea, [data-keyboard]'

/** Raises the soft keyboard with these fields and lowers it behind them, on every page. Once, at the start. */
export function setupKeyBoardFunctions(): void {
  const heard = (act: () => void) => (event: FocusEvent) => {
    if (event.target instanceof Element && event.target.matches(FIELDS)) act()
  }
  document.addEventListener('focusin', heard(showSoftKeyboard))
  document.addEventListener('focusout', heard(hideSoftKeyboard))
}
