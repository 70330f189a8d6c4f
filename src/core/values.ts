/** Settings, replies and columns bring a truth as a boolean, a number or a text. What is absent counts as true. */
export function isTrue(value: unknown): 0 | 1 {
  if (value === false || value === 'false') return 0
  if (typeof value !== 'number' && typeof value !== 'string') return 1
  return Number(value) === 0 ? 0 : 1
}

const DECIMAL = /^\s*[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?\s*$/i

/** A finite number, or a text that is one. */
export const isNumber = (value: unknown): boolean =>
  typeof value === 'string' ? DECIMAL.test(value) : Number.isFinite(value)

/** The whole number at the start of a setting's text. */
export function wholeNumber(value: unknown): number | undefined {
  const number = Number.parseInt(String(value), 10)
  return Number.isNaN(number) ? undefined : number
}

/** A text that is no number stays as it is. */
export const limitMinimum = <T extends number | string>(value: T | null | undefined, minimum: number) =>
  value === undefined || value === null || Number(value) < minimum ? minimum : value

const arrCount = (entries: object) => Object.keys(entries).length

/** Whatever holds neither characters, elements nor members: also every number. */
export const isEmptyObj = (value: unknown): boolean => arrCount(Object(value)) === 0

/** Undefined where the text is none. */
export function fromJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
