import { getLanguageStr } from './language.ts'

export { getLanguageStr } from './language.ts'

const wordings = new Map<string, string>()

/** A folder's own texts, by name: `{ 'uploads.waiting': '{0} reports wait' }`. The values of `text` go into the braces. */
export function addTexts(texts: Record<string, string>): void {
  for (const [name, wording] of Object.entries(texts)) wordings.set(name, wording)
}

/** A text of `addTexts` in the driver's language, with its values. */
export const text = (name: string, ...values: (string | number)[]): string =>
  getLanguageStr(wordings.get(name) ?? name).replace(/\{(\d)\}/g, (_, place) => String(values[place] ?? ''))
