import type { LifeCycle } from '../../handset/lifeCycle.ts'
import { listen } from '../events.ts'

const MOST_SPARES = 10

/** At this address the app doesn't start, but tells the driver that it is closed. */
const CLOSED = '?closed'
export const isClosed = () => location.search === CLOSED

/** TypeScript doesn't know these yet. */
type Lockable = ScreenOrientation & { lock?(type: 'landscape' | 'portrait'): Promise<void> }
type Keyboard = { show(): void; hide(): void }
const keyboard = (): Keyboard | undefined => (navigator as { virtualKeyboard?: Keyboard }).virtualKeyboard

export function browserLifeCycle(): LifeCycle {
  const onVisible = (wanted: DocumentVisibilityState) => (listener: () => void) =>
    listen(document, ['visibilitychange'], () => document.visibilityState === wanted && listener())

  return {
    onPause: onVisible('hidden'),
    onResume: onVisible('visible'),
    onBackButton: backButton(),
    showKeyboard: () => keyboard()?.show(),
    hideKeyboard: () => keyboard()?.hide(),
    lockOrientation(type) {
      // A browser refuses it outside of full screen; then the driver turns the phone.
      ;(screen.orientation as Lockable).lock?.(type).catch(() => undefined)
    },
    freeOrientation: () => screen.orientation.unlock(),
    keepRunningInBackground: backgroundKeeper(),
    exit() {
      close()
      // A page can't close a tab that the driver has opened himself. There this address ends the app, and lets him start it again.
      location.replace(CLOSED)
    },
    reload: () => location.reload(),
  }
}

/**
 * The browser's back button goes back in the history, and would leave the app. So the history gets spare entries, and each one that the
 * button uses up calls the handler instead. A browser skips entries that were added without a tap: so each tap adds one, up to ten, for
 * a driver who goes back several times in a row.
 */
function backButton(): LifeCycle['onBackButton'] {
  const handlers: (() => void)[] = []
  let spares = Number(history.state) || 0
  const addSpare = () => {
    if (spares < MOST_SPARES) history.pushState(++spares, '')
  }
  if (spares === 0) addSpare()
  listen(window, ['click'], addSpare)
  listen(window, ['popstate'], () => {
    const before = spares
    spares = Number(history.state) || 0
    if (spares < before) handlers.at(-1)?.()
  })
  return (handler) => {
    handlers.push(handler)
    return () => {
      const place = handlers.lastIndexOf(handler)
      if (place >= 0) handlers.splice(place, 1)
    }
  }
}

/** A browser doesn't put a hidden page to sleep while the page holds a lock. */
function backgroundKeeper(): LifeCycle['keepRunningInBackground'] {
  let release: (() => void) | undefined
  return (mode) => {
    if (mode === 'off') {
      release?.()
      release = undefined
      return
    }
    // 'silent' would hide the notice that a phone shows meanwhile. A browser shows none.
    if (release) return
    const held = new Promise<void>((resolve) => {
      release = resolve
    })
    navigator.locks.request('runs in the background', { mode: 'shared' }, () => held)
  }
}
