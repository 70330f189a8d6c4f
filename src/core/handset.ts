import { phone } from '../platform/phone.ts'

export const callVibrate = (ms: number) => phone.screen.vibrate(ms)
export const callBeep = (count: number) => phone.screen.beep(count)

/** For a screen that was dimmed: the brightness that its owner has set. An iPhone can't go back to that, and gets 0.9. */
export const usualBrightness = async () =>
  (await phone.device.details()).platform.startsWith('iP') ? 0.9 : 'system'

// Other systems show and hide their keyboard themselves.
const isAndroid = async () => (await phone.device.details()).platform === 'Android'

export async function showSoftKeyboard(): Promise<void> {
  if (await isAndroid()) phone.lifeCycle.showKeyboard()
}

export async function hideSoftKeyboard(): Promise<void> {
  if (await isAndroid()) phone.lifeCycle.hideKeyboard()
}
