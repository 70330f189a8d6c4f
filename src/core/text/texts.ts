type Cleanable = string | number | null | undefined

/** What a driver types, without the characters that the server and the ELD file can't take. */
export const cleanReason = <T extends Cleanable>(text: T): T => without(/[^A-Za-z0-9 ,/\-()|.]/g, text)
export const cleanKeepCRLF = <T extends Cleanable>(text: T): T => without(/[^A-Za-z0-9 ,/\-()|.\r\n]/g, text)

const without = <T extends Cleanable>(characters: RegExp, text: T) =>
  (typeof text === 'string' ? text.replace(characters, '') : text) as T

export const isEmpty = (text: string | null | undefined) => !text?.trim()
export const isAlphaNumeric = (text: string) => /^[A-Za-z0-9]*$/.test(text)

export const noneStr = (text: string) => text || 'NONE'

export function randomString(length: number, alphabet: string): string {
  const draw = () => alphabet[Math.round(Math.random() * (alphabet.length - 1))]
  return Array.from({ length }, draw).join('')
}
