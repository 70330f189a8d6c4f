import { phone } from '../platform/phone.ts'

export const callVibrate = (ms: number) => phone.screen.vibrate(ms)
export const callBeep = (count: number) => phone.screen.beep(count)

/** A screen that was dimmed, as its owner has it. An iPhone doesn't go back to its own setting. */
export const usualBrightness = async () =>
  (await phone.device.details()).platform.startsWith('iP') ? 0.9 : 'system'

// Other systems raise and lower their keyboard themselves.
const isAndroid = async () => (await phone.device.details()).platform === 'Android'

export async function showSoftKeyboard(): Promise<void> {
  if (await isAndroid()) phone.lifeCycle.showKeyboard()
}

export async function hideSoftKeyboard(): Promise<void> {
  if (await isAndroid()) phone.lifeCycle.hideKeyboard()
}
