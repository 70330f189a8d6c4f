import { lte } from '../../records/carrier/lte.ts'

/** For a name without a comma: place 3 tells how many of three words are first names. "Ana Maria Lopez" has 2. */
const FIRST_NAMES = [0, 0, 1, 2, 2, 2]
const MOST_FIRST_NAMES = 3

/** In "Ana Maria, Lopez", the comma ends the first name. Without one, the number of words decides. */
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
