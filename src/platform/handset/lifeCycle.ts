import type { Stop } from '../stop.ts'

export type LifeCycle = {
  onPause(listener: () => void): Stop
  onResume(listener: () => void): Stop
  /** The handler set last is the one that hears the button, until it is taken back. */
  onBackButton(handler: () => void): Stop
  onResize(listener: () => void): Stop
  /** One handler for the whole app: a new one replaces the old. */
  setOrientationHandler(handler: () => void): void
  onKeyboard(listener: (shown: boolean) => void): Stop
  showKeyboard(): void
  hideKeyboard(): void
  userAgent(): string
  screenSize(): { width: number; height: number }
  /** The type of the Screen Orientation standard, as `landscape-primary`. */
  orientation(): string
  lockOrientation(type: 'landscape' | 'portrait'): void
  freeOrientation(): void
  keepRunningInBackground(mode: 'on' | 'off' | 'silent'): void
  exit(): void
  /** Loads the start page anew: all state and all timers are gone. */
  reload(): void
}
