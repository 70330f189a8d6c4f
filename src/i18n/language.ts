import { markRaw, watch } from 'vue'
import { record } from '../core/record.ts'
import { setTranslation } from '../core/text/translate.ts'
import english from './languages/english.json'
import { inOtherWords } from './otherWords.ts'

/** A language's table. Key: the English wording, or a short name as "DutyOn". An empty text counts as missing. */
export type Texts = Record<string, string>
type Languages = Record<string, () => Promise<Texts>>

/** In the order of the choice on the set-up page. Only English is there from the start; the others load when they are chosen. */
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

/** Key: the first two letters of the phone's language, as "fr" of "fr-CA". */
const OF_PHONES: Partial<Record<string, string>> = {
  es: 'Spanish',
  fr: 'French',
  de: 'German',
  pa: 'Punjabi',
  zh: 'SimpChina',
}
const WRITES_TRADITIONAL_CHINESE = /^zh-(Hant|TW|HK|MO)/i

let first = 'English'
let currentLanguage = () => first
let turnOffTranslation = () => false

/** The names by which the setting knows the languages. */
export const lang = () => Object.keys(state.languages)

/** Until a driver has chosen a language, the app speaks the phone's: "fr-CA" is French. Resolves when its table is loaded. */
export function beginIn(phones: string): Promise<void> {
  const isTraditional = WRITES_TRADITIONAL_CHINESE.test(phones)
  first = isTraditional ? 'TradChina' : (OF_PHONES[phones.slice(0, 2)] ?? 'English')
  return loadTexts(first)
}
export const firstLanguage = () => first

/** From now on the texts follow the driver's setting. While an officer reads, they are English. */
export function followLanguage(setting: () => string, isOfficerReading: () => boolean): void {
  currentLanguage = setting
  turnOffTranslation = isOfficerReading
  watch(setting, loadTexts, { immediate: true })
}

/** A carrier's own tables replace all built-in ones until the app starts again. */
export async function replaceLanguages(languages: Record<string, Texts>): Promise<void> {
  const entries = Object.entries(languages).map(([name, texts]) => [name, async () => texts])
  state.languages = Object.fromEntries(entries)
  await loadTexts(currentLanguage())
}

async function loadTexts(language: string): Promise<void> {
  const load = state.languages[language]
  const texts = (await load?.()) ?? {}
  // While this table loaded, the driver may have chosen another language, or a carrier's table may have replaced it.
  if (load === state.languages[currentLanguage()]) state.texts = tableOf(texts)
}

const rowOf = (name: string) => state.texts.get(name)

/** "Updating . . . 40%" is looked up as "Updating": the tables hold neither dots nor progress. */
function saidWithDots(key: string): string | undefined {
  const [, wording = '', rest] = /^(.+?)( \. \. \..*)$/s.exec(key) ?? []
  const found = wording && (rowOf(wording) || inOtherWords(wording, rowOf))
  return found && found + rest
}

/** The text in the driver's language, or `key` itself if the table lacks it. */
export const getLanguageStr = (key: string): string =>
  (!turnOffTranslation() && (rowOf(key) || saidWithDots(key) || inOtherWords(key, rowOf))) || key

setTranslation(getLanguageStr)
