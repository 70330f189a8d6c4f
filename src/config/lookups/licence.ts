/** A driver's licence is its number, a blank and the state that issued it. Some numbers have blanks of their own. */
export function licenceParts(licence: string): { number: string; state: string } {
  const [, number, state] = /^(.+?)\s+([A-Z]{2})$/i.exec(licence.trim()) ?? ['', licence.trim(), '']
  return { number, state }
}
