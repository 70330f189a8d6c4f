/*
 * Checks which characters of a driver's text survive cleaning, and when whole letters would be
 * lost.
 */
import { expect, test } from 'vitest'
import { cleanKeepCRLF, cleanReason, losesLetters } from './texts.ts'

test.each([
  [`Joe's "dépôt" #4_b  (A/C), 1|2.\n`, 'Joes depot 4b  (A/C), 1|2.'],
  ['Fuite d’échappement côté gauche', 'Fuite dechappement cote gauche'],
  ['Zoë Müller–Østby, “Łódź” ✓', 'Zoe Muller-Ostby, Lodz '],
  // Some keyboards write the accent as a character of its own, behind the letter.
  ['Nu\u0301n\u0303ez', 'Nunez'],
  ['ਬ੍ਰੇਕ 2', ' 2'],
  ['ETA: 1:30', 'ETA 1.30'],
])('of "%s" the carrier gets "%s"', (typed, kept) => {
  expect(cleanReason(typed)).toBe(kept)
})

// The semicolon goes, the line break stays; null and numbers pass through unchanged.
test('a remark may keep its lines, and no text stays none', () => {
  expect(cleanKeepCRLF('a;\r\nb')).toBe('a\r\nb')
  expect([cleanReason(null), cleanReason(7)]).toEqual([null, 7])
})

// Accents, punctuation and symbols don't count as lost letters, but one letter of a script without
// plain forms is enough.
test.each([
  ['Freno gastado, ¿cambiar? ✓', false],
  ['ਬ੍ਰੇਕ 2', true],
  ['刹车 worn', true],
  ['', false],
])('"%s" would lose letters: %s', (typed, loses) => {
  expect(losesLetters(typed)).toBe(loses)
})
