import { cleanReason } from '../../core/text/texts.ts'

/** What doesn't fall apart into a letter and its accent, and the punctuation that keyboards set by themselves. */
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

/** The ELD file is ASCII, and its check values are made of what stands in it. */
export const plainText = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^ -~]/gu, (character) => PLAIN[character] ?? ' ')

/** Without accents first: what is cleaned with them loses the whole letter. Line breaks leave no blank. */
export const cleanText = (text: string): string => cleanReason(plainText(text.replace(/\p{Cc}/gu, '')))

export const withoutCommas = (text: string) => text.replaceAll(',', ' ')
