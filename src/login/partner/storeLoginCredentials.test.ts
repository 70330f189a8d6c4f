/*
 * Lets the simulated carrier name its driver and reads the file as the partner's app would, by
 * undoing the encoding. The name reaches the file with the answers of the carrier, so the tests
 * move the clock on instead of calling the function, except where another build is tried.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { GET_JOBS } from '../../core/commands.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { clearAllUserData } from '../signOut/clearAllUserData.ts'
import { logOut } from '../signOut/logOut.ts'
import { storeLoginCredentials } from './storeLoginCredentials.ts'

/** As the partner's app does it. */
function decode(content: string): string {
  // The first half holds the characters of the even places, the second those of the odd ones. For
  // "YJWj" the half is 2, so places 0 to 3 are read from 0, 2, 1 and 3, which gives "YWJj".
  const half = Math.ceil(content.length / 2)
  const characters = [...content].map(
    (_, place) => content[place % 2 === 0 ? place / 2 : half + (place - 1) / 2],
  )
  return Buffer.from(characters.join('').replaceAll('-', '='), 'base64').toString('utf8')
}

test('a partner’s app knows who is signed in, until he signs out', async () => {
  const { phone, server, time } = await simulatedDay({ edition: { pellow: 1 } })
  const told = async () => {
    const file = await phone.files.readText('storage/pellowkavrin.ssl')
    return file.ok ? decode(file.value) : file.why
  }
  const driver = 'Étienne Gauthier;1184'
  server.holdings.switches.PELLOW_DRIVER = driver
  await time.passes(2 * MINUTE)
  const first = await told()
  // The thirteen digits are the time of writing in milliseconds. The accent comes through only if
  // the text was encoded as UTF-8.
  expect(first).toMatch(/^\d{13}\|Étienne Gauthier;1184$/)
  await time.passes(5 * MINUTE)
  // The driver is the same, but the file has been written again with a later time.
  expect(await told()).not.toBe(first)

  void logOut()
  await time.passes(30 * SECOND)
  expect(await told()).toBe('missing')
})

test('an answer that comes when he has just signed out tells the partner’s app nothing', async () => {
  const { phone, server, time } = await simulatedDay({ edition: { pellow: 1 } })
  server.holdings.switches.PELLOW_DRIVER = 'Dale'
  // The answer takes 5 seconds and the data is cleared after 4, so it arrives at a phone that has
  // nobody signed in.
  server.suffer({ kind: 'slow', ms: 5 * SECOND, command: GET_JOBS })
  void getJobs(WHOLE_LIST)
  await time.passes(4 * SECOND)
  await clearAllUserData()
  await time.passes(10 * SECOND)
  expect(await phone.files.readText('storage/pellowkavrin.ssl')).toMatchObject({ why: 'missing' })
})

test('no other build leaves such a file', async () => {
  const { phone } = await simulatedDay()
  await storeLoginCredentials('Dale')
  expect(await phone.files.readText('storage/pellowkavrin.ssl')).toMatchObject({ ok: false, why: 'missing' })
})
