/*
 * Checks that flags in `EDITION` override single defaults, and that unknown names and unfit values
 * throw an error naming the setting.
 */
import { expect, test } from 'vitest'
import { readBuildSettings, withOwn } from './readBuildSettings.ts'

test('an edition is named by its flags, and keeps the others', () => {
  const { edition } = readBuildSettings({ EDITION: 'ogm,vexaeld=0' })
  expect(edition).toMatchObject({ ogm: 1, vexaeld: 0, drav: 1, agriculture: 0 })
})

// The first two rows fail by their names, the others by their values: 1.5 is not whole, and 29 is
// one above the limit.
test.each([
  ['server', 'domain', 'northline.example'],
  ['servers', 'webserver', 'eld.northline.example'],
  ['servers', 'webServer', 'https://eld.northline.example'],
  ['servers', 'lite', 'lite.'],
  ['edition', 'agriculture', true],
  ['hosting', 'path', 'log'],
  ['sampleCheck', 'shift', 1.5],
  ['sampleCheck', 'firstDigit', 29],
  ['secrets', 'DEFAULT_UNLOCK_CODE', 42],
])('%s.%s = %j stops the build', (section, name, value) => {
  expect(() => withOwn({ [section]: { [name]: value } })).toThrow(`${section}.${name}`)
})
