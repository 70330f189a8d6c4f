/*
 * These tests run `chooseServers` against a simulated phone whose server gives a prepared answer,
 * then read the resulting addresses through the getters of `addresses.ts`. They cover the hosts
 * that each edition starts with, which named servers are accepted, and what takes over when the
 * service fails. The choice lives in shared records, so several tests ask twice: the first answer
 * sets the state that the second one must change or leave.
 */
import { beforeEach, expect, test } from 'vitest'
import { oneServerFor } from '../../../sim/carrier/oneServer.ts'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { usePhone } from '../../platform/phone.ts'
import { getEditionAPI, getFirmwareServer, getRequestAPI } from './addresses.ts'
import { chooseServers } from './serverChoice.ts'

let phone = simulatedPhone()
const bases = () => [getFirmwareServer(), new URL(getRequestAPI()).origin].map((base) => base.split('.')[0])

// Without the reset, a chosen host or the turn of the lite hosts would carry over into the next
// test.
beforeEach(() => {
  resetRecords()
  phone = simulatedPhone()
  usePhone(phone)
})

const answers = async (answer: object | string | undefined) => {
  phone.http.server = () => (typeof answer === 'object' ? JSON.stringify(answer) : answer)
  await chooseServers()
}

const LITE: Partial<EditionFlags> = { liteVer: 1, vexaeld: 0 }

test.each<[string, Partial<EditionFlags>, string, string]>([
  ['this build', {}, 'https://cmv.', 'https://cmv.'],
  ['agriculture', { agriculture: 1, vexaeld: 0 }, 'https://ag.', 'https://ag.'],
  ['oil fields', { ogm: 1, vexaeld: 0 }, 'https://cmv.', 'https://cmv.'],
  ['passengers', { passenger: 1, vexaeld: 0 }, 'https://ag.', 'https://cmv.'],
  ['lite', LITE, 'https://lite1.', 'https://lite.'],
  ['the family', { vexaeld: 0 }, 'https://cmv.', 'https://eld.'],
])('%s: requests and files start at the servers of the edition', (_, flags, requests, files) => {
  Object.assign(build, buildOf(flags))
  expect(getRequestAPI()).toMatch(requests)
  expect(getEditionAPI()).toMatch(files)
  expect(getRequestAPI()).toMatch(/\/app\/mobile\/kavjapi6010\.php$/)
})

test('the best server takes requests and firmware, but no files', async () => {
  // SERVERAPI ends up as the firmware server and FILEAPISERVER as the one for requests, hence a
  // before b below.
  const near = { RESULT: 'SUCCESS', SERVERAPI: 'https://a.vexaeld.example' }
  await answers({ ...near, FILEAPISERVER: 'https://b.vexaeld.example' })
  expect(bases()).toEqual(['https://a', 'https://b'])
  expect(getEditionAPI()).toMatch('https://cmv.')
})

// Scheme, path and capitals are dropped: `ownServer` keeps only the parsed host, and `baseOf` puts
// https before it.
test.each(['http://c.vexaeld.example:80/app', 'c.vexaeld.example', 'HTTPS://C.vexaeld.example'])(
  'the best server is asked over https, also when it is named %s',
  async (named) => {
    await answers({ RESULT: 'SUCCESS', SERVERAPI: named })
    expect(getFirmwareServer()).toBe('https://c.vexaeld.example')
  },
)

// In the second row the text before the @ is user information, so the host is evil.test. The last
// row can't be parsed because of its space.
test.each([
  ['a stranger', 'https://vexaeld.example.evil.test'],
  ['a stranger without a scheme', 'vexaeld.example@evil.test'],
  ['nothing', undefined],
  ['no address', 'c vexaeld.example'],
])('%s is not taken as a server, and the old one stays', async (_, address) => {
  const good = { SERVERAPI: 'https://a.vexaeld.example', FILEAPISERVER: 'https://a.vexaeld.example' }
  await answers({ RESULT: 'SUCCESS', ...good })
  await answers({ RESULT: 'SUCCESS', SERVERAPI: address, FILEAPISERVER: address })
  expect(bases()).toEqual(['https://a', 'https://a'])
})

test.each([
  ['localhost:5173', 'http://localhost:5173'],
  ['desk.lan:5173', 'https://desk.lan:5173'],
])('a carrier at %s is asked at %s, before and after it names itself the best server', async (host, base) => {
  oneServerFor(host)
  expect(new URL(getRequestAPI()).origin).toBe(base)
  await answers({ RESULT: 'SUCCESS', SERVERAPI: `http://${host}`, FILEAPISERVER: `http://${host}` })
  expect(new URL(getRequestAPI()).origin).toBe(base)
})

// The last two columns are what a full and a lite build use afterwards. Only a refusal sends the
// lite build to the web server, too.
test.each<[string, object | string | undefined, string, string]>([
  ['has no file', { RESULT: 'SUCCESS', SERVERAPI: '404 File not found' }, 'https://cmv', 'https://lite3'],
  ['refuses', { RESULT: 'FAIL' }, 'https://cmv', 'https://cmv'],
  ['is silent', undefined, 'https://a', 'https://lite3'],
  ['is a Wi-Fi login', '<html>', 'https://a', 'https://lite3'],
])('when the service %s, a full and a lite build go on elsewhere', async (_, answer, full, lite) => {
  const good = { SERVERAPI: 'https://a.vexaeld.example', FILEAPISERVER: 'https://a.vexaeld.example' }
  await answers({ RESULT: 'SUCCESS', ...good })
  await answers(answer)
  expect(bases()).toEqual([full, full])

  Object.assign(build, buildOf(LITE))
  // This failure moves the lite build from lite1 to lite2, so one more gives lite3.
  await answers(undefined)
  await answers(answer)
  expect(bases()).toEqual([lite, lite])
})

test('the lite hosts come in turn, but for the first', async () => {
  Object.assign(build, buildOf(LITE))
  const turns: string[] = []
  for (let turn = 0; turn < 5; turn++) {
    await answers(undefined)
    turns.push(bases()[1])
  }
  // Counting starts at place 1 and goes back to 1 after 5; place 0 is skipped.
  expect(turns).toEqual(['https://lite2', 'https://lite3', 'https://lite4', 'https://lite5', 'https://lite1'])
})
