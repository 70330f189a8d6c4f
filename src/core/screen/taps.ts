import { signal } from '../signal.ts'
import { SECOND } from '../text/units.ts'

/** The driver has tapped something, on any page. */
export const tapped = signal()

/** What a finger has met, and where: `x` and `y` in px. Beside the buttons there is no `control`. */
type Touch = { at: number; x: number; y: number; control: Element | null; words: string | null }

function touchOf({ timeStamp: at, clientX: x, clientY: y, target }: PointerEvent): Touch {
  const control = (target as Element).closest('button, a, label, summary')
  return { at, x, y, control, words: (control ?? (target as Element)).textContent }
}

/** An impatient finger taps again within a second, and less than half a button away. */
const isRepeated = (last: Touch, { at, x, y }: Touch) =>
  at - last.at < SECOND && Math.hypot(x - last.x, y - last.y) < 24

/** While the app starts, its buttons do nothing yet. The same words are the same button then. */
const meetsTheSame = (last: Touch, { control, words }: Touch) =>
  words === last.words && (control === last.control || !last.control?.matches(':enabled'))

/**
 * Call once, at the start. `tapped` is emitted before the tapped button does its work. If a finger taps twice, and meanwhile another page,
 * question or word has come under it, the second tap does nothing: it was meant for what had been there.
 */
export function hearTaps(): void {
  let meant: Touch | undefined
  let isStray = false
  // A finger that scrolls doesn't get here.
  const onTouch = (event: PointerEvent) => {
    const touch = touchOf(event)
    isStray =
      event.pointerType === 'touch' && !!meant && isRepeated(meant, touch) && !meetsTheSame(meant, touch)
    if (!isStray || !touch.control) meant = touch
  }
  const onClick = (event: MouseEvent) => {
    tapped.emit()
    // A key and the app itself press buttons, too.
    if (!isStray || event.detail === 0) return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('pointerup', onTouch, { capture: true })
  document.addEventListener('click', onClick, { capture: true })
}
