import type { Tried } from '../tried.ts'

export type Screen = {
  keepAwake(on: boolean): void
  /** From 0 to 1, or 'system' for the owner's own setting. */
  setBrightness(brightness: number | 'system'): void
  vibrate(ms: number): void
  beep(times: number): void
  speak(text: string, locale: string, rate: number): Promise<Tried<void, 'not spoken'>>
}
