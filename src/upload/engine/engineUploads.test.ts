/*
 * Checks the uploads of engine transitions, periodic records, events and engine samples against a
 * simulated carrier in stepped time. A test stores rows, lets uploads run while the carrier may
 * fail in a chosen way, and then looks at three things: the requests that left the phone, what the
 * carrier holds, and which rows still wait. The phone, the carrier and the list of requests are
 * set up anew before each test, with Dale signed in.
 */
import { md5 } from 'hash-wasm'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { unpack } from '../../../sim/carrier/envelope.ts'
import type { Row } from '../../../sim/carrier/holdings.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { setConfigID } from '../../config/settings.ts'
import {
  GET_PERIODIC_DRIVING,
  SEND_ECU_DATA,
  SEND_ELD_LOG,
  SEND_ENGINE_DATA,
  SEND_PERIODIC_DATA,
} from '../../core/commands.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { makeAsset, uploadNewAssets } from '../../jobs/made/upload/assetUpload.ts'
import { TRUCK } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { uploadEventData } from './events.ts'
import { uploadPeriodicRecords } from './periodic.ts'
import { uploadEngineSamples } from './samples.ts'
import { uploadEngineData } from './transitions.ts'

/**
 * Read from a carrier of its own, because the tables of `test.each` below are built before any
 * `beforeEach` has run, and one of them needs DALE.
 */
const [DALE, RENEE] = ['Dale', 'Renee'].map((name) => openCarrier().driver(name).id)
/**
 * 11:00 UTC on 12 June 2024, a whole second. The block of samples below counts its seconds from
 * here.
 */
const AT = 1_718_190_000_000

let carrier = openCarrier()
let time: SteppedTime
let requests: Row[]

// The first call compiles the hash function. In stepped time, a test wouldn't wait for that.
beforeAll(() => md5(''))

beforeEach(async () => {
  time = steppedTime('2024-06-12T08:00')
  carrier = openCarrier()
  requests = []
  const phone = await driverPhone(carrier)
  // Notes each request before the carrier answers it, so `sent` also counts requests that fail,
  // while `held` shows only what the carrier has kept.
  phone.http.server = (url, body) => {
    requests.push({ url, ...unpack(body).fields })
    return carrier.answer(url, body)
  }
  signIn(carrier.driver('Dale'))
})

/**
 * A complete row for each table. `stores` lays a test's own values over it, so a test names just
 * the columns that matter to it, and `{}` stores the row as it stands.
 */
const FIRST = {
  enginetrans: { recordtime: AT, transtime: AT, type: 1, assetid: 41, uploaded: 0 },
  periodic: { recordtime: AT, transtime: AT, peopleid: DALE, assetid: 41, iosixstr: '1,2', uploaded: 0 },
  eventlog: { rectime: AT, peopleid: DALE, eventtype: 3, msg: 'Noted', logdate: 5, uploaded: 0 },
  ecu: { ecutime: AT, peopleid: DALE, assetid: 41, lat: '37.06', lon: '-94.54', kph: 80, rpm: 1400 },
}
type Table = keyof typeof FIRST
type Values = Record<string, string | number | null>

function stores(table: Table, ...rows: Values[]) {
  const inserts = rows
    .map((row) => ({ ...FIRST[table], ...row }))
    .map((row) => ({
      sql: `INSERT INTO ${table} (${Object.keys(row)}) VALUES (${Object.keys(row).fill('?')})`,
      values: Object.values(row),
    }))
  return db.transact(inserts)
}

const many = (length: number, row: (index: number) => Values) =>
  Array.from({ length }, (_, index) => row(index))
/**
 * Samples have no `uploaded` mark: their rows leave the table once they are sent, so each row that
 * is left counts as waiting.
 */
const waiting = async (table: Table) =>
  (await db.read(`SELECT 1 FROM ${table} ${table === 'ecu' ? '' : 'WHERE uploaded = 0'}`)).length
const sent = (command: number) => requests.filter(({ FUNC }) => FUNC === command)
const sizes = (command: number) => sent(command).map(({ DATAREC }) => (DATAREC as string[]).length)
const held = (kind: string) => carrier.holdings.received[kind] ?? []
const uploadAll = () => Promise.all([uploadEngineData(), uploadEventData(), uploadEngineSamples()])

test.each(['down', 'refuses', 'loses replies', 'wi-fi login', 'rejects keys'] as const)(
  'rows wait while the server is "%s", and each arrives once',
  async (kind) => {
    const tables = Object.keys(FIRST) as Table[]
    for (const table of tables) await stores(table, {})
    carrier.suffer({ kind })
    // Not awaited, as the upload may need stepped time to end, and that passes only in the next
    // line.
    void uploadAll()
    await time.passes(2 * MINUTE)
    expect(await Promise.all(tables.map(waiting))).toEqual([1, 1, 1, 1])

    carrier.suffer()
    await uploadAll()
    expect(await Promise.all(tables.map(waiting))).toEqual([0, 0, 0, 0])
    const kinds = ['engineEvents', 'engineRecords', 'events', 'engineSamples']
    // One of each, even where replies were lost: the carrier may have the row from the first
    // attempt already, and the second must not double it.
    expect(kinds.map((name) => held(name).length)).toEqual([1, 1, 1, 1])
  },
)

test('engine rows travel as their lines, for the paired truck, once their time is known', async () => {
  const fields = (count: number) => Array(count).fill(7).join()
  // The pair's truck 42 goes into the fields of the request, while each line keeps the 41 of its
  // own row.
  Object.assign(tabletPair, { assetID: 42, fobID: 'F1' })
  await stores('enginetrans', { vin: 'V', speed: 3, datastream: 'a,b' }, { recordtime: 2, transtime: -1 })
  // The rows are stored out of order on purpose. They go by `transtime`, so Renee's comes last and
  // gives the request its PEOPLEID. The one with 13 fields gets a NULL as its 14th, and the one
  // with a `transtime` of -1 isn't sent.
  await stores(
    'periodic',
    { recordtime: 1, transtime: AT + 1, iosixstr: fields(14), peopleid: RENEE },
    { iosixstr: fields(13), firmware: '1.5', vin: 'V' },
    { recordtime: 2, transtime: -1 },
  )
  await uploadEngineData()
  const truck = { ASSETID: 42, FOB_ID: 'F1', COMPANYID: 1184 }
  expect(sent(SEND_ENGINE_DATA)).toMatchObject([{ ...truck, DATAREC: [`${AT}|V|1|41|3|null|${AT}|a,b`] }])
  const DATAREC = [`${AT},1.5,41,${AT},V,${fields(13)},NULL,1`, `1,null,41,${AT + 1},null,${fields(14)},1`]
  expect(sent(SEND_PERIODIC_DATA)).toMatchObject([{ ...truck, PEOPLEID: RENEE, DATAREC }])
})

test('what the engine of a truck tells that the driver made waits for the carrier’s id of it', async () => {
  const texts = { assetname: 'Rental 7', assetmake: '', assetmodel: '', assetyear: '', assetinfo: '' }
  const assetid = (await makeAsset({ ...texts, assettype: TRUCK })) ?? 0
  const tables = ['enginetrans', 'periodic', 'ecu'] as const
  for (const table of tables) await stores(table, { assetid })
  await uploadAll()
  // Not even an empty request may go out while all rows belong to the truck without an id from the
  // carrier.
  expect(requests).toEqual([])
  // Records of another truck don't wait for that.
  await stores('periodic', { recordtime: AT + 1, transtime: AT + 1 })
  await time.passes(MINUTE)
  await uploadEngineData()
  expect(sent(SEND_PERIODIC_DATA)).toMatchObject([{ ASSETID: 41 }])
  requests = []

  await uploadNewAssets()
  await time.passes(MINUTE)
  await uploadAll()
  // The id that the carrier gave the truck. The waiting rows must go out under this one and not
  // under the phone's own.
  const own = carrier.holdings.assets.find(({ AN }) => AN === 'Rental 7')?.ID
  expect([...sent(SEND_ENGINE_DATA), ...sent(SEND_PERIODIC_DATA)].map(({ ASSETID }) => ASSETID)).toEqual([
    own,
    own,
  ])
  expect(sent(SEND_ECU_DATA)).toMatchObject([{ K: expect.stringContaining(`,${own},${AT},`) }])
})

test('a backlog of records goes batch after batch, in smaller ones after a failure', async () => {
  await stores('periodic', ...many(450, (index) => ({ recordtime: AT + index, transtime: AT + index })))
  carrier.suffer({ kind: 'breaks', command: SEND_PERIODIC_DATA, times: 1 })
  await uploadEngineData()
  await uploadEngineData()
  await time.passes(30 * SECOND)
  await uploadEngineData()
  // The first batch of 200 breaks, which shrinks the size by 10. The 190 arrive and let it grow to
  // 200 again, the next 200 arrive, and 60 are left: 190 + 200 + 60 = 450.
  expect(sizes(SEND_PERIODIC_DATA)).toEqual([200, 190, 200, 60])
  expect(held('engineRecords')).toHaveLength(450)
})

test("what another phone may have sent waits for the carrier's answer, and arrives once", async () => {
  await stores('periodic', { iosixstr: Array(14).fill(7).join() })
  await uploadPeriodicRecords()
  // Makes the record look like another phone's copy: unsent here and with another `recordtime`,
  // but with the `transtime` that the carrier already holds.
  await db.write('UPDATE periodic SET uploaded = 0, recordtime = ?', [AT + 9])
  carrier.suffer({ kind: 'breaks', command: GET_PERIODIC_DRIVING, times: 1 })
  // In the first round the question to the carrier breaks, so the record still waits. In the
  // second the answer shows that the carrier has it, and it stops waiting without being sent
  // again.
  for (const waits of [1, 0]) {
    await uploadPeriodicRecords({ force: true })
    expect([held('engineRecords').length, await waiting('periodic')]).toEqual([1, waits])
  }
})

test.each([0, 20, 40])(
  'two phones of a team that begin in the same second (%i) ask one after the other what the carrier lacks',
  async (second) => {
    async function secondsUntilAsked(driver: string, coDriver: string): Promise<number> {
      signIn(carrier.driver(driver))
      Object.assign(routeData, { routeCoDriverID: carrier.driver(coDriver).id })
      await stores('periodic', {})
      // Goes on to the given second of a later minute. More than a full minute passes, whatever
      // the time was before.
      await time.passes(2 * MINUTE - (Date.now() % MINUTE) + second * SECOND)
      requests = []
      void uploadPeriodicRecords()
      let waited = 0
      for (; waited < 60 && sent(GET_PERIODIC_DRIVING).length === 0; waited++) await time.passes(SECOND)
      return waited
    }
    const [dale, renee] = [await secondsUntilAsked('Dale', 'Renee'), await secondsUntilAsked('Renee', 'Dale')]
    // The driver with the lower id may ask in seconds 0 to 15 of a minute, the other in seconds 30
    // to 45. From second 20, one waits about 40 seconds and the other about 10. From second 40, it
    // is about 20 and none.
    expect(Math.abs(dale - renee)).toBeGreaterThan(10)
  },
)

test("rows that share their ms with a row sent don't count as sent", async () => {
  // All 52 rows share the time AT, so the times in the reply fit the unsent rows too. Only those
  // that were in the batch may be marked.
  await stores('enginetrans', ...many(52, (index) => ({ datastream: `piece ${index}` })))
  await stores('eventlog', ...many(32, (index) => ({ msg: `Note ${index}`, extramsg: 'signature' })))
  await uploadAll()
  expect(await waiting('enginetrans')).toBe(2)
  // An event that has arrived loses its `extramsg`, so just the 2 beyond the batch of 30 still
  // have one.
  expect(await db.read("SELECT uploaded FROM eventlog WHERE extramsg <> ''")).toEqual(
    Array(2).fill({ uploaded: 0 }),
  )
})

test('a record that is changed on its way goes again, and one that the reply leaves out waits', async () => {
  await stores('periodic', {})
  // The first event is the one that the reply leaves out, because of the comma in its `lat`. The
  // second arrives.
  await stores('eventlog', { lat: '1,5' }, { rectime: AT + 1 })
  carrier.suffer({ kind: 'slow', ms: 5 * SECOND })
  void uploadAll()
  await time.passes(SECOND)
  // Changes the row while its request is under way. The reply is for truck 41, so it must not mark
  // the row that now says 42.
  await db.write('UPDATE periodic SET assetid = 42')
  await time.passes(5 * SECOND)
  expect([await waiting('periodic'), await waiting('eventlog')]).toEqual([1, 1])
})

// Commas separate the fields of a line, so they become spaces in a message and its details, except
// in a hard stop's table. An `extramsg` goes before `freq`. "é" fits into a byte and stays, while
// the curly quote and the truck become one "?" each. An event with driver -1 goes to Dale, who is
// signed in.
test.each<[Values, Row]>([
  [
    { msg: "Driver's note, signed", freq: 'a,b' },
    { message: 'Drivers note  signed', detail: 'a b' },
  ],
  [{ msg: 'Hard Stop Detected', freq: '60,20' }, { detail: '60,20' }],
  [{ freq: 5, extramsg: 'data:image/png;base64,AA' }, { detail: 'data:image/png;base64,AA' }],
  [{ freq: 'José’s 🚚' }, { detail: 'José?s ?' }],
  [{ peopleid: -1 }, { person: DALE, detail: '' }],
])('the event %j arrives as %j', async (row, arrived) => {
  await stores('eventlog', row)
  await uploadEngineData()
  await uploadEventData()
  expect(held('events')).toMatchObject([arrived])
})

test.each([
  { daysAgo: 1, messages: ['Noted'], logs: 1 },
  { daysAgo: 184, messages: ['log change request', 'Noted'], logs: 0 },
])('while a log day of $daysAgo days ago waits, $messages go', async ({ daysAgo, messages, logs }) => {
  const day =
    'INSERT INTO elog (peopleid, logdate, starttime, endtime, status, uploaded) VALUES (?1, ?2, ?2, ?2 + 86400000, 0, ?3)'
  await db.write(day, [DALE, dayDelta(todayMidnight(), -200), 1])
  await db.write(day, [DALE, dayDelta(todayMidnight(), -daysAgo), 0])
  // The lower-case text is held back as well, since LIKE in SQLite ignores the case of ASCII
  // letters.
  await stores('eventlog', { msg: 'log change request' }, { rectime: AT + 1 })
  await uploadEventData()
  // The upload of events only sets the log's upload going, so that needs a moment more.
  await time.passes(SECOND)
  expect(held('events').map(({ message }) => message)).toEqual(messages)
  expect(sent(SEND_ELD_LOG)).toHaveLength(logs)
})

test("a block of samples is one driver's, told from its first position", async () => {
  await stores(
    'ecu',
    { ecutime: AT - 1, peopleid: -1 },
    { lat: null, lon: null },
    { ecutime: AT + 1, lat: '', lon: '' },
    { ecutime: AT + 1000, peopleid: RENEE },
    { ecutime: AT + 1999 },
    { ecutime: AT + 3000, lat: '37.060123', lon: '-94.540001', kph: 0, rpm: 600 },
  )
  await uploadEngineSamples()
  await uploadEngineSamples()
  // Renee's sample stays on the phone, even after a second upload. The block's position comes from
  // the sample at AT + 1999, the first of Dale's that has one. The last line holds the distance
  // from it in millionths of a degree: 37.06 - 37.060123 gives -123.
  expect(requests).toEqual([
    {
      url: expect.stringContaining('//engine.'),
      FUNC: SEND_ECU_DATA,
      K: expect.stringMatching(`^1,5,1184,${DALE},41,${AT},37.06,-94.54,\\d{1,5},1$`),
      R: '0,0,0,80,1400|0,0,0,80,1400|1,0,0,80,1400|3,-123,1,0,600',
    },
  ])
  expect(await db.read('SELECT peopleid FROM ecu')).toEqual([{ peopleid: RENEE }])
})

test("the samples of a hard stop aren't lost to the answer for an earlier block", async () => {
  const samples = many(80, (index) => ({ ecutime: AT + index * SECOND }))
  await stores('ecu', ...samples.slice(0, 60))
  carrier.suffer({ kind: 'slow', ms: 10 * SECOND })
  void uploadEngineSamples()
  await time.passes(SECOND)
  await stores('ecu', ...samples.slice(60))
  carrier.suffer({ kind: 'breaks' })
  void uploadEngineSamples({ force: true })
  await time.passes(10 * SECOND)
  // The answer to the first block may clear only its own 60 samples. The 20 that came later were
  // in the request that broke, so they must still be there.
  expect([sent(SEND_ECU_DATA).length, await waiting('ecu')]).toEqual([2, 20])
})

test('samples go on at once while as many are left as the carrier has set', async () => {
  setConfigID('ECU_DATA_UPLOAD_FREQ', 100)
  await stores('ecu', ...many(1099, (index) => ({ ecutime: AT + index * SECOND })))
  await uploadEngineSamples()
  // After 1000 of the 1099 samples 99 are left, one fewer than the 100 that are set, so the upload
  // stops there.
  expect([held('engineSamples').length, await waiting('ecu')]).toEqual([1000, 99])
})
