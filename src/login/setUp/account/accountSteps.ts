import type { SetUpStep } from '../setUpStep.ts'

export const languageStep: SetUpStep = { page: 'qs_language', title: 'Language' }
export const passwordStep: SetUpStep = { page: 'qs_newpassword', title: 'Password' }
