/*
 * Runs the same secrets through every form of text that gets logged, and expects them gone while
 * the harmless `KEYSTATUS` beside them stays readable.
 */
import { expect, test } from 'vitest'
import { dumpOf } from '../text/dump.ts'
import { isSecret, withoutSecrets } from './secrets.ts'

/**
 * `KEYSTATUS` has "KEY" in it but matches no secret name, so its value must survive. The
 * passphrase has quotes and a comma inside: a match that ended at either would leave `k3y` in the
 * log.
 */
const FIELDS = { FUNC: 3, USERKEY: 'k3y', inner: { passphrase: 'my "truck", k3y' }, KEYSTATUS: 'PASS' }

test.each([
  { form: 'a request', text: JSON.stringify(FIELDS) },
  { form: 'a request within another', text: JSON.stringify({ BODY: JSON.stringify(FIELDS) }) },
  { form: 'a dump', text: dumpOf({ ...FIELDS, inner: { jToken: 'k3y' } }) },
  { form: 'a link', text: 'https://carrier.example/?companykey=k3y&KEYSTATUS=PASS' },
  { form: 'a note', text: 'KEYSTATUS PASS, passphrase: my truck k3y' },
])('$form is logged without its secrets', ({ text }) => {
  const logged = withoutSecrets(text)
  expect(logged).not.toMatch(/k3y|word/)
  expect(logged).toMatch(/KEYSTATUS.*PASS/)
})

test('settings that hold a secret are known by their name', () => {
  const names = ['USER_KEY', 'DOT_INSPECT_UNLOCK_CODE', 'FIRMWARE_FORM_KEY', 'HOME_TIMEZONE', 'KEYSTATUS']
  expect(names.filter(isSecret)).toEqual(['USER_KEY', 'DOT_INSPECT_UNLOCK_CODE', 'FIRMWARE_FORM_KEY'])
})
