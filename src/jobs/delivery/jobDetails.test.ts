/*
 * Opens the page of a stop against a simulated phone, clock and carrier, and checks mainly which
 * proof of delivery is left waiting. In the usual course `opens` takes the stop from the held list
 * and its entries from the `signature` table, the test writes into `details.page` and goes out by
 * `exit` or `leave`, and `waiting` reads the table back. `setRouteDays` plays a new list of the
 * carrier's, also under an open page. Work that nobody awaits, such as storing after the pad,
 * needs `day.time` to settle or pass before a test looks at its result.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { GET_JOBS } from '../../core/commands.ts'
import { pageStack, topPage } from '../../core/screen/pages/pageStack.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { uploadPics } from '../../inspection/pictures/pictureUpload.ts'
import { storePicture } from '../../inspection/pictures/storePicture.ts'
import { openSignaturePage } from '../../inspection/signature/signaturePage.ts'
import { uploadSignature } from '../../inspection/signature/signatureUpload.ts'
import { momentNow } from '../../location/moment.ts'
import { storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { getTodayList, jobList, type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { SignatureRow } from '../../records/rows/inspection/signature.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { routeItem } from '../route/routeItem.ts'
import { getJobs, WHOLE_LIST } from '../sync/getJobs.ts'
import { withPresentIDs } from '../sync/presentStops.ts'
import { sentJobs } from '../sync/route/sentJobs.ts'
import { waitingDelivery } from './deliveryRow.ts'
import { openJobDetails } from './jobDetails.ts'

const STOP = 171
/**
 * The picture's bytes are the word "ink", so a test can read the stored file back as plain text.
 */
const INK = `data:image/png;base64,${btoa('ink')}`

/**
 * A new object at each call, without any entry of the driver's, as a list fresh from the carrier
 * has it. The first of its two documents has no address but still counts as one to sign for.
 */
const asSent = (): RouteItem =>
  routeItem({
    RouteDetailID: STOP,
    ScheduleID: 71,
    JobID: 302,
    PictureID: 9,
    ScheduleDate: todayMidnight() + 8 * HOUR,
    documents: ['', 'https://carrier.example/app/docs/stops/invoice-1.pdf'],
  })

let day: Awaited<ReturnType<typeof simulatedDay>>
beforeEach(async () => {
  day = await simulatedDay()
  // Its list doesn't know this stop.
  day.server.suffer({ kind: 'down', command: GET_JOBS })
  setRouteDays([asSent()])
})

async function opens(id = STOP) {
  return openJobDetails(stopOf(id)!, await waitingDelivery(stopOf(id)!))
}

/** The receiver draws on the pad that has just been opened. */
async function signs(name: string) {
  // `getSignature` is called without `await`, as it ends only after the pad is done. So the pad's
  // page has to be waited for here.
  await day.time.settled()
  expect(topPage()).toBe('signature')
  const { options, signed } = pageStack.pages.at(-1)!.options as never as {
    options: object
    signed: () => void
  }
  const pad = openSignaturePage(options, signed)
  pad.page.sigJobContact = name
  await pad.saveSignature(INK)
  // The row is written by `getSignature` after the pad has handed over its file, so a test that
  // read the table without this wait could come too early.
  await day.time.settled()
}

/** The office plans visits of one customer for today. */
function officePlans(...ids: number[]): void {
  const ScheduleDate = formatDate(todayMidnight() + 8 * HOUR, 'MM/DD/YYYY HH:mm')
  // The shared JobID makes these visits to one customer; only the stop's id tells them apart.
  const JOBS = ids.map((RouteDetailID) => ({ RouteDetailID, JobID: 302, ScheduleDate }))
  setRouteDays(sentJobs({ JOBS }, jobList.joblistAll))
}

/**
 * Reads the whole table without a condition, so a second row for the same stop would show up too.
 */
const waiting = () => db.read<SignatureRow>('SELECT * FROM signature')

test('what was entered and signed at a stop is one row, whichever came first', async () => {
  const details = await opens()
  Object.assign(details.page, { CheckNum: '4471', AmountPaid: 120.5, StopNotes: "Dock 4, ring 'B'" })
  details.page.check[0] = false
  void details.getSignature()
  await signs('Ann Lee')
  expect(stopOf(STOP)?.Signed).toBe('Y')
  const { timesigned } = (await waiting())[0]

  // With the clock moved on, a second store that wrote its own time would no longer match
  // `timesigned`. An update without a receipt leaves the time, place and ticks of the signature
  // alone.
  await day.time.passes(SECOND)
  details.page.StopNotes = 'Dock 5'
  await details.exit()
  const rows = await waiting()
  // The page has two ticks, the first one taken off: that gives N and Y, and the places from the
  // third on have no document and become N. Matching an array also checks its length, so this
  // proves that there is one row.
  expect(rows).toMatchObject([
    {
      sigtype: '0',
      routedetailid: STOP,
      timesigned,
      pictureid: 9,
      jobcontact: 'Ann Lee',
      checknum: '4471',
      amountpaid: 120.5,
      stopnotes: 'Dock 5',
      signed1: 'N',
      signed2: 'Y',
      signed3: 'N',
    },
  ])
  expect(await day.phone.files.readText(rows[0].filepath as never)).toMatchObject({ value: 'ink' })
})

test("the carrier's next list takes nothing from a stop that still waits", async () => {
  const first = await opens()
  first.page.AmountPaid = 80
  await first.exit()
  setRouteDays([asSent()])

  // The new object comes without the amount. The page gets the 80 from the waiting row, whose
  // entries `openJobDetails` lays over those of the stop.
  const again = await opens()
  await again.exit()
  expect([stopOf(STOP)?.AmountPaid, await waiting()]).toMatchObject([80, [{ amountpaid: 80 }]])
})

test("a stop made on the phone that gets the carrier's id while its page is open keeps its proof", async () => {
  const made = 100000001
  setRouteDays([{ ...asSent(), RouteDetailID: made }])
  const details = await opens(made)
  setRouteDays([asSent()])
  // `storeDelivery` looks up this pair when it saves, not when the page opens. So the row is
  // stored for 171, though the page was opened with 100000001.
  await db.write('INSERT INTO ownids (localid, ownid) VALUES (?, ?)', [made, STOP])
  await details.exit()
  expect(await waiting()).toMatchObject([{ routedetailid: STOP }])
})

test.each(['before he signs', 'while the proof waits for the network', 'a moment before it is sent'])(
  'a day that the office plans anew %s leaves proof and photo at their stop',
  async (when) => {
    const { server, time } = day
    const driver = server.driver('Dale')
    const plansAnew = async () => {
      server.revises(driver, todayMidnight(), (items) =>
        items.map((item) => ({ ...item, RouteDetailID: item.RouteDetailID + 5000 })),
      )
      // In the last case no time passes, so the uploads start right after the carrier has changed
      // its ids.
      if (when !== 'a moment before it is sent') await time.passes(2 * MINUTE)
    }
    server.suffer()
    void getJobs(WHOLE_LIST)
    await time.passes(MINUTE)
    // A stop with documents is needed, as `getSignature` turns back with a message at one without.
    const { RouteDetailID } = getTodayList()!.weekDayItems.find(({ documents }) => documents.length > 0)!
    const details = await opens(RouteDetailID)
    if (when === 'before he signs') await plansAnew()
    void details.getSignature()
    await signs('Ann Lee')
    // The carrier has to be gone before `close`, which gives the signal that a proof waits.
    // Otherwise it could be sent before the office plans anew.
    server.goesAway()
    details.close()
    await day.phone.files.write('cache/tempfiles/load.jpg', 'light')
    const photo = { mainpic: 'cache/tempfiles/load.jpg', annotatepic: '', audiofile: '' }
    await storePicture({ ...photo, pictime: 5, made: momentNow(), stop: details.stop() })
    await time.passes(2 * MINUTE)
    server.comesBack()
    if (when !== 'before he signs') await plansAnew()
    await Promise.all([uploadSignature(), uploadPics(), time.passes(5 * MINUTE)])
    const stop = RouteDetailID + 5000
    const held = server.holdings.routes[driver.id].find((item) => item.RouteDetailID === stop)
    expect([held?.Signed, stopOf(stop)?.Signed, await waiting()]).toEqual(['Y', 'Y', []])
    expect(server.holdings.received.pictures).toMatchObject([{ ROUTEDETAILID: String(stop) }])
  },
)

test('a customer whose second visit the office takes off has signed the first one all the same', async () => {
  officePlans(STOP, STOP + 1)
  // Written straight into the held stop, with no row in the table: this is about what one list
  // hands on to the next.
  Object.assign(stopOf(STOP)!, { CheckNum: '12', Signed: 'Y' })
  officePlans(STOP + 2)
  expect(stopOf(STOP + 2)).toMatchObject({ CheckNum: '12', Signed: 'Y' })
})

test('who is due at a customer twice has signed his morning load, in whatever order the office sends the day anew', () => {
  const plans = (...visits: [id: number, hour: number][]) => {
    const dueAt = (hour: number) => formatDate(todayMidnight() + hour * HOUR, 'MM/DD/YYYY HH:mm')
    const JOBS = visits.map(([RouteDetailID, hour]) => ({
      RouteDetailID,
      JobID: 302,
      ScheduleDate: dueAt(hour),
    }))
    setRouteDays(sentJobs({ JOBS }, jobList.joblistAll))
  }
  plans([STOP, 8], [STOP + 1, 14])
  Object.assign(stopOf(STOP)!, { CheckNum: '12', Signed: 'Y' })
  // The afternoon visit comes first this time. Matched by position, 174 would get the morning's
  // signature; matched by hour, 171 becomes 173 and 172 becomes 174. `stopOf` is then asked for
  // the old ids and has to find the new stops.
  plans([STOP + 3, 14], [STOP + 2, 8])
  expect([stopOf(STOP), stopOf(STOP + 1)]).toMatchObject([
    { RouteDetailID: STOP + 2, Signed: 'Y' },
    { RouteDetailID: STOP + 3, Signed: 'N' },
  ])
})

test('a stop that the office takes off while its page is open signs no other visit', async () => {
  const other = { ...asSent(), RouteDetailID: STOP + 1 }
  setRouteDays([asSent(), other])
  const details = await opens()
  details.page.CheckNum = '12'
  await details.keep()
  setRouteDays([other])
  expect((await opens(STOP + 1)).page.CheckNum).toBe('')
  // Stop 171 is in no list any more, so `stop` in the page falls back on the object it found last.
  // The check is stored for 171, and 172 stays without one.
  await details.exit()
  expect([stopOf(STOP + 1)?.CheckNum, await waiting()]).toMatchObject(['', [{ routedetailid: STOP }]])
})

test('two visits that the office makes one have one proof, that of the first', async () => {
  officePlans(STOP, STOP + 1)
  for (const [id, CheckNum] of [
    [STOP, '12'],
    [STOP + 1, '13'],
  ] as const) {
    const details = await opens(id)
    details.page.CheckNum = CheckNum
    await details.exit()
  }
  officePlans(STOP + 2)
  // Both visits became 173, but a stop has one proof. The first row moves to 173, and the second
  // keeps 172, the id of the visit that is gone.
  expect([stopOf(STOP + 2)?.CheckNum, (await waiting()).map(withPresentIDs)]).toMatchObject([
    '12',
    [
      { routedetailid: STOP + 2, checknum: '12' },
      { routedetailid: STOP + 1, checknum: '13' },
    ],
  ])
})

test('who looks at a stop and goes back sends nothing; what is signed there needs no "Save"', async () => {
  const details = await opens()
  await details.leave()
  expect(await waiting()).toEqual([])

  void details.getSignature()
  await signs('Ann Lee')
  // `getSignature` has stored the entries along with the signature and told the form so. Nothing
  // is left to ask about, hence no open dialog.
  await details.leave()
  expect([await waiting(), day.phone.dialogs.open]).toMatchObject([[{ jobcontact: 'Ann Lee' }], []])
})

test("what is written down at the customer's and saved on the way has the time and place of the customer", async () => {
  const [customer, halt] = [41.5, 42.25]
  setLastPosition({ lat: 40 })
  const details = await opens()
  await day.time.passes(HOUR)
  setLastPosition({ lat: customer })
  const timesigned = Date.now()
  details.page.CheckNum = '4471'
  await day.time.passes(MINUTE)
  setLastPosition({ lat: halt })
  // The first page was never saved. The form keeps the moment of the first entry together with the
  // draft, so this second page stores the customer's latitude 41.5 and not the 42.25 of the halt.
  const again = await opens()
  await again.exit()
  expect(await waiting()).toMatchObject([{ checknum: '4471', timesigned, signlat: customer }])
})

test('a note that follows a signature which the carrier has is no repeat of it: it has a time of its own', async () => {
  const details = await opens()
  void details.getSignature()
  await signs('Ann Lee')
  // Plays the carrier's receipt of the signature. The note then finds no row to update and goes in
  // as a new one, with the moment when its writing began: a minute after the signature and a
  // minute before `exit`.
  await db.write('DELETE FROM signature')
  await day.time.passes(MINUTE)
  details.page.StopNotes = 'Dock 5'
  const timesigned = Date.now()
  await day.time.passes(MINUTE)
  await details.exit()
  expect(await waiting()).toMatchObject([{ stopnotes: 'Dock 5', timesigned }])
})

test('a stop without documents is not signed for', async () => {
  setRouteDays([{ ...asSent(), documents: [] }])
  const details = await opens()
  void details.getSignature()
  expect(day.phone.dialogs.open).toMatchObject([{ title: 'NO DOCUMENT' }])
})

test("a check goes with the day's shipping documents, once, and a corrected number takes its place there", async () => {
  Object.assign(routeData, { routeTrackingID: 'BOL 1234' })
  // The cases build on each other, so their order matters. "1234" is added although "BOL 1234"
  // contains it, as whole entries count. The fourth case takes out 12 and 1234, and the last one
  // keeps "BOL 1234", which is the day's own document as well as the check before.
  for (const [CheckNum, documents] of [
    ['12', 'BOL 1234, 12'],
    ['12', 'BOL 1234, 12'],
    ['1234, 12', 'BOL 1234, 12, 1234'],
    ['BOL 1234', 'BOL 1234'],
    ['13', 'BOL 1234, 13'],
  ]) {
    const details = await opens()
    details.page.CheckNum = CheckNum
    await details.exit()
    // `store` doesn't wait for the shipping documents to be written.
    await day.time.settled()
    expect([routeData.routeTrackingID, summaryOf(todayMidnight())?.RouteTrackingID]).toEqual([
      documents,
      documents,
    ])
  }
})

test('a check that is written down before midnight and saved after it goes with the documents of that day', async () => {
  const { time } = day
  // Still today at this point; it becomes yesterday when the phone sleeps for a day below.
  const yesterday = todayMidnight()
  storeELDSummary(yesterday, { RouteTrackingID: 'BOL 1234' })
  const details = await opens()
  details.page.CheckNum = '12'
  time.sleeps(DAY_UNIX)
  await details.exit()
  await time.settled()
  expect(summaryOf(yesterday)?.RouteTrackingID).toBe('BOL 1234, 12')
  expect(await db.read('SELECT fld1, fld2 FROM routedetails WHERE fld1 IS NOT NULL')).toMatchObject([
    { fld1: yesterday, fld2: expect.stringContaining('BOL 1234, 12') },
  ])
})

test.each([
  { code: 'A-99', shown: 'A-99' },
  { code: undefined, shown: '4471' },
])('a scan that brings $code leaves $shown', async ({ code, shown }) => {
  const details = await opens()
  details.page.CheckNum = '4471'
  day.phone.scanner.code = code
  await details.scanCheckNumber()
  expect(details.page.CheckNum).toBe(shown)
})
