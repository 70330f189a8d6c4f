import type { Directive } from 'vue'
import type { Stop } from '../../platform/stop.ts'

const LONG_PRESS = 1500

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

export type Press = { held: () => void; released?: () => void }

/** `v-on-long-press="{ held, released }"`: held for 1.5 s; released at the end of every touch. */
export const vOnLongPress = whileShown<Press>((element, { held, released }) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => {
    clearTimeout(timer)
    timer = undefined
  }
  const release = () => {
    if (timer === undefined) return
    stop()
    released?.()
  }
  // A finger that moves would scroll the page, and the browser would end its touch.
  element.style.touchAction = 'none'
  element.addEventListener('pointerdown', () => {
    timer ??= setTimeout(held, LONG_PRESS)
  })
  // Only a mouse leaves while it is down, and its release is then heard elsewhere.
  for (const ending of ['pointerup', 'pointercancel', 'pointerleave'])
    element.addEventListener(ending, release)
  return stop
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
