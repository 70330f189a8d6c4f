/*
 * Tests the simulated carrier from outside, by the requests a phone would send, and then looks
 * into its holdings for what was stored. Most tests call `carrier.answer` directly, with packed or
 * plain fields; the one about troubles goes through the app's own `request` under a stepped clock.
 * Each opens a carrier of its own, so nothing that one test stores reaches another.
 */
import { expect, test } from 'vitest'
import { packRequest, readPlain, unpackReply } from '../../src/core/bytes/compression.ts'
import * as commands from '../../src/core/commands.ts'
import {
  DOWNLOAD_ELD_TO_DEVICE,
  GET_ELDUSER_SETTINGS,
  GET_MESSAGES,
  SEND_ELD_LOG,
} from '../../src/core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { request } from '../../src/server/request.ts'
import { steppedTime } from '../time.ts'
import { openCarrier } from './carrier.ts'
import type { Driver } from './company.ts'
import { driverPhone, signIn } from './driverPhone.ts'
import type { Row } from './holdings.ts'
import { logRow } from './logRow.ts'

const SCRIPT = 'https://cmv.vexaeld.example/app/mobile/kavjapi6010.php'
/**
 * Midnight on the driver's clock, five hours behind UTC in summer. Months count from 0, so 5 is
 * June.
 */
const MIDNIGHT = Date.UTC(2024, 5, 12, 5)
const NOW = MIDNIGHT + 10 * HOUR

/**
 * The least that identifies a driver, plus his clock: 5 hours west with summer time in force,
 * which `zoneOf` turns into a standard offset of -6.
 */
const sentBy = ({ id, key }: Driver): Row => ({
  USERNAME: String(id),
  USERKEY: key,
  PEOPLEID: id,
  TIMEZONE: 5,
  DST: 1,
  DST_NOT_USED: 0,
})

test('a log day comes back as it was sent, to its driver only', async () => {
  const carrier = openCarrier(NOW)
  const [dale, renee] = [carrier.driver('Dale'), carrier.driver('Renee')]
  const ask = async (driver: Driver, FUNC: number, fields: Row) => {
    const answer = await carrier.answer(SCRIPT, packRequest({ FUNC, ...sentBy(driver), ...fields }), NOW)
    const reply = unpackReply(String(answer))
    return reply.ok ? reply.value : reply.why
  }
  const download = { DAYS_REQUESTED: [0], ELDCHECKSUM: [] }
  const row = (from: number, to: number, REASON: string) =>
    logRow(
      { DUTYSTATUS: 3, STARTTIME: MIDNIGHT + from * HOUR, ENDTIME: MIDNIGHT + to * HOUR, REASON },
      dale.zone,
    )
  // Two rows that meet at six o'clock, and one that spans both. The accent shows whether text
  // survives the packing.
  const [first, second, merged] = [row(0, 6, 'Déchargement'), row(6, 9, ''), row(0, 9, 'Unloading')]

  expect(await ask(dale, SEND_ELD_LOG, { ELDLIST: [first, second] })).toMatchObject({ RESULT: 'SUCCESS' })
  expect((await ask(dale, DOWNLOAD_ELD_TO_DEVICE, download)) as Row).toMatchObject({
    ELDLIST: expect.arrayContaining([first, second]),
  })
  await ask(dale, SEND_ELD_LOG, { ELDLIST: [merged] })
  // The merged row has replaced both that it covers, not joined them. The filter leaves out the
  // earlier days with which the carrier opens.
  expect(carrier.holdings.logs[dale.id].filter(({ STARTTIME }) => STARTTIME >= MIDNIGHT)).toEqual([merged])
  expect(carrier.holdings.logs[renee.id].filter(({ STARTTIME }) => STARTTIME >= MIDNIGHT)).toEqual([])
  // Renee's key under Dale's id: a known user and a real key aren't enough unless they belong
  // together.
  expect(await ask({ ...renee, id: dale.id }, DOWNLOAD_ELD_TO_DEVICE, download)).toMatchObject({
    KEYSTATUS: 'FAIL',
  })
})

/** Numbers that no phone sends, and the one that the best-server service answers. */
const ELSEWHERE = [5, 6, 7, 9, 15, commands.GET_API_SERVER]
/**
 * Taken from the module's exports, so a new command is tested here as soon as it is added, unless
 * its number is listed above.
 */
const ANSWERED = Object.entries(commands).filter(([, code]) => !ELSEWHERE.includes(code))

test.each(ANSWERED)('%s has an answer, in the form in which it was asked', async (_, FUNC) => {
  // A fresh carrier for each form, so that the first request can't alter the answer to the second.
  const answerTo = (pack: (fields: Row) => Row) => {
    const carrier = openCarrier(NOW)
    return carrier.answer(SCRIPT, pack({ FUNC, ...sentBy(carrier.driver('Dale')) }), NOW)
  }
  const plain = JSON.parse(String(await answerTo((fields) => fields)))
  expect(plain.RESULT).toMatch(/SUCCESS|FAIL/)
  // Only the sender's fields are sent, so many a command may rightly refuse. What must not happen
  // is that nobody handles it.
  expect(plain.MSG ?? '').not.toContain('Unknown')

  const compressed = String(await answerTo(packRequest))
  expect(readPlain(compressed).ok).toBe(false)
  expect(unpackReply(compressed)).toMatchObject({ value: { RESULT: plain.RESULT } })
})

// `stored` tells apart what looks alike to the app: it hears no answer from a server that is down
// and from one that loses replies, but the latter has kept the record.
test.each([
  { kind: 'slow', hears: 'yes', seconds: 5, stored: 1 },
  { kind: 'down', hears: 'no answer', seconds: 0, stored: 0 },
  { kind: 'refuses', hears: 'refused', seconds: 0, stored: 0 },
  { kind: 'wi-fi login', hears: 'unreadable', seconds: 0, stored: 0 },
  { kind: 'loses replies', hears: 'no answer', seconds: 0, stored: 1 },
] as const)('of a server that is "$kind" the app hears $hears', async ({ kind, ...expected }) => {
  const carrier = openCarrier(NOW)
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  const time = steppedTime('2024-06-12T10:00')
  carrier.suffer({ kind })
  const askedAt = Date.now()
  // Not awaited yet, because the reply may need the stepped clock to move on first. The seconds
  // are taken when the reply arrives, so the full minute that passes below doesn't count.
  const heard = request(commands.SEND_SENDQUEUE, { TIMESENT: NOW }).then((reply) => ({
    hears: reply.ok ? 'yes' : reply.why,
    seconds: (Date.now() - askedAt) / SECOND,
  }))
  await time.passes(MINUTE)
  expect({ ...(await heard), stored: carrier.holdings.received.sentLogs?.length ?? 0 }).toEqual(expected)
})

test('the first log of every driver has no gap and no overlap', () => {
  // Month 10 is November, a few days after summer time ends, so the log may reach back across the
  // change.
  const { holdings } = openCarrier(Date.UTC(2024, 10, 8, 12))
  for (const driver of holdings.drivers) {
    // Higher numbers aren't duties and may span the same time as one, as an inspection does, which
    // would look like an overlap.
    const duties = holdings.logs[driver.id].filter(({ DUTYSTATUS }) => DUTYSTATUS < 4)
    // Each row must start exactly where the one before ends: a later start would be a gap, an
    // earlier one an overlap.
    expect(duties.slice(1).map((row) => row.STARTTIME)).toEqual(duties.slice(0, -1).map((row) => row.ENDTIME))
    expect(duties.every((row, index) => index === 0 || row.ODOMETER >= duties[index - 1].ODOMETER)).toBe(true)
  }
})

test('a login on a second phone is asked for confirmation, and then revokes the key of the first', async () => {
  const carrier = openCarrier(NOW)
  const { email: PEOPLEMAIL, password: ELDPASSWORD } = carrier.driver('Dale')
  // The fields go out unpacked, so the answer is plain JSON. `uuid` is what makes it another
  // phone.
  const login = async (uuid: string, FORCE_LOGIN?: number) => {
    const MOBILE_DETAILS = JSON.stringify({ uuid })
    const fields = { FUNC: GET_ELDUSER_SETTINGS, PEOPLEMAIL, ELDPASSWORD, MOBILE_DETAILS, FORCE_LOGIN }
    return JSON.parse(String(await carrier.answer(SCRIPT, fields, NOW)))
  }
  const first = await login('phone')
  expect(await login('tablet')).toMatchObject({ MISSING_LOGOUT: 1 })
  const second = await login('tablet', 1)
  expect(second.USERKEY).not.toBe(first.USERKEY)

  const asked = { FUNC: GET_MESSAGES, USERNAME: first.PeopleID, USERKEY: first.USERKEY, LOADMESSAGECNT: 5 }
  // The old key is refused by `KEYSTATUS` alone while `RESULT` still says SUCCESS, so a phone that
  // looks only at `RESULT` would miss it.
  expect(await carrier.answer(SCRIPT, asked, NOW)).toBe('{"RESULT":"SUCCESS","KEYSTATUS":"FAIL"}')
})
