const NOTE = 'signed in'

/**
 * Tells which screen to begin with, before the log is open. It is a guess: if the browser is killed, the last note may
 * be lost.
 */
export const wasSignedIn = () => localStorage.getItem(NOTE) !== null

export const noteSignedIn = (isSignedIn: boolean) => keepForStart(NOTE, isSignedIn ? 'yes' : undefined)

export function keepForStart(name: string, text: string | undefined): void {
  // The old text goes in any case, as a full store may not take the new one.
  localStorage.removeItem(name)
  try {
    if (text) localStorage.setItem(name, text)
  } catch (fault) {
    console.warn(`The next start won't know "${name}"`, fault)
  }
}
