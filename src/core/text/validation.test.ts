/*
 * Checks the patterns for telephone numbers and offensive words, and the check digit of a VIN.
 */
import { expect, test } from 'vitest'
import { badLang, validateMyPhoneNumber, validateVin } from './validation.ts'

test.each([
  ['(555) 555-1234', true],
  ['555 - 1234', true],
  ['My number is 555 1234 ext 7', true],
  ['2345678', true],
  ['1987654', false],
  ['211-1234', false],
  ['555--1234', false],
  ['555-.1234', false],
  ['call 911 now', false],
])('"%s" holds a telephone number: %s', (text, holds) => {
  expect(validateMyPhoneNumber(text)).toBe(holds)
})

// With seventeen ones, the sum is that of the weights, 89, and 89 % 11 is 1, which matches the
// ninth place.
test.each([
  ['1M8GDM9AXKP042788', true],
  ['1M8GDM9AX-KP042788', true],
  ['1M8-GDM9AX-KP042788', false],
  ['1M8GDM9A1KP042788', false],
  ['1m8GDM9AXKP042788', false],
  ['1M8GDM9AXKP04278', false],
  ['11111111111111111', true],
  ['1111111111111111I', false],
])('the VIN %s is valid: %s', (vin, isValid) => {
  expect(validateVin(vin)).toBe(isValid)
})

// Word boundaries keep "scrap" harmless, while an S may follow a listed word.
test.each([
  ['This CRAP, again', true],
  ['craps', true],
  ['a scrap yard', false],
  ['Scunthorpe', false],
  ['dip-shit!', true],
])('"%s" is offensive: %s', (text, isBad) => {
  expect(badLang(text)).toBe(isBad)
})
