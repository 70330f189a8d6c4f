// Two parties, as this phone and the carrier, hold a copy of the same thing, and each changes its own. Joining keeps both their
// changes: we have put trailer 7 on the route, the carrier truck 207, so the route has both.

/** `agreed` is what both had when they last matched. It is undefined where they never have, or where that isn't known. */
export type Copies<Thing, Agreed = Thing> = { agreed: Agreed | undefined; mine: Thing; theirs: Thing }

export type Side = 'mine' | 'theirs'

/** Joins both copies field by field. Where both have changed the same field, the `stronger` one's value counts. */
export function joinFields<Thing extends object>(
  { agreed, mine, theirs }: Copies<Thing, Partial<Thing>>,
  stronger: Side,
): Thing {
  const before: Partial<Thing> = agreed ?? {}
  const names = Object.keys({ ...theirs, ...mine }) as (keyof Thing)[]
  const sideOf = (name: keyof Thing): Side => {
    if (isAlike(before[name], mine[name])) return 'theirs'
    if (isAlike(before[name], theirs[name])) return 'mine'
    return stronger
  }
  const joined = names.map((name) => [name, sideOf(name) === 'mine' ? mine[name] : theirs[name]])
  return Object.fromEntries(joined) as Thing
}

/**
 * Whether both values say the same after a way through the server. A missing value may come back as 0, "0", an empty text, an empty list
 * or not at all; a number may come back rounded.
 */
export const isAlike = (value: unknown, other: unknown) => plain(value) === plain(other)

const plain = (value: unknown) =>
  JSON.stringify(value, (_, part) => {
    if (typeof part === 'number') return Math.round(part)
    const isNothing = Array.isArray(part) ? !part.some(Boolean) : !part || part === '0'
    return isNothing ? 0 : part
  })
