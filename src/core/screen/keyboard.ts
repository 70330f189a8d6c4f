import { ref } from 'vue'
import { hideSoftKeyboard, showSoftKeyboard } from '../handset.ts'
import { SECOND } from '../text/units.ts'
import { ownTimers } from '../time/timers.ts'

const { after } = ownTimers()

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

const hand = ref<'types' | 'rests'>('rests')

/** The driver looks at the keys: he wouldn't see a question that opens now, and what he typed next would be lost. */
export const isTyping = () => hand.value === 'types'

/** Call once, at the start. */
export function watchTyping(): void {
  const rests = () => {
    hand.value = 'rests'
  }
  document.addEventListener('input', (event) => {
    if (!(event instanceof InputEvent)) return
    hand.value = 'types'
    after('typing', 4 * SECOND, rests)
  })
  // What opens now may answer that tap.
  document.addEventListener('click', rests, { capture: true })
}
