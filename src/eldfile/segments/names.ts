export type PersonName = { last: string; first: string }

/** "Ana Maria, Lopez" has the first name before the comma. "Ana Maria Lopez" is Ana Lopez. */
export function splitName(name: string): PersonName {
  const parts = name.split(',')
  if (parts.length > 1) return { last: parts[1], first: parts[0] }
  const words = name.trim().split(/\s+/)
  return words.length > 1 ? { last: words[words.length - 1], first: words[0] } : { last: name, first: '' }
}

/** A co-driver with a single name gets the first name "None". Without a co-driver, both are empty. */
export function coDriversName(name: string): PersonName {
  const { last, first } = splitName(name)
  return { last, first: first || (last && 'None') }
}
