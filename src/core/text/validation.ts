/** Whether a North American telephone number stands anywhere in the text: exchange and line number at least. */
export const validateMyPhoneNumber = (text: string) => /[2-9](?!11)\d\d\s*(?:[.-]\s*)?\d{4}/.test(text)

// ISO 3779: a letter counts its place in a row of nine (A and J are 1, S is 2), and each of the 17 places has its weight.
const VIN = /^[0-9A-HJ-NPR-Z]{17}$/
const LETTERS = 'ABCDEFGH.JKLMN.P.R.STUVWXYZ'
const WEIGHTS = [8, 7, 6, 5, 4, 3, 2, 10, 0, 9, 8, 7, 6, 5, 4, 3, 2]
const CHECK_DIGITS = '0123456789X'

export const VIN_LENGTH = 17

export function validateVin(text: string): boolean {
  // One "-" may stand in it: the app marks a VIN from the carrier's list with it.
  const vin = text.replace('-', '')
  if (!VIN.test(vin)) return false
  const sum = WEIGHTS.reduce((total, weight, place) => total + weight * vinValue(vin[place]), 0)
  return vin[8] === CHECK_DIGITS[sum % 11]
}

const vinValue = (character: string) =>
  /\d/.test(character) ? Number(character) : (LETTERS.indexOf(character) % 9) + 1

const badList = [
  'ARSE',
  'ARSEHOLE',
  'ASS',
  'ASSHAT',
  'ASSHOLE',
  'BASTARD',
  'BITCH',
  'BOLLOCKS',
  'BULLSHIT',
  'CRAP',
  'CUNT',
  'DAMN',
  'DICKHEAD',
  'DIP-SHIT',
  'DOUCHEBAG',
  'DUMB-ASS',
  'FUCK',
  'FUCKED',
  'FUCKER',
  'FUCKING',
  'GOD-DAMN',
  'HORSESHIT',
  'MOTHER-FUCKER',
  'MOTHERFUCKER',
  'PIECE OF SHIT',
  'PIECEOFSHIT',
  'PISS',
  'PISSED',
  'SHIT',
  'SHITHEAD',
  'SHITTY',
  'TWAT',
  'WANKER',
  'WHORE',
]
const BAD = new RegExp(`\\b(${badList.join('|')})S?\\b`, 'i')

export const badLang = (text: string) => BAD.test(text)
