/** Reads a yes or no of a setting, a reply or a column, which may be a boolean, a number or a text. A missing value counts as yes. */
export function isTrue(value: unknown): 0 | 1 {
  if (value === false || value === 'false') return 0
  if (typeof value !== 'number' && typeof value !== 'string') return 1
  return Number(value) === 0 ? 0 : 1
}

const DECIMAL = /^\s*[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?\s*$/i

/** A finite number, or a text that is one. */
export const isNumber = (value: unknown): boolean =>
  typeof value === 'string' ? DECIMAL.test(value) : Number.isFinite(value)

/** The whole number with which a text begins: 15 of "15 min". */
export function wholeNumber(value: unknown): number | undefined {
  const number = Number.parseInt(String(value), 10)
  return Number.isNaN(number) ? undefined : number
}

/** A value below the minimum becomes the minimum. A text that is no number stays as it is. */
export const limitMinimum = <T extends number | string>(value: T | null | undefined, minimum: number) =>
  value === undefined || value === null || Number(value) < minimum ? minimum : value

const arrCount = (entries: object) => Object.keys(entries).length

/** True for whatever has no characters, elements or members, which counts every number in. */
export const isEmptyObj = (value: unknown): boolean => arrCount(Object(value)) === 0

/** Undefined if the text is no JSON. */
export function fromJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
