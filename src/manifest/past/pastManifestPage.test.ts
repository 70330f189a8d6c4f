/*
 * Plays a driver who corrects past days on the manifest page, against a simulated phone and
 * carrier. Most tests go the same way: `atDay` starts the day, `open` gives a fresh form, `type`
 * and `leaves` act for the driver, and `declared`, `waiting` and `notes` tell what the carrier
 * holds, what still waits on the phone and what the office reads. Time is simulated too, so an
 * upload or a retry shows only after `time.passes`. Some tests take the network or the phone's
 * room away in between, and check that no correction is lost.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { declare as declareAtCarrier } from '../../../sim/carrier/holdings.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { GET_ELD_SUMMARY, UPDATE_DAILY_MANIFEST } from '../../core/commands.ts'
import { pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { correct } from '../../papers/declared.ts'
import { completeDay } from '../../papers/saveRouteDetails.ts'
import { getELDSummary, storeEldSummary } from '../../papers/summaries/daySummaries.ts'
import { uploadManifestUpdate } from '../../papers/upload/manifestRow.ts'
import { refused } from '../../platform/tried.ts'
import { eldSummaryObj, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'
import { request } from '../../server/request.ts'
import { openPastManifest } from './pastManifestPage.ts'

/**
 * `back` counts days before today. `open` may be called more than once in a test, and each call
 * begins with nothing typed.
 */
async function atDay(back: number) {
  const day = await simulatedDay()
  await day.time.passes(10 * SECOND)
  const date = dayDelta(todayMidnight(), -back)
  await setCurrentLogDate(date)
  const open = async () => {
    await pushPage('manifestupdate')
    const manifest = openPastManifest(date)
    const type = (field: Parameters<typeof manifest.fieldOf>[0], value: string) =>
      manifest.fieldOf(field)['onUpdate:modelValue'](value)
    // `exit` is not awaited: the ten simulated seconds let it run, and the page then on top tells
    // how it ended. A refused save leaves the form open, so the same `leaves` can be called again.
    const leaves = async () => {
      void manifest.exit()
      await day.time.passes(10 * SECOND)
      if (topPage() === 'home') manifest.close()
      return topPage()
    }
    return { ...manifest, type, leaves }
  }
  // Undefined as long as the carrier holds nothing for this driver and date.
  const declared = () => day.server.holdings.days[day.server.driver('Dale').id]?.[date]
  return { ...day, date, open, declared }
}

/**
 * Oldest first, so `at(-1)` is the newest note.
 */
const notes = async () => {
  const rows = await db.read<{ msg: string }>('SELECT msg FROM eventlog WHERE eventtype = 4 ORDER BY rectime')
  return rows.map(({ msg }) => msg)
}
/** The phone's database takes no more rows into this table. All other tables work. */
function hasNoRoomFor(table: string, change = `INSERT INTO ${table}`) {
  // Taken before the spy replaces it, or else the statements passed on would come back to the spy.
  // One matching statement refuses its whole transaction, as a full disk would.
  const { transact } = db
  const full = vi
    .spyOn(db, 'transact')
    .mockImplementation(async (statements) =>
      statements.some(({ sql }) => sql.startsWith(change))
        ? refused('failed', 'disk is full')
        : transact(statements),
    )
  // Runs after a failed test too, so that the next one finds a working database.
  onTestFinished(() => full.mockRestore())
  return full
}

const waiting = () => db.read('SELECT routeid, shippingdoc FROM manifestupdate')

// The phone has a summary of yesterday but none of 20 days ago. The correction has to work from
// either, and only the old values differ: the document was "BOL 48213" or "NONE", the trailers
// were [61] or none.
test.each([1, 20])(
  '%i days back, the office learns what the driver corrects, and the rest stays',
  async (back) => {
    const { date, declared, driver, open, time } = await atDay(back)
    const summary = summaryOf(date)
    // A form that is opened and left untouched must neither store a row nor tell the carrier
    // anything.
    const first = await open()
    expect(await first.leaves()).toBe('home')
    expect([await waiting(), declared()]).toEqual([[], undefined])

    const { leaves, selectCoDriver, type } = await open()
    type('document', 'BOL 9')
    driver.answers('Marcus Webb')
    await selectCoDriver()
    await leaves()
    await time.passes(MINUTE)
    expect(declared()).toMatchObject({ ROUTETRACKINGID: 'BOL 9', CODRIVERID: '50225', TRACTORID: 41 })
    expect(await waiting()).toEqual([])
    // The end of each note, from " for " on, is cut off before comparing.
    expect((await notes()).map((note) => note.replace(/ for .*/, ''))).toEqual([
      `Manifest document changed from ${summary ? 'BOL 48213' : 'NONE'} to BOL 9`,
      'Co-Driver changed from NONE to Marcus Webb',
    ])
    // The driver hasn't touched the trailers, so the correction must leave them alone.
    expect(routeData.manifest[date].RouteTrailerID).toEqual(summary ? [61] : [])
  },
)

test('of two trailers the carrier hears the first, and the driver still reads both', async () => {
  const { date, declared, open, time } = await atDay(1)
  const { type, leaves } = await open()
  type('trailers', 'Trailer 5311, Trailer 4807')
  await leaves()
  await time.passes(MINUTE)
  // The carrier has heard of trailer 62 only. Its summary must not shorten the phone's list of 62
  // and 63.
  await getELDSummary()
  expect([declared()?.TRAILERID, summaryOf(date)?.RouteTrailerID]).toEqual([62, [62, 63]])
})

test('the office reads that the driver has taken his co-driver off', async () => {
  const { driver, open, server } = await atDay(1)
  // The first visit puts a co-driver on, so that the second has one to take off.
  for (const answer of ['Marcus Webb', 'NO CO-DRIVER']) {
    const { leaves, selectCoDriver } = await open()
    driver.answers(answer)
    await selectCoDriver()
    await leaves()
  }
  // The carrier gets the word "NULL" for the ID, not an empty field.
  expect(server.holdings.received.manifests.at(-1)).toMatchObject({
    CODRIVERID: 'NULL',
    CODRIVERNAME: 'NO CO-DRIVER',
  })
  expect((await notes()).at(-1)).toMatch('Co-Driver changed from Marcus Webb to NO CO-DRIVER')
})

test('without a network the last word on a day waits, and another driver doesn’t send it', async () => {
  const { declared, open, server, time } = await atDay(2)
  server.goesAway()
  for (const document of ['BOL 1', 'BOL 2']) {
    const { leaves, type } = await open()
    type('document', document)
    await leaves()
  }
  // The second save has taken the place of the first row, so one row waits and not two.
  expect(await waiting()).toMatchObject([{ shippingdoc: 'BOL 2' }])
  // The row now belongs to another driver, and the upload must pass it over. Below it is given
  // back, and goes out.
  await db.write('UPDATE manifestupdate SET peopleid = 50224')
  server.comesBack()
  await uploadManifestUpdate()
  expect(declared()).toBeUndefined()

  await db.write('UPDATE manifestupdate SET peopleid = 50211')
  await uploadManifestUpdate()
  await time.passes(SECOND)
  expect(declared()).toMatchObject({ ROUTETRACKINGID: 'BOL 2' })
})

test('who signs in again while his correction waits reads it, and corrects on from there', async () => {
  const { declared, open, server, time } = await atDay(2)
  server.suffer({ kind: 'down', command: UPDATE_DAILY_MANIFEST })
  const first = await open()
  first.type('trailers', 'Trailer 4807')
  await first.leaves()
  // As after another driver has used this phone: it remembers nothing of the day.
  Object.assign(eldSummaryObj, { days: [] })
  Object.assign(routeData, { manifest: {} })
  // The carrier hasn't heard of the trailer, so only the waiting row can bring it back into the
  // emptied memory.
  await getELDSummary()
  await time.passes(SECOND)
  const { leaves, type } = await open()
  type('document', 'BOL 2')
  await leaves()
  server.comesBack()
  await time.passes(2 * MINUTE)
  // Only the document was typed the second time. Trailer 63 arrives as well because that save
  // built on the waiting correction.
  expect(declared()).toMatchObject({ TRAILERID: 63, ROUTETRACKINGID: 'BOL 2' })
})

test('what was on its way when the driver saved brings nothing old back', async () => {
  const { date, server } = await atDay(2)
  // Not awaited, so the request leaves before the correction, and its reply knows nothing of "BOL
  // 7".
  const asked = request(GET_ELD_SUMMARY, {})
  correct(date, { document: 'BOL 7' })
  const reply = await asked
  if (reply.ok) await storeEldSummary(reply.value)
  expect(summaryOf(date)?.RouteTrackingID).toBe('BOL 7')
  await getELDSummary()
  // `correct` alone sends nothing, so the carrier has received no manifest, and its newer summary
  // still lacks the document. The phone's own word has to stand against both replies.
  expect([server.holdings.received.manifests, summaryOf(date)?.RouteTrackingID]).toEqual([undefined, 'BOL 7'])
})

test('what a full phone could not take reaches the office as soon as there is room', async () => {
  const { declared, open, phone, time } = await atDay(2)
  const full = hasNoRoomFor('manifestupdate')
  const { leaves, type } = await open()
  type('document', 'BOL 4')
  // He has said it, and isn't asked whether to discard it.
  expect([await leaves(), phone.dialogs.open.at(-1)?.title]).toEqual(['home', 'NOT STORED YET'])
  // The carrier's summary doesn't have the correction yet.
  await getELDSummary()
  // Nobody saves again from here on: the phone itself has to try once more within the minute.
  full.mockRestore()
  await time.passes(MINUTE)
  expect(declared()).toMatchObject({ ROUTETRACKINGID: 'BOL 4' })
})

test('a later correction outlasts what a full phone has not stored of the day yet', async () => {
  const { date, declared, open, time } = await atDay(2)
  // The day's completion is refused here, while the row of the later correction can be stored.
  const full = hasNoRoomFor('routedetails')
  expect(await completeDay(date, { lastMiles: 411_000, document: 'BOL 1' })).toBe(false)
  const { leaves, type } = await open()
  type('document', 'BOL 2')
  await leaves()
  full.mockRestore()
  await time.passes(MINUTE)
  // The document comes from the later correction and the odometer from the earlier one, so neither
  // may replace the other as a whole.
  expect(declared()).toMatchObject({ ROUTETRACKINGID: 'BOL 2', ENDODOMETER: 411_000 })
})

test('what the office says of a day stands, also where a full phone still has to tell something else of it', async () => {
  const { date, declared, open, server, time } = await atDay(2)
  server.suffer({ kind: 'down', command: UPDATE_DAILY_MANIFEST })
  const { leaves, type } = await open()
  type('document', 'BOL 4')
  await leaves()
  // Here each transaction with a statement that begins with UPDATE is refused, whatever its table.
  // Inserts still go through.
  const full = hasNoRoomFor('manifestupdate', 'UPDATE')
  declareAtCarrier(server.holdings, server.driver('Dale').id, date, { TRACTORID: 43 })
  await getELDSummary()
  server.suffer()
  await uploadManifestUpdate()
  // The waiting row was made before the carrier named truck 43. While the phone can't update it,
  // it must not go out and bring the old truck back.
  expect(declared()).toMatchObject({ TRACTORID: 43 })
  full.mockRestore()
  await time.passes(2 * MINUTE)
  // With room again, the driver's document arrives and the carrier's truck stays.
  expect(declared()).toMatchObject({ TRACTORID: 43, ROUTETRACKINGID: 'BOL 4' })
})

test('a full phone takes no new trailer: the driver is told, and the day keeps the one before', async () => {
  const { declared, open, phone, server, time } = await atDay(2)
  const { leaves, type } = await open()
  type('trailers', 'Rental 88')
  const full = hasNoRoomFor('newassets')
  // Without a stored trailer the save fails, so the page stays open with "Rental 88" still typed.
  // Leaving once more is enough later, with nothing typed again.
  expect(await leaves()).toBe('manifestupdate')
  expect(phone.dialogs.toasts.at(-1)?.message).toContain('could not store')

  full.mockRestore()
  expect(await leaves()).toBe('home')
  await time.passes(MINUTE)
  expect(declared()?.TRAILERID).toBe(server.holdings.assets.find(({ AN }) => AN === 'Rental 88')?.ID)
})

test('a day that is certified meanwhile stays as it is', async () => {
  const { date, open, phone } = await atDay(1)
  const { leaves, type } = await open()
  type('document', 'BOL 3')
  // Certified only after the page has opened, so it is the check at saving that has to notice.
  await lockElog(date)
  expect(await leaves()).toBe('home')
  expect(phone.dialogs.open.at(-1)?.title).toBe('LOG IS CERTIFIED')
  // The typed document is dropped whole: no note to the office and no row for the carrier.
  expect([await notes(), await waiting()]).toEqual([[], []])
})
