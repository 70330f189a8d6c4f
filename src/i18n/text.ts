import { getLanguageStr } from './language.ts'

export { getLanguageStr } from './language.ts'

const wordings = new Map<string, string>()

/**
 * Names a folder's texts: `{ 'uploads.waiting': '{0} reports wait' }`. `text('uploads.waiting', 3)` fills in the 3. The
 * folder's files import the returned `text`, so that its names are known before one is shown.
 */
export function addTexts(texts: Record<string, string>): typeof text {
  for (const [name, wording] of Object.entries(texts)) wordings.set(name, wording)
  return text
}

/** In the driver's language. `name`: of `addTexts`, or the English wording itself. */
export const text = (name: string, ...values: (string | number)[]): string =>
  getLanguageStr(wordings.get(name) ?? name).replace(/\{(\d)\}/g, (_, place) => String(values[place] ?? ''))
