import { deflateRawSync, inflateRawSync } from 'node:zlib'
import { afterEach, expect, test } from 'vitest'
import { build } from '../build.ts'
import { resetRecords } from '../record.ts'
import { packRequest, readPlain, unpackReply } from './compression.ts'

afterEach(resetRecords)

const REQUEST = { FUNC: 30, REMARK: 'Dépôt fermé, 20 °C', LEFT_OUT: undefined, ROWS: [{ status: 2 }] }

test('a request travels as raw DEFLATE in Base64, which any other reader opens', () => {
  const { COMPRESSED, ZIP } = packRequest(REQUEST)
  expect(COMPRESSED).toBe(1)
  expect(inflateRawSync(Buffer.from(String(ZIP), 'base64')).toString('utf8')).toBe(JSON.stringify(REQUEST))
})

test('a build without compression posts the request itself', () => {
  build.compressCommData = 0
  expect(packRequest(REQUEST)).toBe(REQUEST)
})

test.each([
  { reply: '{"RESULT":"FAIL","MSG":"No"}', fields: { RESULT: 'FAIL', MSG: 'No' } },
  { reply: String(packRequest({ MSG: 'Señal' }).ZIP), fields: { MSG: 'Señal' } },
])('the reply $reply is read', ({ reply, fields }) => {
  expect(unpackReply(reply)).toEqual({ ok: true, value: fields })
})

test.each(['', '<html>Welcome to our Wi-Fi</html>', '{"S":1}', 'AAAA', 'null', '[1]'])(
  'the reply "%s" is unreadable, and its caller hears so',
  (reply) => {
    expect(unpackReply(reply)).toMatchObject({ ok: false, why: 'unreadable' })
  },
)

test('a small reply that unfolds to more than the phone can take is unreadable', () => {
  const fields = `{"MSG":"${' '.repeat(33 * 1024 * 1024)}"}`
  expect(unpackReply(deflateRawSync(fields).toString('base64')).ok).toBe(false)
})

test('a list is no reply, in either form', () => {
  const compressed = deflateRawSync('[1]').toString('base64')
  expect([readPlain('[1]').ok, unpackReply(compressed).ok]).toEqual([false, false])
})
