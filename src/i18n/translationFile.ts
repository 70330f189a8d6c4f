import type { Texts } from './language.ts'

/**
 * Reads a carrier's table, and answers with one table for each language. Lines end in CR, fields are separated by "|":
 * "Language|Spanish|French", then "Today|Hoy|Aujourd'hui". Undefined for a file of another form, as an error page.
 */
export function parseTranslations(file: string): Record<string, Texts> | undefined {
  const [header, ...lines] = file.split('\r').map((line) => line.split('|'))
  const [title, ...languages] = header
  if (title !== 'Language') return undefined

  const rows = new Map<string, string[]>()
  // If the file's lines end in CR and LF, the LF is left over before the key.
  for (const [key, ...texts] of lines) if (texts.length > 0) rows.set(key.replace('\n', ''), texts)
  const textsAt = (place: number): Texts =>
    Object.fromEntries([...rows].flatMap(([key, texts]) => (texts[place] ? [[key, texts[place]]] : [])))
  return Object.fromEntries(languages.map((language, place) => [language, textsAt(place)]))
}
