/*
 * Registers the wording of the sign-in, home terminal and agreement pages. Nothing is exported:
 * importing the module is what adds the texts, so an import that looks idle must stay. The keys
 * must match those that pages ask for.
 */
import { addTexts } from '../i18n/text.ts'

addTexts({
  'login.title': 'Sign in',
  'login.newTitle': 'New account',
  'login.email': 'Email address',
  'login.password': 'Password',
  'login.show': 'Show',
  'login.hide': 'Hide',
  'login.retype': 'Password again',
  'login.signIn': 'Sign in',
  'login.create': 'Create account',
  'login.isNew': 'I need an account',
  'login.hasAccount': 'I have an account',
  'login.forgot': 'Forgot your password?',
  'login.remember': 'Remember my home terminal’s time zone',
  'login.zone': 'Home terminal',
  'login.zoneWhy': 'Your log runs in the time of your home terminal, wherever you drive.',
  'login.zonePick': 'Time zone',
  'login.useZone': 'Use this time zone',
  'agreement.title': 'User Agreement',
  'agreement.accept': 'I agree',
  'agreement.quit': 'Quit',
})
