import type { Directive } from 'vue'
import type { Stop } from '../../platform/stop.ts'

/** `v-outside-click="close"` calls `close` for a click anywhere but in the element. */
export const vOutsideClick = whileShown<() => void>((element, action) => {
  const shownAt = performance.now()
  const onClick = ({ target, timeStamp }: Event) => {
    // The click that opened the element may reach the document only now.
    if (timeStamp > shownAt && !element.contains(target as Node)) action()
  }
  document.addEventListener('click', onClick)
  return () => document.removeEventListener('click', onClick)
})

/** `v-force-maxlength="4"`: a field takes 4 characters and ignores what is typed after them. */
export const vForceMaxlength = whileShown<number | undefined>((element, longest) => {
  if (longest === undefined) return () => undefined
  const field = element as HTMLInputElement
  field.maxLength = longest
  // A number field ignores `maxLength`. The listener captures the event, so that `v-model` reads the field after the cut.
  const cut = () => {
    if (field.type === 'number' && field.value.length > longest) field.value = field.value.slice(0, longest)
  }
  field.addEventListener('input', cut, true)
  return () => field.removeEventListener('input', cut, true)
})

/** A directive whose `begin` is called when the element is shown, and the function that it returns when the element goes. */
function whileShown<Value>(
  begin: (element: HTMLElement, value: Value) => Stop,
): Directive<HTMLElement, Value> {
  const stops = new WeakMap<HTMLElement, Stop>()
  return {
    mounted: (element, { value }) => void stops.set(element, begin(element, value)),
    unmounted: (element) => stops.get(element)?.(),
  }
}
