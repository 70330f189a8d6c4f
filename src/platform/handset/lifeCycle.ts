import type { Stop } from '../stop.ts'

export type LifeCycle = {
  onPause(listener: () => void): Stop
  onResume(listener: () => void): Stop
  /** Only the handler that was added last is called, until it is removed. */
  onBackButton(handler: () => void): Stop
  showKeyboard(): void
  hideKeyboard(): void
  lockOrientation(type: 'landscape' | 'portrait'): void
  freeOrientation(): void
  keepRunningInBackground(mode: 'on' | 'off' | 'silent'): void
  exit(): void
  /** Starts the app anew. All state and all timers are gone. */
  reload(): void
}
