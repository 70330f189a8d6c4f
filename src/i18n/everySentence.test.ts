import { expect, test } from 'vitest'
import french from './languages/french.json'
import spanish from './languages/spanish.json'
import { inOtherWords } from './otherWords.ts'
import { sentencesIn } from './testing/sentences.ts'

/** An officer, the carrier's support, and who looks for the authors of the app read English. */
const NOT_FOR_DRIVERS = /^(roadside\/(view|print)|home\/(testScreens|Acknowledgments))/

const sentences = sentencesIn('src').filter(({ file }) => !NOT_FOR_DRIVERS.test(file))

/** "Choose a …" is said with each vehicle. A "…" alone is no wording. */
function isSaidWithValue(text: string, rows: string[]): boolean {
  const parts = text.split('…')
  const pattern = new RegExp(`^${parts.map((part) => part.replace(/\W/g, '\\$&')).join('.+')}$`)
  return parts.length > 1 && rows.some((row) => pattern.test(row))
}

test.each<[string, Record<string, string>]>([
  ['French', french],
  ['Spanish', spanish],
])('%s has each sentence that a driver can meet', (_, table) => {
  // What goes on is said without its dots.
  const isSaid = ({ text }: { text: string }) =>
    table[text] ||
    table[text.split(' . . .')[0]] ||
    inOtherWords(text, (name) => table[name]) ||
    isSaidWithValue(text, Object.keys(table))
  expect(sentences.filter((sentence) => !isSaid(sentence))).toEqual([])
})
