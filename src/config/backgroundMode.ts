import { phone } from '../platform/phone.ts'
import { configNumber } from './settings.ts'

/** Whether the app goes on in the background. Whether it does so without a notice, the carrier says. */
export function geoBackgroundMode(on: boolean): void {
  const running = configNumber('BACKGROUND_SILENT_TRUE') === 1 ? 'silent' : 'on'
  phone.lifeCycle.keepRunningInBackground(on ? running : 'off')
}
