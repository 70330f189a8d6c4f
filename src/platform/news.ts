import { report } from './report.ts'
import type { Stop } from './stop.ts'

/** Events of a facility for whoever listens. */
export function news<About extends unknown[]>() {
  const listeners = new Set<(...about: About) => void>()
  return {
    on(listener: (...about: About) => void): Stop {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    tell(...about: About): void {
      for (const listener of [...listeners]) {
        // One that fails must not keep the news from the others, nor end what brought it.
        try {
          listener(...about)
        } catch (fault) {
          report(fault)
        }
      }
    },
  }
}
