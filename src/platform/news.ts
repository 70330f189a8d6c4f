import { report } from './report.ts'
import type { Stop } from './stop.ts'

/** Lets a facility of the phone tell its events to listeners. */
export function news<About extends unknown[]>() {
  const listeners = new Set<(...about: About) => void>()
  return {
    on(listener: (...about: About) => void): Stop {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    tell(...about: About): void {
      for (const listener of [...listeners]) {
        // A listener that fails must stop neither the others nor the facility.
        try {
          listener(...about)
        } catch (fault) {
          report(fault)
        }
      }
    },
  }
}
