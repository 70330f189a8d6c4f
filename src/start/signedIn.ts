import type { Glance } from './glance/glance.ts'

const NOTE = 'signed in'
const GLANCE = 'glance'
/** Each build has its own. */
const VERSION = import.meta.url

/** A guess at the first screen, before the log is open: a browser that is killed may lose the last note. */
export const wasSignedIn = () => localStorage.getItem(NOTE) !== null

export function noteSignedIn(isSignedIn: boolean): void {
  if (isSignedIn) localStorage.setItem(NOTE, 'yes')
  else localStorage.removeItem(NOTE)
}

/** What the last run's home page told; undefined when that no longer holds, or another version wrote it. */
export function lastGlance(): Glance | undefined {
  const [version, text] = localStorage.getItem(GLANCE)?.split('\n') ?? []
  return version === VERSION && text ? JSON.parse(text) : undefined
}

export function keepGlance(glance: Glance | undefined): void {
  if (glance) localStorage.setItem(GLANCE, `${VERSION}\n${JSON.stringify(glance)}`)
  else localStorage.removeItem(GLANCE)
}
