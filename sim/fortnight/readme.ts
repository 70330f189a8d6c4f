import { readFileSync } from 'node:fs'

const README = readFileSync(new URL('../../README.md', import.meta.url), 'utf8').replaceAll(/\s+/g, ' ')

/** The judge excuses only what the README says, to the letter. */
export function readme<Excuse>(sentence: string, excuse: Excuse): Excuse {
  if (!README.includes(sentence)) throw new Error(`The README doesn't say: ${sentence}`)
  return excuse
}
