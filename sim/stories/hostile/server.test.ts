// A server was taken over, or answers with garbage. Whatever it says, the app goes on, and the log stays as the driver
// made it.
import { expect, test, vi } from 'vitest'
import { db } from '../../../src/config/db.ts'
import { isSignedIn } from '../../../src/config/signIn.ts'
import {
  ADD_NEW_JOB,
  SAVE_SUPPORT_TICKET,
  SEND_ASSET_LOG,
  SEND_CLOCKING_DAY,
  SEND_ELD_LOG,
  SEND_EVENTLOG_DATA,
  SEND_GPS_PTS,
  SEND_JOBRATE_LOG,
  SEND_NEW_ASSETS,
  STORE_IMAGE_FROM_PHONE,
  STORE_SIGNATURE_FROM_PHONE,
} from '../../../src/core/commands.ts'
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../../src/core/time/clock.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { getJobs, WHOLE_LIST } from '../../../src/jobs/sync/getJobs.ts'
import { logOut } from '../../../src/login/signOut/logOut.ts'
import { OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { unpack } from '../../carrier/envelope.ts'
import { command } from '../../carrier/support.ts'
import { simulatedDay } from '../../day.ts'
import { randomFrom } from '../../random.ts'
import type { SteppedTime } from '../../time.ts'
import { holeIn, isDuty, rowsText } from '../../weeks/audit.ts'
import { seeds } from '../../weeks/beginning.ts'
import { DEEDS } from '../../weeks/papers/deeds.ts'
import { filesOfPhone } from './files.ts'
import { QUESTIONS } from './questions.ts'
import { spoiledAnswer, spoiledText } from './spoil.ts'

// The map needs a browser; what the carrier says of its trucks doesn't.
vi.mock('leaflet', () => ({ divIcon: () => ({}) }))

/**
 * `sqlite_master` holds the name and the SQL of every table and index, so a table that was
 * dropped, added or altered shows up as a difference. The rows inside the tables don't. The fixed
 * order makes two readings comparable.
 */
const tables = () => db.read('SELECT name, sql FROM sqlite_master ORDER BY name')

/**
 * The duties of the seven days before today, one text for each day, yesterday first. Today is left
 * out, since the tests themselves change it.
 */
async function pastDuties(): Promise<string[]> {
  const days = [1, 2, 3, 4, 5, 6, 7].map((back) => readDay(dayDelta(todayMidnight(), -back)))
  return (await Promise.all(days)).map((rows) => rowsText(rows.filter(isDuty)))
}

/** The app sends these by itself while the driver works. `QUESTIONS` has all others. */
const BY_THEMSELVES = [
  ...[SEND_GPS_PTS, STORE_IMAGE_FROM_PHONE, STORE_SIGNATURE_FROM_PHONE, SEND_CLOCKING_DAY],
  ...[SEND_ASSET_LOG, SEND_JOBRATE_LOG, SEND_NEW_ASSETS, SEND_ELD_LOG, SAVE_SUPPORT_TICKET],
  ...[SEND_EVENTLOG_DATA, ADD_NEW_JOB],
]

// Six rounds of duties, questions and deeds run against a server whose answers are spoiled. In the
// end only the duties that the driver chose may have been added.
test.each(seeds('1-3'))('an answer that makes no sense changes no duty and no table (%i)', async (seed) => {
  const { driver, phone, time } = await simulatedDay()
  const random = randomFrom(seed)
  // Read before the server is replaced below, so that this is the state without any spoiled
  // answer.
  const before = [await tables(), await pastDuties()]
  const asked = new Set<number>()
  // Taken out before the property is overwritten. A wrapper that looked it up at each call would
  // find and call itself.
  const { server } = phone.http
  phone.http.server = async (url, body) => {
    const { fields, compressed } = unpack(body)
    // The commands are compared as numbers further down, and a `Set` doesn't take `'5'` for `5`.
    asked.add(Number(fields.FUNC))
    // The real server still handles the request, so the carrier keeps its books properly. Only the
    // way back is spoiled, and packed again as the request was.
    return spoiledAnswer(await server(url, body), compressed, random)
  }
  const clerk = { random, entries: [], passes: time.passes, isAppDead: () => false, notes: () => undefined }

  const chosen: string[] = []
  for (let round = 0; round < 6; round++) {
    const duty = round % 2 === 0 ? ON_DUTY : OFF_DUTY
    // Noted before the duty is set, with the minute rounded down: a change at 7:06:40 is expected
    // as a row from 7:06. At least six minutes pass in each round, so no two changes share a
    // minute.
    chosen.push(`${duty} from ${roundLastMin(Date.now())}`)
    // Not awaited: the time of the test goes on only through `passes`, and the change may need
    // some of it.
    void driver.goes(duty)
    await time.passes(MINUTE)
    // All questions are asked at once and none is awaited, so their answers arrive mixed. A
    // promise that rejects still doesn't go unnoticed: Vitest fails a run with an unhandled
    // rejection.
    for (const ask of Object.values(QUESTIONS)) void ask()
    // Some deeds need lists that the phone may have lost after the first round.
    for (const deed of DEEDS) if (round === 0 || random.chance(50)) await deed(clerk)
    await time.passes(5 * MINUTE)
  }

  const duties = (await readDay(todayMidnight())).filter(isDuty)
  // The first row is the duty with which the day began. After it must come exactly the six chosen
  // ones, on and off in turn.
  expect(duties.slice(1).map(({ status, starttime }) => `${status} from ${starttime}`)).toEqual(chosen)
  expect([await tables(), await pastDuties()]).toEqual(before)
  // One of the spoiled values carries a `__proto__` key. Code that merges it carelessly into an
  // object would give every object this property.
  expect(Object.prototype).not.toHaveProperty('isPoisoned')
  const commands = [...Object.keys(QUESTIONS).map(Number), ...BY_THEMSELVES]
  // A command that was never asked would have had no spoiled answer. The filter leaves those over,
  // so a failure names them.
  expect(commands.filter((command) => !asked.has(command))).toEqual([])
})

// Signing out under spoiled answers may end in two ways: the driver is out, or he is still in and
// has been told so. In the second case he tries again with the honest server.
test.each(seeds('1-3'))(
  'who signs out meanwhile leaves with his work at the carrier, or stays (%i)',
  async (seed) => {
    const { driver, phone, server, time } = await simulatedDay()
    const random = randomFrom(seed)
    const honest = phone.http.server
    // The duty begins, and gets five minutes, while the server is still honest.
    void driver.goes(ON_DUTY)
    await time.passes(5 * MINUTE)
    phone.http.server = async (url, body) =>
      spoiledAnswer(await honest(url, body), unpack(body).compressed, random)
    const clerk = { random, entries: [], passes: time.passes, isAppDead: () => false, notes: () => undefined }
    for (const deed of DEEDS) if (random.chance(50)) await deed(clerk)
    void logOut({ kind: 1 })
    await time.passes(2 * MINUTE)
    if (isSignedIn()) {
      expect(phone.dialogs.open.at(-1)?.title).toBe('LOG OUT')
      driver.answers('Ok')
      // The honest server must be back before the second attempt, or that could fail just as the
      // first did.
      phone.http.server = honest
      void logOut()
      await time.passes(2 * MINUTE)
    }
    // The test itself sets only `ON_DUTY`. The `OFF_DUTY` after it comes with signing out, and
    // must have reached the carrier.
    expect([isSignedIn(), server.duties()]).toEqual([false, [OFF_DUTY, ON_DUTY, OFF_DUTY]])
  },
)

test.each(seeds('1-3'))('a file that was cut or tampered with leaves a whole log (%i)', async (seed) => {
  const { driver, phone, time } = await simulatedDay()
  const random = randomFrom(seed)
  void driver.goes(ON_DUTY)
  await time.passes(10 * MINUTE)
  const before = await tables()
  for (const [name, { path, text, read }] of Object.entries(await filesOfPhone())) {
    for (let left = 10; left > 0; left--) {
      // Each of the ten attempts spoils the original text, so the damage doesn't pile up.
      const spoiled = spoiledText(text, random)
      await phone.files.write(path, spoiled)
      // `resolves` fails on a reader that throws, and `true` on one that hangs. The message shows
      // the start of the text that did it.
      await expect(ends(read, time), `${name}: ${spoiled.slice(0, 300)}`).resolves.toBe(true)
    }
    // Otherwise the last spoiled version would still lie there while the next files are tried.
    await phone.files.remove(path)
  }
  await time.passes(2 * MINUTE)
  const duties = (await readDay(todayMidnight())).filter(isDuty)
  expect([holeIn(duties, todayMidnight()), await tables()]).toEqual([undefined, before])
})

/** Whether the work ends within a minute. Throws what the work throws. */
async function ends(work: () => unknown, time: SteppedTime): Promise<boolean> {
  let hasEnded = false
  const ending = Promise.resolve(work()).then(() => {
    hasEnded = true
  })
  // Each turn lets one second pass, sixty at most. `ending` takes part in the race so that its
  // rejection is thrown from here.
  for (let left = 60; left > 0 && !hasEnded; left--) await Promise.race([ending, time.passes(SECOND)])
  return hasEnded
}

test.each(seeds('1-3'))('what the support never ordered so does nothing (%i)', async (seed) => {
  const { driver, server, time } = await simulatedDay()
  const random = randomFrom(seed)
  void driver.goes(ON_DUTY)
  await time.passes(10 * MINUTE)
  const before = [await tables(), await pastDuties()]
  const dale = server.driver('Dale')
  // Eleven codes with eight commands each make 88 in all.
  for (let code = 0; code <= 10; code++) {
    for (let left = 8; left > 0; left--) {
      const told = Array.from({ length: random.below(4) }, () => spoiledText('06/09/2026', random))
      command(server.holdings, dale, code, told, Date.now())
    }
  }
  // The prefix `!!CMD|` has six characters. `slice(6)` spares it, so the spoiled message still
  // counts as a command and only the rest is garbage.
  for (const message of server.holdings.commands[dale.id])
    if (random.chance(30)) message.Message = `!!CMD|${spoiledText(message.Message.slice(6), random)}`
  await getJobs(WHOLE_LIST)
  await time.passes(3 * MINUTE)
  expect([await tables(), await pastDuties()]).toEqual(before)
  // Ten minutes on duty and three more end at about 7:13, hence a last minute of 7:10 to 7:19.
  expect(await driver.log()).toMatch(/^off 0-7, on 7-7:1\d$/)
})
