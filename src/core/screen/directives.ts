import type { Directive } from 'vue'
import type { Stop } from '../../platform/stop.ts'

/** `v-outside-click="close"`: a click anywhere but in the element. */
export const vOutsideClick = whileShown<() => void>((element, action) => {
  const shownAt = performance.now()
  const onClick = ({ target, timeStamp }: Event) => {
    // The click that brought the element up may still be on its way to the page.
    if (timeStamp > shownAt && !element.contains(target as Node)) action()
  }
  document.addEventListener('click', onClick)
  return () => document.removeEventListener('click', onClick)
})

/** `v-force-maxlength="4"`: what would go beyond so many characters is refused, and nothing else. */
export const vForceMaxlength = whileShown<number | undefined>((element, longest) => {
  if (longest === undefined) return () => undefined
  const field = element as HTMLInputElement
  field.maxLength = longest
  // A number field pays no heed to that. Captured, so that `v-model` hears the shorter text.
  const cut = () => {
    if (field.type === 'number' && field.value.length > longest) field.value = field.value.slice(0, longest)
  }
  field.addEventListener('input', cut, true)
  return () => field.removeEventListener('input', cut, true)
})

/** A directive that begins with its element and ends with it. */
function whileShown<Value>(
  begin: (element: HTMLElement, value: Value) => Stop,
): Directive<HTMLElement, Value> {
  const stops = new WeakMap<HTMLElement, Stop>()
  return {
    mounted: (element, { value }) => void stops.set(element, begin(element, value)),
    unmounted: (element) => stops.get(element)?.(),
  }
}
