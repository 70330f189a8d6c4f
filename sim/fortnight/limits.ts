import { readFileSync } from 'node:fs'

const LIMITS = readFileSync(new URL('../../docs/limits.md', import.meta.url), 'utf8')

/** The judge excuses only what `docs/limits.md` names. */
export function limit<Excuse>(name: string, excuse: Excuse): Excuse {
  if (!LIMITS.includes(`- **${name}.**`)) throw new Error(`docs/limits.md has no "${name}"`)
  return excuse
}
