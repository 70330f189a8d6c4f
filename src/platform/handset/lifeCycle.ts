import type { Stop } from '../stop.ts'

export type LifeCycle = {
  onPause(listener: () => void): Stop
  onResume(listener: () => void): Stop
  /** Only the handler that was added last is called, until it is removed. */
  onBackButton(handler: () => void): Stop
  onResize(listener: () => void): Stop
  /** The app has only one such handler: a new one replaces the old. */
  setOrientationHandler(handler: () => void): void
  onKeyboard(listener: (shown: boolean) => void): Stop
  showKeyboard(): void
  hideKeyboard(): void
  userAgent(): string
  screenSize(): { width: number; height: number }
  /** As the Screen Orientation standard names it: "landscape-primary". */
  orientation(): string
  lockOrientation(type: 'landscape' | 'portrait'): void
  freeOrientation(): void
  keepRunningInBackground(mode: 'on' | 'off' | 'silent'): void
  exit(): void
  /** Starts the app anew. All state and all timers are gone. */
  reload(): void
}
