import { expect, test } from 'vitest'
import { replaceLanguages } from '../i18n/language.ts'
import { violationText } from './violationText.ts'

const KNOWN = '11 Hour Driving Violation at 12:45 PM - US'
const UNKNOWN = '24 Hour Nap Violation at 1:00 PM (2:00) - CA'

test('a violation keeps its hours and time in every language, and its words where there is no other', async () => {
  expect([KNOWN, UNKNOWN, 'None'].map(violationText)).toEqual([KNOWN, UNKNOWN, 'None'])

  const Spanish = { '{0} Hour Driving Violation': 'Más de {0} h al volante', '{0} at {1}': '{0}: {1}' }
  await replaceLanguages({ English: Spanish })
  expect(violationText(KNOWN)).toBe('Más de 11 h al volante: 12:45 PM - US')
  expect(violationText(UNKNOWN)).toBe('24 Hour Nap Violation: 1:00 PM (2:00) - CA')
})
