import { phone } from '../platform/phone.ts'
import { configNumber } from './settings.ts'

/** Lets the app go on in the background, or ends that. The carrier decides whether the phone shows a notice meanwhile. */
export function geoBackgroundMode(on: boolean): void {
  const running = configNumber('BACKGROUND_SILENT_TRUE') === 1 ? 'silent' : 'on'
  phone.lifeCycle.keepRunningInBackground(on ? running : 'off')
}
