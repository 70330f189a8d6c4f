import { signal } from '../signal.ts'
import { SECOND } from '../text/units.ts'

/** The driver has tapped something, on any page. */
export const tapped = signal()

/** What lies where a finger has tapped: `x` and `y` in px. Beside the buttons there is no `control`. */
type Touch = { at: number; x: number; y: number; control?: Element | null; words?: string | null }

function touchAt(at: number, x: number, y: number): Touch {
  const met = document.elementFromPoint(x, y)
  const control = met?.closest('button, a, label, summary')
  return { at, x, y, control, words: (control ?? met)?.textContent?.trim() || control?.ariaLabel }
}

/** An impatient finger taps again within a second, and less than half a button away. */
const isRepeated = (last: Touch, { at, x, y }: Touch) =>
  at - last.at < SECOND && Math.hypot(x - last.x, y - last.y) < 24

/**
 * Whether something else lies there by now. A button that did nothing yet while the app started is the same one if it has the same words, and
 * an icon does the same on each page: "Back, Back" leads two pages back.
 */
function hasChanged({ at, x, y, control, words }: Touch): boolean {
  const now = touchAt(at, x, y)
  const isAnother = control !== now.control && control?.textContent?.trim() && control.matches(':enabled')
  return words !== now.words || !!isAnother
}

/**
 * Call once, at the start. `tapped` is emitted before the tapped button does its work. If a finger taps twice, and meanwhile another page,
 * question or word has come under it, the second tap does nothing: it was meant for what had been there.
 */
export function hearTaps(): void {
  let meant: Touch | undefined
  let isStray = false
  // A finger that scrolls doesn't get here.
  const onTouch = (event: PointerEvent) => {
    const touch = touchAt(event.timeStamp, event.clientX, event.clientY)
    isStray = event.pointerType === 'touch' && !!meant && isRepeated(meant, touch) && hasChanged(meant)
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
