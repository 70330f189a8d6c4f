import type { Glance } from './glance/glance.ts'

const NOTE = 'signed in'
const GLANCE = 'glance'
/** Each build has its own. */
const VERSION = import.meta.url

/** A guess at the first screen, before the log is open: a browser that is killed may lose the last note. */
export const wasSignedIn = () => localStorage.getItem(NOTE) !== null

export const noteSignedIn = (isSignedIn: boolean) => keep(NOTE, isSignedIn ? 'yes' : undefined)

/** What the last run's home page told; undefined when that no longer holds, or another version wrote it. */
export function lastGlance(): Glance | undefined {
  const [version, text] = localStorage.getItem(GLANCE)?.split('\n') ?? []
  return version === VERSION && text ? JSON.parse(text) : undefined
}

export const keepGlance = (glance: Glance | undefined) =>
  keep(GLANCE, glance && `${VERSION}\n${JSON.stringify(glance)}`)

function keep(name: string, text: string | undefined): void {
  // The old one goes in any case: a full store takes no new one.
  localStorage.removeItem(name)
  try {
    if (text) localStorage.setItem(name, text)
  } catch (fault) {
    console.warn(`The next start won't know "${name}"`, fault)
  }
}
