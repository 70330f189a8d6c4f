import type { SetUpStep } from '../setUpStep.ts'

/** "Language" itself is translated as the language's own name. */
export const languageStep: SetUpStep = { page: 'qs_language', title: 'Your language' }
export const passwordStep: SetUpStep = { page: 'qs_newpassword', title: 'Password' }
