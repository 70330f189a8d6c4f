import { lte } from '../../records/carrier/lte.ts'

/** How many words of a name without a comma are first names, by the number of its words. */
const FIRST_NAMES = [0, 0, 1, 2, 2, 2]
const MOST_FIRST_NAMES = 3

/** A comma ends the first name. */
export function getDriverFirstLastName(): { first: string; last: string } {
  const name = lte.driverName
  if (name.includes(',')) {
    const [first, last] = name.split(',')
    return { first, last }
  }
  const words = name.split(' ')
  const firstNames = FIRST_NAMES[words.length] ?? MOST_FIRST_NAMES
  return { first: words.slice(0, firstNames).join(' '), last: words.slice(firstNames).join(' ') }
}
