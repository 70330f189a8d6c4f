import type { Texts } from './language.ts'

/**
 * The texts by language, of a file whose lines end in CR and whose fields are separated by "|": the first line names the
 * languages, and each further one has a key and its texts. Undefined for a file of another form.
 */
export function parseTranslations(file: string): Record<string, Texts> | undefined {
  const [header, ...lines] = file.split('\r').map((line) => line.split('|'))
  const [title, ...languages] = header
  if (title !== 'Language') return undefined

  const rows = new Map<string, string[]>()
  // Where lines end in CR and LF, the LF stands before the key.
  for (const [key, ...texts] of lines) if (texts.length > 0) rows.set(key.replace('\n', ''), texts)
  const textsAt = (place: number): Texts =>
    Object.fromEntries([...rows].flatMap(([key, texts]) => (texts[place] ? [[key, texts[place]]] : [])))
  return Object.fromEntries(languages.map((language, place) => [language, textsAt(place)]))
}
