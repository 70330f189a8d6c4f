/** Letters that Unicode doesn't split into a plain one and its accent, and the quotes and dashes that keyboards set by themselves. */
const PLAIN: Record<string, string> = {
  ß: 'ss',
  Æ: 'AE',
  æ: 'ae',
  Œ: 'OE',
  œ: 'oe',
  Ø: 'O',
  ø: 'o',
  Ł: 'L',
  ł: 'l',
  Đ: 'D',
  đ: 'd',
  ı: 'i',
  '‘': "'",
  '’': "'",
  '‚': "'",
  '“': '"',
  '”': '"',
  '„': '"',
  '‐': '-',
  '‑': '-',
  '‒': '-',
  '–': '-',
  '—': '-',
  '−': '-',
}

/** é becomes e. A letter without a plain form, as a Chinese one, stays. */
export const withoutAccents = (text: string): string =>
  text.replace(/\P{ASCII}+/gu, (letters) =>
    letters
      .normalize('NFD')
      .replace(/\p{M}/gu, '')
      .replace(/./gu, (letter) => PLAIN[letter] ?? letter),
  )

type Cleanable = string | number | null | undefined

/** A driver's text in the only characters that the carrier's server takes: `Joe's "dépôt" #4, 1:30` becomes `Joes depot 4, 1.30`. */
export const cleanReason = <T extends Cleanable>(text: T): T => without(/[^A-Za-z0-9 ,/\-()|.]/g, text)
export const cleanKeepCRLF = <T extends Cleanable>(text: T): T => without(/[^A-Za-z0-9 ,/\-()|.\r\n]/g, text)

const without = <T extends Cleanable>(characters: RegExp, text: T) =>
  (typeof text === 'string'
    ? withoutAccents(text)
        .replace(/(\d):(?=\d)/g, '$1.')
        .replace(characters, '')
    : text) as T

/** An entry of several lines as it is stored: "BOL 1,BOL 2". Old entries and the server write "null" for none. */
export const cleanEntry = (text = ''): string =>
  /^null$/i.test(text)
    ? ''
    : text
        .split(/[\r\n]+/)
        .map((line) => cleanReason(line).trim())
        .filter(Boolean)
        .join(',')

/** The way back: a stored entry with a line for each of its parts. */
export const onLines = (entry: string): string =>
  entry
    .split(',')
    .map((one) => one.trim())
    .join('\n')

export const withoutQuotes = (text: string) => text.replace(/['"]/g, '')

/** Whether `cleanReason` would drop letters of the text, as those of Punjabi. */
export const losesLetters = (text: string): boolean => /[^\P{L}A-Za-z]/u.test(withoutAccents(text))

export const isEmpty = (text: string | null | undefined) => !text?.trim()
export const isAlphaNumeric = (text: string) => /^[A-Za-z0-9]*$/.test(text)

export const noneStr = (text: string) => text || 'NONE'

export function randomString(length: number, alphabet: string): string {
  const draw = () => alphabet[Math.round(Math.random() * (alphabet.length - 1))]
  return Array.from({ length }, draw).join('')
}
