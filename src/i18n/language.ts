import { markRaw, watch } from 'vue'
import { record } from '../core/record.ts'
import { setTranslation } from '../core/text/translate.ts'
import english from './languages/english.json'
import { saidOtherwise } from './otherWords.ts'

/** By English wording, or by the short name that stands for it. An empty text is none. */
export type Texts = Record<string, string>
type Languages = Record<string, () => Promise<Texts>>

/** In the order in which a driver chooses. What isn't English is loaded when it is chosen. */
const BUILT_IN: Languages = {
  English: async () => english,
  Spanish: async () => (await import('./languages/spanish.json')).default,
  French: async () => (await import('./languages/french.json')).default,
  German: async () => (await import('./languages/german.json')).default,
  SimpChina: async () => (await import('./languages/simpChina.json')).default,
  TradChina: async () => (await import('./languages/tradChina.json')).default,
  Punjabi: async () => (await import('./languages/punjabi.json')).default,
}

const tableOf = (texts: Texts) => markRaw(new Map(Object.entries(texts)))

const state = record(() => ({ languages: BUILT_IN, texts: tableOf(english) }))

/** By the code of a phone's own language. */
const OF_PHONES: Partial<Record<string, string>> = {
  es: 'Spanish',
  fr: 'French',
  de: 'German',
  pa: 'Punjabi',
}

let first = 'English'
let currentLanguage = () => first
let turnOffTranslation = () => false

/** The names by which the setting knows the languages. */
export const lang = () => Object.keys(state.languages)

/** Who hasn't chosen a language has that of his phone, which tells it as "fr-CA". Resolves when the texts are there. */
export function beginIn(phones: string): Promise<void> {
  first = OF_PHONES[phones.slice(0, 2)] ?? 'English'
  return loadTexts(first)
}
export const firstLanguage = () => first

/** From now on the texts follow the driver's setting, and are English words in the view that an officer reads. */
export function followLanguage(setting: () => string, isOfficerReading: () => boolean): void {
  currentLanguage = setting
  turnOffTranslation = isOfficerReading
  watch(setting, loadTexts, { immediate: true })
}

/** Takes the place of the built-in languages until the app starts again. */
export async function replaceLanguages(languages: Record<string, Texts>): Promise<void> {
  const entries = Object.entries(languages).map(([name, texts]) => [name, async () => texts])
  state.languages = Object.fromEntries(entries)
  await loadTexts(currentLanguage())
}

async function loadTexts(language: string): Promise<void> {
  const load = state.languages[language]
  const texts = (await load?.()) ?? {}
  // The driver may have chosen another one meanwhile, or a download has replaced it.
  if (load === state.languages[currentLanguage()]) state.texts = tableOf(texts)
}

const rowOf = (name: string) => state.texts.get(name)

/** What goes on is told with dots, and with how far it is: "Updating . . . 40%". The tables have its wording alone. */
function saidWithDots(key: string): string | undefined {
  const [, wording = '', rest] = /^(.+?)( \. \. \..*)$/s.exec(key) ?? []
  const found = wording && (rowOf(wording) || saidOtherwise(wording, rowOf))
  return found && found + rest
}

/** The text in the driver's language; itself where there is none. */
export const getLanguageStr = (key: string): string =>
  (!turnOffTranslation() && (rowOf(key) || saidWithDots(key) || saidOtherwise(key, rowOf))) || key

setTranslation(getLanguageStr)
