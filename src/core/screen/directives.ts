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

export type Press = { held: () => void; released?: () => void }

/** `v-on-long-press="{ held, released }"`: held for 1.5 s; released at the end of every touch. */
export const vOnLongPress = whileShown<Press>((element, { held, released }) => {
  let timer: ReturnType<typeof setTimeout>
  const end = () => clearTimeout(timer)
  element.addEventListener('pointerdown', () => {
    timer = setTimeout(held, LONG_PRESS)
  })
  for (const ending of ['pointerup', 'pointercancel']) {
    element.addEventListener(ending, () => {
      end()
      released?.()
    })
  }
  return end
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
