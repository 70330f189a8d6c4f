import type { Stop } from '../platform/stop.ts'

export type Signal<T> = {
  on(listener: (news: T) => void): Stop
  emit(news: T): void
}

/** How a lower folder tells the higher ones something: they call `on`, it calls `emit`, and needn't know any of them. */
export function signal<T = void>(): Signal<T> {
  const listeners = new Set<(news: T) => void>()
  return {
    on(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    emit(news) {
      for (const listener of [...listeners]) {
        // A listener that fails must not keep the news from the others.
        try {
          listener(news)
        } catch (fault) {
          queueMicrotask(() => {
            throw fault
          })
        }
      }
    },
  }
}
