/*
 * Sends commands and files from a simulated phone to a simulated carrier, and checks which fields
 * leave the phone and how each kind of answer turns into a success or a named failure. The phone's
 * server notes every posted body before the carrier answers it. Tests that need a reply of their
 * own replace that server, and the others let the carrier suffer a fault.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../sim/time.ts'
import { setConfigID } from '../config/settings.ts'
import { setCompanyID, setPeopleID, setUserID, setUserKey } from '../config/signIn.ts'
import { tuning } from '../core/build.ts'
import {
  CHECK_PRIMARY,
  GET_API_SERVER,
  GET_ELD_SUMMARY,
  GET_MESSAGES,
  SEND_ELD_LOG,
  STORE_SIGNATURE_FROM_PHONE,
} from '../core/commands.ts'
import { resetRecords } from '../core/record.ts'
import { setHomeTimeZone } from '../core/time/clock.ts'
import { usePhone } from '../platform/phone.ts'
import { uploadFile } from './files/fileUpload.ts'
import { exchange, request, setApiTimeout } from './request.ts'

let phone = simulatedPhone()
let carrier = openCarrier()
/**
 * The bodies as they were posted: a compressed one is still packed here.
 */
let bodies: Record<string, unknown>[] = []

beforeEach(() => {
  resetRecords()
  phone = simulatedPhone()
  carrier = openCarrier()
  bodies = []
  usePhone(phone)
  phone.http.server = (url, body) => {
    bodies.push(body as Record<string, unknown>)
    // `carrier` is looked up at the time of the call, so the server answers for the one that
    // belongs to the running test.
    return carrier.answer(url, body)
  }
  const dale = carrier.driver('Dale')
  setUserID(String(dale.id))
  setUserKey(dale.key)
  setPeopleID(dale.id)
  setCompanyID(1184)
  setHomeTimeZone(-6, false)
})

async function sendSignature() {
  const signature = { file: 'temporary/signature.png', mimeType: 'image/jpeg' } as const
  // Three bytes, which the carrier later reports as `size: 3`.
  await phone.files.write(signature.file, 'ink')
  return uploadFile(STORE_SIGNATURE_FROM_PHONE, signature, { SIGTYPE: 2, TIMESIGNED: 5 })
}

test('a compressed request shows nothing outside, and its compressed reply is read', async () => {
  const reply = await request(GET_ELD_SUMMARY, {})
  // The driver's name and key travel only inside `ZIP`.
  expect(Object.keys(bodies[0])).toEqual(['COMPRESSED', 'ZIP'])
  expect(reply).toMatchObject({ ok: true, value: { ELDSUMMARY: { length: 15 } } })
})

test.each([
  [CHECK_PRIMARY, ['FUNC', 'PEOPLEID']],
  [GET_API_SERVER, ['DST', 'DST_NOT_USED', 'FUNC', 'LiteVer', 'MOBILE_PLATFORM', 'TIMEZONE', 'VERSION']],
])('command %i tells no more than it must', async (command, fields) => {
  await exchange(command, {})
  // Sorted because the order of the fields means nothing. `FUNC` is the command itself and comes
  // with each request.
  expect(Object.keys(bodies[0]).sort()).toEqual(fields)
})

test.each([
  ['down', 'no answer'],
  ['breaks', 'no answer'],
  ['wi-fi login', 'unreadable'],
  ['refuses', 'refused'],
  ['rejects keys', 'key rejected'],
] as const)('a server that is "%s" fails plain and compressed requests alike', async (kind, why) => {
  carrier.suffer({ kind })
  // The first command goes out plain and the second compressed, so both ways of reading an answer
  // meet each fault.
  for (const command of [GET_MESSAGES, SEND_ELD_LOG]) {
    expect(await request(command, {})).toMatchObject({ ok: false, why })
  }
})

test('an answer for one driver tells the next one nothing, and not that his key is rejected', async () => {
  carrier.suffer({ kind: 'rejects keys' })
  // Not awaited: `request` has noted Dale's id by the time it returns its promise, and the next
  // line changes the driver before the answer is there. The driver is compared before the key,
  // hence 'no answer'. With 'key rejected', Marcus could be signed out for Dale's key.
  const asked = request(GET_MESSAGES, {})
  setPeopleID(carrier.driver('Marcus').id)
  expect(await asked).toMatchObject({ ok: false, why: 'no answer' })
})

// `JSON.stringify` leaves out an undefined field but writes null, so this covers both a missing
// and an empty key status.
test.each([undefined, null])('a server that says %s of the key has not rejected it', async (KEYSTATUS) => {
  phone.http.server = () => JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS })
  expect(await request(GET_MESSAGES, {})).toMatchObject({ ok: false, why: 'refused' })
})

test('an error page that repeats the request gets into no line about the failure', async () => {
  phone.http.server = (_, body) => ({ status: 500, text: JSON.stringify(body) })
  // Compared with `toEqual`, so that any further field, such as the echoed text with the driver's
  // key, would fail the test.
  const failed = { ok: false, why: 'no answer', detail: '500' }
  expect(await request(GET_MESSAGES, {})).toEqual(failed)
  expect(await sendSignature()).toEqual(failed)
})

test('a request gives up after the time that the server has set', async () => {
  const time = steppedTime('2024-06-12T09:00')
  carrier.suffer({ kind: 'slow', ms: 60_000 })
  setApiTimeout('20000')
  // The first two aren't numbers, and the others are below a second. None of them may replace the
  // 20,000 ms set before.
  for (const unusable of [undefined, 'soon', 0, -5, 30]) setApiTimeout(unusable)
  expect(tuning.apiTimeout).toBe(20_000)

  const begun = Date.now()
  // The time is taken when the request settles, not when the test goes on. So it shows 20,000
  // although the clock moves 30,000.
  const asked = request(GET_MESSAGES, {}).then(({ ok }) => [ok, Date.now() - begun])
  await time.passes(30_000)
  expect(await asked).toEqual([false, 20_000])
})

test('a file goes to the carrier with its fields, and one that is missing says so', async () => {
  // Numbers sent along with a file arrive as text: 2 comes back as '2'.
  expect(await sendSignature()).toMatchObject({ ok: true, value: { SIGTYPE: '2' } })
  expect(carrier.holdings.received.signatures).toMatchObject([{ TIMESIGNED: '5', size: 3 }])

  // Never written to the phone, so the upload fails for want of the file.
  const missing = { file: 'temporary/photo.jpg', mimeType: 'image/jpeg' } as const
  expect(await uploadFile(STORE_SIGNATURE_FROM_PHONE, missing, {})).toMatchObject({ why: 'no file' })
})

test("a Wi-Fi's login page has not taken a file, although it names no result", async () => {
  carrier.suffer({ kind: 'wi-fi login' })
  expect(await sendSignature()).toMatchObject({ ok: false, why: 'unreadable' })
})

test('a server that rejects the key has not taken the file', async () => {
  carrier.suffer({ kind: 'rejects keys' })
  // Unlike `request`, an upload doesn't tell a rejected key from other refusals.
  expect(await sendSignature()).toMatchObject({ ok: false, why: 'refused' })
})

test('a file carries the token by which the server knows the app, until a setting names another', async () => {
  // The spy still lets the upload through and keeps its arguments, of which the second holds the
  // header.
  const upload = vi.spyOn(phone.http, 'upload')
  await sendSignature()
  setConfigID('UPLOAD_HEADER_TOKEN', 'renewed')
  await sendSignature()
  expect(upload.mock.calls.map(([, { header }]) => header)).toEqual([
    ['headerParam', 'nujcbvXjovn'],
    ['headerParam', 'renewed'],
  ])
})
