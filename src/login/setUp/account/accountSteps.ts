import { configText } from '../../../config/settings.ts'
import type { SetUpStep } from '../setUpStep.ts'

/** Each language names itself, so that the driver finds his without reading another one. */
const OWN_NAMES: Record<string, string> = {
  Spanish: 'Español',
  French: 'Français',
  German: 'Deutsch',
  SimpChina: '简体中文',
  TradChina: '繁體中文',
  Punjabi: 'ਪੰਜਾਬੀ',
}
export const ownName = (language: string) => OWN_NAMES[language] ?? language

/** The title isn't "Language": in the tables, that row is the language's own name. */
export const languageStep: SetUpStep = {
  page: 'qs_language',
  title: 'Your language',
  shows: () => ownName(configText('CURRENT_LANGUAGE')),
}
export const passwordStep: SetUpStep = { page: 'qs_newpassword', title: 'Password' }
