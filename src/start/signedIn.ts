const NOTE = 'signed in'

/** A guess at the first screen, before the log is open: a browser that is killed may lose the last note. */
export const wasSignedIn = () => localStorage.getItem(NOTE) !== null

export const noteSignedIn = (isSignedIn: boolean) => keepForStart(NOTE, isSignedIn ? 'yes' : undefined)

export function keepForStart(name: string, text: string | undefined): void {
  // The old one goes in any case: a full store takes no new one.
  localStorage.removeItem(name)
  try {
    if (text) localStorage.setItem(name, text)
  } catch (fault) {
    console.warn(`The next start won't know "${name}"`, fault)
  }
}
