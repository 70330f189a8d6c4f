const entriesOf = (list: string) => list.split(',').map((entry) => entry.trim())

/** Whether a comma list holds this whole entry: "452" is not in "10452, 7". */
export const isInList = (list: string, entry: string) => entriesOf(list).includes(entry.trim())

export function addToString(list: string, entry: string): string {
  if (entry === '' || isInList(list, entry)) return list
  return list === '' ? entry : `${list}, ${entry}`
}

/** The first list less the entries of the second. */
export const withoutEntries = (list: string, others: string) =>
  entriesOf(list)
    .filter((entry) => !isInList(others, entry))
    .join(', ')

/** Cuts a list into rows of `size`; the last one holds the rest. */
export const partition = <T>(list: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, row) => list.slice(row * size, (row + 1) * size))

/** Where the first entry at or after that time stands in a list that is sorted by time; its length when there is none. */
export function placeFrom<T>(list: readonly T[], time: number, timeOf: (entry: T) => number): number {
  let from = 0
  let to = list.length
  while (from < to) {
    const middle = (from + to) >> 1
    if (timeOf(list[middle]) < time) from = middle + 1
    else to = middle
  }
  return from
}

/** The entries of both lists, each once. */
export const allOf = <T>(first: readonly T[], second: readonly T[] = []): T[] => [
  ...new Set([...first, ...second]),
]
