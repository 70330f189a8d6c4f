import { signal } from '../signal.ts'
import { SECOND } from '../text/units.ts'

/** The driver has tapped something, on any page. */
export const tapped = signal()

/** `x` and `y` in px. `question`: the one that was tapped, or the shade around it. */
type Tap = { at: number; x: number; y: number; question?: Element | null }

/** An impatient finger taps again within a second, and less than half a button away. */
const isRepeated = (last: Tap, { at, x, y }: Tap) =>
  at - last.at < SECOND && Math.hypot(x - last.x, y - last.y) < 24

/**
 * Call once, at the start. `tapped` is emitted before the tapped button does its work. An answer is stored at once: if a finger taps twice,
 * and a question has come under it meanwhile, the second tap does nothing. All else that it may open harms nobody.
 */
export function hearTaps(): void {
  let finger: Tap | undefined
  let last: Tap | undefined
  const onTouch = ({ pointerType, timeStamp, clientX, clientY }: PointerEvent) => {
    finger = pointerType === 'touch' ? { at: timeStamp, x: clientX, y: clientY } : undefined
  }
  const onClick = (event: MouseEvent) => {
    tapped.emit()
    // A key and the app itself press buttons, too.
    if (!finger || event.detail === 0) return
    const question = (event.target as Element).closest('.question, .backdrop')
    if (!question || !last || question === last.question || !isRepeated(last, finger))
      last = { ...finger, question }
    else {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  document.addEventListener('pointerup', onTouch, { capture: true })
  document.addEventListener('click', onClick, { capture: true })
}
