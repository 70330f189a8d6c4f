export type PersonName = { last: string; first: string }

/** What stands before a comma counts as the first name. Without one, `lastWord` picks the last name. */
function splitName(name: string, lastWord: (words: string[]) => string | undefined): PersonName {
  const parts = name.split(',')
  if (parts.length > 1) return { last: parts[1], first: parts[0] }
  const words = name.split(' ')
  return words.length > 1 ? { last: lastWord(words) ?? '', first: words[0] } : { last: name, first: '' }
}

export const driversName = (name: string) => splitName(name, (words) => words.at(-1))
export const listedName = (name: string) => splitName(name, (words) => words[1])

export function coDriversName(name: string): PersonName {
  const { last, first } = listedName(name)
  return { last, first: first || (last && 'None') }
}
