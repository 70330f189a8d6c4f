import { signal } from '../signal.ts'

/** The driver uses the app: he has tapped something, wherever. */
export const tapped = signal()

/** Once, at the start. Heard before what he has tapped acts. */
export const hearTaps = () => document.body.addEventListener('click', () => tapped.emit(), { capture: true })
