import { expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { resetRecords } from '../core/record.ts'
import { translate } from '../core/text/translate.ts'
import { beginIn, firstLanguage, followLanguage, lang, replaceLanguages } from './language.ts'
import { addTexts, getLanguageStr, text } from './text.ts'

const setting = ref('English')
const isOfficerReading = ref(false)

async function speak(language: string) {
  setting.value = language
  await vi.dynamicImportSettled()
}

test('a text in the driver’s language, itself where there is none', async () => {
  followLanguage(
    () => setting.value,
    () => isOfficerReading.value,
  )
  expect(getLanguageStr('DutyOn')).toBe('Duty: ON')

  await speak('Spanish')
  expect(getLanguageStr('DutyOn')).toBe('Servicio: ACTIVO')
  expect(translate('Today')).toBe('Hoy')
  expect(getLanguageStr('Starting up . . . for 50211')).toBe('Iniciando . . . for 50211')
  // Only Punjabi has this one.
  expect(getLanguageStr('My Site Settings')).toBe('My Site Settings')
  expect(getLanguageStr('constructor')).toBe('constructor')
  expect(getLanguageStr('')).toBe('')

  isOfficerReading.value = true
  expect(getLanguageStr('Today')).toBe('Today')
  isOfficerReading.value = false

  await speak('Klingon')
  expect(getLanguageStr('Today')).toBe('Today')
})

test.each([
  ['fr-CA', 'French'],
  ['zh-CN', 'SimpChina'],
  ['zh-Hant-HK', 'TradChina'],
  ['zh-TW', 'TradChina'],
  ['sv-SE', 'English'],
])('a phone that speaks %s begins in %s', async (phones, language) => {
  await beginIn(phones)
  expect(firstLanguage()).toBe(language)
})

test('a downloaded table takes the place of the built-in one until the app starts again', async () => {
  await speak('Spanish')
  await replaceLanguages({ English: {}, Spanish: { Today: 'El día de hoy' } })
  expect(lang()).toEqual(['English', 'Spanish'])
  expect(getLanguageStr('Today')).toBe('El día de hoy')
  expect(getLanguageStr('Map')).toBe('Map')

  resetRecords()
  expect(lang()).toHaveLength(7)
})

test('our own texts take their values wherever the language puts them', async () => {
  addTexts({ 'test.left': '{0} of {1} h left' })
  expect(text('test.left', 0, 11)).toBe('0 of 11 h left')

  await replaceLanguages({ Spanish: { '{0} of {1} h left': 'De {1} h quedan {0}' } })
  expect(text('test.left', 0, 11)).toBe('De 11 h quedan 0')
})

test("a built-in language that was still loading doesn't undo a download", async () => {
  resetRecords()
  setting.value = 'German'
  await nextTick()
  await replaceLanguages({ German: { Today: 'Am heutigen Tag' } })
  await vi.dynamicImportSettled()
  expect(getLanguageStr('Today')).toBe('Am heutigen Tag')
})

test('what the app words otherwise is read from the rows that say the same, of any table', async () => {
  resetRecords()
  await speak('Spanish')
  await replaceLanguages({ Spanish: { upload: 'enviar', 'day(s)': 'día(s)' } })
  expect(text('Days to upload: {0}', 2)).toBe('enviar: 2 día(s)')
  await replaceLanguages({ Spanish: { 'Take 30 Minute Break': 'Haz una pausa', upload: 'subir' } })
  expect(getLanguageStr('Take a 30-minute break')).toBe('Haz una pausa')
  // Half of it is worse than none.
  expect(text('Days to upload: {0}', 2)).toBe('Days to upload: 2')
})
