/** "A12 345 TX" is the number "A12 345", issued by Texas. Without a state, the whole text is the number. */
export function licenceParts(licence: string): { number: string; state: string } {
  const [, number, state] = /^(.+?)\s+([A-Z]{2})$/i.exec(licence.trim()) ?? ['', licence.trim(), '']
  return { number, state }
}
