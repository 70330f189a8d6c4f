const NOTE = 'signed in'

/** A guess at the first screen, before the log is open: a browser that is killed may lose the last note. */
export const wasSignedIn = () => localStorage.getItem(NOTE) !== null

export function noteSignedIn(isSignedIn: boolean): void {
  if (isSignedIn) localStorage.setItem(NOTE, 'yes')
  else localStorage.removeItem(NOTE)
}
