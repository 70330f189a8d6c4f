import { signal } from '../signal.ts'

/** The driver has tapped something, on any page. */
export const tapped = signal()

/** Call once, at the start. `tapped` is emitted before the tapped button does its work. */
export const hearTaps = () => document.body.addEventListener('click', () => tapped.emit(), { capture: true })
