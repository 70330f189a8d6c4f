/*
 * Runs the saving and sending of a driver's route and vehicle papers from end to end against a
 * simulated carrier, then compares what both sides hold. The tests start from `dayOnRoute`, which
 * fills the shared `routeData` with a route of today. They change it directly or through lookups,
 * then call `saveRouteDetails` or `completeDay`, which put rows into `routedetails`. Passing
 * simulated time, or a call of `uploadRouteDetails`, takes those rows to the carrier. `declared`
 * then reads the carrier's side and `waiting` what is still unsent, so the order of change, save
 * and passing time is what the results depend on.
 */
import { expect, test, vi } from 'vitest'
import { unpack } from '../../sim/carrier/envelope.ts'
import { declare } from '../../sim/carrier/holdings.ts'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { getAssetLPFromID } from '../config/lookups/assets.ts'
import { takeTrailer, takeTruck } from '../config/lookups/routeVehicle.ts'
import { configNumber, storeSettings } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { GET_ELD_SUMMARY, GET_JOBS, SET_ROUTE_DETAILS } from '../core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, setHomeTimeZone, todayMidnight } from '../core/time/clock.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { allTrailers, eldSummaryObj, storeELDSummary, summaryOf } from '../records/log/eldSummaryObj.ts'
import { DRIVING, ON_DUTY } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { completeDay, saveRouteDetails } from './saveRouteDetails.ts'
import { addShippingDocument } from './shippingDocument.ts'
import { getELDSummary } from './summaries/daySummaries.ts'
import { presentRouteAnew } from './upload/routeRows.ts'
import { uploadRouteDetails } from './upload/uploadRouteDetails.ts'
import { letWordsGrowOld } from './words.ts'

const [TRUCK, OTHER_TRUCK, OFFICES_TRUCK] = [41, 42, 43]

/**
 * `from` sets the hour at which the day starts. The tests about midnight pass one a few minutes
 * before it.
 */
async function dayOnRoute(from?: string) {
  const day = await simulatedDay({ from })
  // `waiting` reads the whole table, so a row left from the start would be counted among those of
  // the test.
  await db.write('DELETE FROM routedetails')
  const { id } = day.server.driver('Dale')
  const today = todayMidnight()
  // This goes past `takeTruck`. Where these values differ from the copy that `hearPresent`
  // compares with, the first save takes them for the driver's own words.
  Object.assign(routeData, { RouteID: today, RouteDate: today, routeTractorID: TRUCK, routeODStart: 412_000 })
  return {
    ...day,
    today,
    waiting: () => db.read('SELECT * FROM routedetails'),
    /** What the office knows of a log day. */
    declared: (date = today) => day.server.holdings.days[id]?.[date],
  }
}

test('what the driver changes while the route is on its way reaches the office as well', async () => {
  const { declared, server, time, waiting } = await dayOnRoute()
  // The answer takes 10 seconds and the second save comes after 5, so the first request is still
  // under way. Its answer agrees to BOL 1 and must not clear away the row that by then says BOL 2.
  server.suffer({ kind: 'slow', ms: 10 * SECOND, command: SET_ROUTE_DETAILS })
  Object.assign(routeData, { routeTrackingID: 'BOL 1' })
  await saveRouteDetails()
  await time.passes(5 * SECOND)
  Object.assign(routeData, { routeTrackingID: 'BOL 2' })
  await saveRouteDetails()
  await time.passes(MINUTE)
  expect([declared()?.ROUTETRACKINGID, await waiting()]).toEqual(['BOL 2', []])
})

test('whoever goes back to the truck before is in that one, also where the answer to the other was lost', async () => {
  const { declared, server, time } = await dayOnRoute()
  await saveRouteDetails()
  await time.passes(MINUTE)
  // The office takes truck 42, but the phone doesn't hear so. For the phone, 41 is still the last
  // truck agreed on, and going back to it looks like no change at all. Unless the unanswered word
  // is remembered, the office would stay with 42.
  server.suffer({ kind: 'loses replies', command: SET_ROUTE_DETAILS, times: 1 })
  for (const truck of [OTHER_TRUCK, TRUCK]) {
    takeTruck(truck)
    await saveRouteDetails()
    await time.passes(10 * SECOND)
    expect(declared()?.TRACTORID).toBe(truck)
  }
  expect(routeData.routeTractorID).toBe(TRUCK)
})

test('the truck that the office gives him next counts, also where the answer to his own choice was lost', async () => {
  const { declared, server, time, today } = await dayOnRoute()
  await saveRouteDetails()
  await time.passes(MINUTE)
  server.suffer({ kind: 'loses replies', command: SET_ROUTE_DETAILS, times: 1 })
  takeTruck(OTHER_TRUCK)
  await saveRouteDetails()
  await time.passes(5 * SECOND)
  expect(declared()?.TRACTORID).toBe(OTHER_TRUCK)
  const { id } = server.driver('Dale')
  // The office's choice is written straight into its holdings, so the phone can learn of it only
  // from a later answer. By then its own word for truck 42 is still unanswered, and must not be
  // repeated over 43.
  declare(server.holdings, id, today, { TRACTORID: OFFICES_TRUCK })
  delete server.holdings.knownRoutes[id]
  await time.passes(5 * MINUTE)
  expect([declared()?.TRACTORID, routeData.routeTractorID]).toEqual([OFFICES_TRUCK, OFFICES_TRUCK])
})

test('a document that has waited long for the network takes no truck of the office’s back', async () => {
  const { declared, server, time, today } = await dayOnRoute()
  await saveRouteDetails()
  await time.passes(MINUTE)
  server.goesAway()
  Object.assign(routeData, { routeTrackingID: 'BOL 7' })
  await saveRouteDetails()
  await time.passes(20 * MINUTE)
  const { id } = server.driver('Dale')
  declare(server.holdings, id, today, { TRACTORID: OTHER_TRUCK })
  delete server.holdings.knownRoutes[id]
  // With the first job list lost, the document may set off before the phone has heard of truck 42.
  // The row was stored while 41 was the truck, so it must bring the document and leave the truck
  // alone.
  server.suffer({ kind: 'loses replies', command: GET_JOBS, times: 1 })
  await time.passes(3 * MINUTE)
  expect(declared()).toMatchObject({ TRACTORID: OTHER_TRUCK, ROUTETRACKINGID: 'BOL 7' })
  expect(routeData.routeTractorID).toBe(OTHER_TRUCK)
})

test.each(['the job list', 'a day summary'])(
  'checks that he noted without a network go behind the bill of lading that the office wrote meanwhile, told by %s',
  async (messenger) => {
    const { declared, server, time, today } = await dayOnRoute()
    Object.assign(routeData, { routeTrackingID: 'BOL 48213' })
    await saveRouteDetails()
    await time.passes(MINUTE)
    server.goesAway()
    // Both checks are added to BOL 48213, which the office replaces meanwhile. They have to travel
    // as additions: sent as the whole text "BOL 48213, 555, 556", they would wipe out BOL 50001.
    for (const check of ['555', '556']) await addShippingDocument(today, check)
    const { id } = server.driver('Dale')
    declare(server.holdings, id, today, { ROUTETRACKINGID: 'BOL 50001' })
    delete server.holdings.knownRoutes[id]
    server.comesBack()
    // In this case the summary is asked for before time passes, so it can bring the office's text
    // first. In the other, the phone's own timers do all the work.
    if (messenger === 'a day summary') await getELDSummary()
    await time.passes(5 * MINUTE)
    const papers = 'BOL 50001, 555, 556'
    expect([declared()?.ROUTETRACKINGID, routeData.routeTrackingID]).toEqual([papers, papers])
  },
)

test('an officer reads all trailers that he has pulled today, and neither one picked by mistake nor yesterday’s', async () => {
  const { declared, driver, time, today } = await dayOnRoute()
  const [van, reefer, flatbed] = [61, 62, 63]
  const takes = async (trailer: number) => {
    takeTrailer(trailer)
    await saveRouteDetails()
    await time.passes(MINUTE)
  }
  const drives = async () => {
    // A trailer counts as pulled while the duty is driving. Going on duty afterwards ends the
    // drive, so the trailers he takes next are merely chosen until he drives again.
    for (const to of [DRIVING, ON_DUTY] as const) {
      await driver.goes(to)
      await time.passes(10 * MINUTE)
    }
  }
  await takes(van)
  await drives()
  // The flatbed is taken and given back between two drives, so it must be missing from the list
  // below. The 0 stands for no trailer and must not show up there either.
  for (const trailer of [flatbed, 0, reefer]) await takes(trailer)
  await drives()
  await takes(0)
  // The list has to outlast a fresh summary from the carrier. It names the latest trailer first:
  // the reefer of the second drive, then the van of the first.
  await getELDSummary()
  expect(allTrailers(summaryOf(today)!)).toEqual([reefer, van])
  await takes(flatbed)
  expect(declared()?.TRAILERID).toBe(flatbed)

  const tomorrow = dayDelta(today, 1)
  // The phone sleeps until five in the morning, past midnight. The flatbed, still coupled when the
  // day ended, belongs to the day before, while the new day shows just the van taken in it.
  time.sleeps(tomorrow + 5 * HOUR - Date.now())
  await time.passes(MINUTE)
  await takes(van)
  await getELDSummary()
  const read = [today, tomorrow].map((date) => allTrailers(summaryOf(date)!))
  expect(read).toEqual([[flatbed, reefer, van], [van]])
})

test('a trailer that he pulls over midnight is one of the new day’s, too', async () => {
  const { driver, time, today } = await dayOnRoute('2026-06-10T23:57')
  takeTrailer(61)
  await driver.goes(DRIVING)
  // Five minutes from 23:57 lead to 00:02 with the drive still going on. Trailer 61 must be noted
  // for the new day at that point, because 62 takes its place right after.
  await time.passes(5 * MINUTE)
  takeTrailer(62)
  await saveRouteDetails()
  expect(allTrailers(summaryOf(dayDelta(today, 1))!)).toEqual([62, 61])
})

test('a check that he takes off again is gone, also where the answer to it was lost', async () => {
  const { declared, server, time, today } = await dayOnRoute()
  Object.assign(routeData, { routeTrackingID: 'BOL 1' })
  await saveRouteDetails()
  await time.passes(MINUTE)
  server.suffer({ kind: 'loses replies', command: SET_ROUTE_DETAILS, times: 1 })
  await addShippingDocument(today, '555')
  await time.passes(5 * SECOND)
  expect(declared()?.ROUTETRACKINGID).toBe('BOL 1, 555')
  // The office has "BOL 1, 555", but the phone knows of no agreement beyond "BOL 1". If it took
  // 555 for the office's own addition, the two texts would merge into "BOL 1, 555, 556".
  Object.assign(routeData, { routeTrackingID: 'BOL 1, 556' })
  await saveRouteDetails()
  await time.passes(5 * MINUTE)
  expect([declared()?.ROUTETRACKINGID, routeData.routeTrackingID]).toEqual(['BOL 1, 556', 'BOL 1, 556'])
})

test('before the phone has begun the day, he completes the last one, and another truck is that of today', async () => {
  const { declared, time, today } = await dayOnRoute()
  Object.assign(routeData, { routeTrackingID: 'BOL 1' })
  await saveRouteDetails()
  await time.passes(MINUTE)
  time.sleeps(dayDelta(today, 1) + 5 * HOUR - Date.now())
  // Neither save is awaited, so both are under way at once. `completeDay` corrects the old day and
  // then begins the new one before its first wait. The truck taken on the next line therefore
  // already counts for the new day.
  void completeDay(today, { lastMiles: 412_300, truck: TRUCK, document: 'BOL 7' })
  takeTruck(OTHER_TRUCK)
  void saveRouteDetails()
  await time.passes(5 * SECOND)
  expect(declared()).toMatchObject({ TRACTORID: TRUCK, ROUTETRACKINGID: 'BOL 7' })
  expect(declared(dayDelta(today, 1))).toMatchObject({ TRACTORID: OTHER_TRUCK, ROUTETRACKINGID: 'BOL 1' })
})

test('what was saved under a clock that ran days ahead is sent for today once it is right', async () => {
  const { declared, server, today, waiting } = await dayOnRoute()
  server.goesAway()
  const ahead = dayDelta(today, 3)
  // `beginToday` moves a route forward but not back, so the save works with a day three days
  // ahead. When the date is set right, what was said of that day has to pass to today.
  Object.assign(routeData, { RouteID: ahead, RouteDate: ahead, routeTrackingID: 'BOL 7' })
  await saveRouteDetails()
  Object.assign(routeData, { RouteID: today, RouteDate: today })
  server.comesBack()
  await uploadRouteDetails()
  expect([declared()?.ROUTETRACKINGID, await waiting()]).toEqual(['BOL 7', []])
})

test('what was saved at another home terminal is sent for the same days of this one', async () => {
  const { declared, server, today, waiting } = await dayOnRoute()
  server.goesAway()
  await completeDay(dayDelta(today, -2), { lastMiles: 411_000, truck: OTHER_TRUCK, document: 'BOL 7' })
  Object.assign(routeData, { routeTrackingID: 'BOL 9' })
  await saveRouteDetails()
  server.comesBack()
  // Log days are known by their midnight, and another time zone moves it. The stored rows carry
  // the old midnights, so the check below asks `todayMidnight` again instead of using `today`.
  setHomeTimeZone(-5, false)
  await uploadRouteDetails()
  const told = [-2, 0].map((back) => declared(dayDelta(todayMidnight(), back))?.ROUTETRACKINGID)
  expect([told, await waiting()]).toEqual([['BOL 7', 'BOL 9'], []])
})

test('what waits from another home terminal takes no truck back that the office has given him since', async () => {
  const { declared, server, waiting } = await dayOnRoute()
  server.goesAway()
  await saveRouteDetails()
  setHomeTimeZone(-5, false)
  const today = todayMidnight()
  declare(server.holdings, server.driver('Dale').id, today, { TRACTORID: OTHER_TRUCK })
  // Here the phone already knows of the office's truck, while the waiting row still names 41 under
  // the old midnight. The row has to go without bringing 41 back.
  Object.assign(routeData, { RouteID: today, RouteDate: today, routeTractorID: OTHER_TRUCK })
  server.comesBack()
  await uploadRouteDetails()
  expect([declared(today)?.TRACTORID, await waiting()]).toEqual([OTHER_TRUCK, []])
})

test("a route that waits stays as it was while the phone doesn't know today's yet", async () => {
  const { server, waiting } = await dayOnRoute()
  server.goesAway()
  Object.assign(routeData, { RouteID: 211_518 })
  await saveRouteDetails()
  // A route of zeros is what the phone has before it hears of today's. Renewing the waiting row
  // from it would replace route 211518 and its truck with nothing useful.
  Object.assign(routeData, { RouteID: 0, RouteDate: 0, routeTractorID: OTHER_TRUCK })
  await db.transact([presentRouteAnew()])
  expect(await waiting()).toMatchObject([{ routeid: 211_518, routetractorid: TRUCK }])
})

test("another truck's plate takes the place of the last one's on the day that an officer reads", async () => {
  const { today } = await dayOnRoute()
  // This first save puts truck 41 into the summary. The second compares its truck with that one,
  // and only a difference from a known truck replaces the plate and empties the VIN.
  await saveRouteDetails()
  storeELDSummary(today, { RouteTractorLicense: getAssetLPFromID(TRUCK), DriverEnteredVIN: 'OF THE LAST' })
  takeTruck(OTHER_TRUCK)
  await saveRouteDetails()
  expect(summaryOf(today)).toMatchObject({
    RouteTractorID: OTHER_TRUCK,
    RouteTractorLicense: getAssetLPFromID(OTHER_TRUCK),
    DriverEnteredVIN: '',
  })
})

test('days certified without a network reach the office, each with its own truck and document', async () => {
  const { declared, server, time, today, waiting } = await dayOnRoute()
  server.goesAway()
  const days = [-3, -2].map((back) => dayDelta(today, back))
  for (const [index, date] of days.entries()) {
    const said = { lastMiles: 411_000, truck: OTHER_TRUCK, document: `BOL ${index}` }
    expect(await completeDay(date, said)).toBe(true)
  }
  await saveRouteDetails()
  // Two past days and today's route make three rows. If they shared one, a later save would
  // overwrite an earlier day.
  expect(await waiting()).toHaveLength(3)

  server.comesBack()
  await uploadRouteDetails()
  await time.passes(SECOND)
  expect(days.map((date) => declared(date))).toMatchObject([
    { TRACTORID: OTHER_TRUCK, ROUTETRACKINGID: 'BOL 0' },
    { TRACTORID: OTHER_TRUCK, ROUTETRACKINGID: 'BOL 1' },
  ])
  // Truck 42 was said of the past days alone, so today must still have 41.
  expect([declared()?.TRACTORID, await waiting()]).toEqual([TRUCK, []])
})

test('what he completes a day with stays, also where that day’s own route arrives after it', async () => {
  const { declared, server, time, today } = await dayOnRoute('2026-06-10T23:50')
  server.goesAway()
  Object.assign(routeData, { routeTrackingID: 'BOL 1' })
  await saveRouteDetails()
  // Twenty minutes from 23:50 lead to 00:10, so `today` now names the day before. It has two
  // things waiting: its own route with BOL 1, and what completes it.
  await time.passes(20 * MINUTE)
  await completeDay(today, { lastMiles: 412_300, truck: TRUCK, document: 'BOL 7' })
  server.comesBack()
  // The refusal makes one request go out again later, so the day's route may arrive after its
  // completion. BOL 1 must not replace BOL 7 then.
  server.suffer({ kind: 'refuses', command: SET_ROUTE_DETAILS, times: 1 })
  await time.passes(5 * MINUTE)
  expect(declared(today)).toMatchObject({ ROUTETRACKINGID: 'BOL 7', ENDODOMETER: 412_300 })
})

test('what a full phone did not take of a past day reaches the office as soon as there is room', async () => {
  const { declared, time, today } = await dayOnRoute()
  // The database itself refuses the insert, so the transaction fails and `completeDay` answers
  // false.
  await db.write("CREATE TRIGGER full BEFORE INSERT ON routedetails BEGIN SELECT RAISE(FAIL, 'full'); END")
  const date = dayDelta(today, -2)
  expect(await completeDay(date, { lastMiles: 411_000, truck: OTHER_TRUCK })).toBe(false)
  await db.write('DROP TRIGGER full')
  await saveRouteDetails()
  // Its answer says nothing of that day yet.
  await uploadRouteDetails()
  // Nobody calls `completeDay` again. What was said of the past day must be kept and stored by the
  // phone's own retry.
  await time.passes(MINUTE)
  expect(declared(date)).toMatchObject({ TRACTORID: OTHER_TRUCK, ENDODOMETER: 411_000 })
})

test('what he has said of a day stays beside what he says next, where the phone can’t be read for a moment', async () => {
  const { declared, server, time, today } = await dayOnRoute()
  server.goesAway()
  const date = dayDelta(today, -2)
  await completeDay(date, { truck: OTHER_TRUCK })
  // A new run reads it.
  await letWordsGrowOld(getPeopleID())
  // `save` stores nothing before the words of earlier runs have been read. If it went on after
  // this failed read, BOL 7 alone could take the place of the truck said before.
  vi.spyOn(db, 'tryRead').mockResolvedValueOnce({ ok: false, why: 'failed' })
  void completeDay(date, { document: 'BOL 7' })
  await time.passes(MINUTE)
  server.comesBack()
  await time.passes(5 * MINUTE)
  expect(declared(date)).toMatchObject({ TRACTORID: OTHER_TRUCK, ROUTETRACKINGID: 'BOL 7' })
})

test.each(['the driver changed trucks', 'the carrier heard of it'])(
  'day summaries that set off before %s bring nothing of the last truck',
  async (moment) => {
    const { phone, server, time, today } = await dayOnRoute()
    await saveRouteDetails()
    await time.passes(MINUTE)
    const changeTrucks = () => {
      takeTruck(OTHER_TRUCK)
      return saveRouteDetails()
    }
    const isChanged = moment === 'the carrier heard of it'
    server.goesAway()
    // Here the change is made while the server is away, so the carrier hears of it during the
    // upload below. In the other case, the driver changes trucks while the summary's answer is
    // held back.
    if (isChanged) await changeTrucks()
    await time.passes(SECOND)
    server.comesBack()
    const answer = phone.http.server
    // The summary is answered with the old truck and held back until the change and its upload are
    // done, so it arrives out of date. The plain server is put back first, so that the requests
    // made meanwhile aren't held up as well.
    phone.http.server = async (url, body) => {
      const late = await answer(url, body)
      if (unpack(body).fields.FUNC !== GET_ELD_SUMMARY) return late
      phone.http.server = answer
      if (!isChanged) await changeTrucks()
      await uploadRouteDetails()
      return late
    }
    await getELDSummary()
    expect(summaryOf(today)?.RouteTractorID).toBe(OTHER_TRUCK)
    expect(routeData.truckLicense).toBe(getAssetLPFromID(OTHER_TRUCK))
  },
)

test.each([
  { when: "yesterday's route is answered", change: { RouteID: 77 }, truck: OTHER_TRUCK },
  { when: 'he has chosen another since', change: {}, truck: OTHER_TRUCK },
  { when: 'the tablet is paired', change: {}, truck: TRUCK, paired: TRUCK },
])('the truck stays, when $when', async ({ change, truck, paired = 0 }) => {
  const { phone, server, time } = await dayOnRoute()
  server.goesAway()
  await saveRouteDetails()
  tabletPair.assetID = paired

  // The first answer names truck 43. After that the list is empty, and `truck` is told instead, so
  // any 43 found at the end comes from that first answer.
  const told = [43]
  phone.http.server = async (_, body) => {
    const isSent = unpack(body).fields.FUNC === SET_ROUTE_DETAILS
    // The change happens between the sending and the answer. With RouteID 77, the answer is about
    // a route that is no longer the present one.
    if (isSent) Object.assign(routeData, { ...change, routeTractorID: truck })
    return JSON.stringify({
      ...{ RESULT: 'SUCCESS', KEYSTATUS: 'PASS' },
      ...{ ROUTEID: todayMidnight(), ROUTETRACTORID: told.shift() ?? truck },
    })
  }
  await uploadRouteDetails()
  await time.passes(SECOND)
  expect(routeData.routeTractorID).toBe(truck)
})

test('an answer without odometers leaves the last ones; one about another route deletes nothing', async () => {
  const { phone, server, waiting } = await dayOnRoute()
  server.goesAway()
  await saveRouteDetails()
  Object.assign(routeData, { currDistance: 1200, currMileage: 1300 })
  const answer = { RESULT: 'SUCCESS', KEYSTATUS: 'PASS', DISTANCE: null, ODSTART: '412000' }
  // The server reads this at each request, so setting it later changes the next answer. Route 5
  // isn't the one that waits, so its answer must leave the row; today's id then clears it.
  let ROUTEID = 5
  phone.http.server = async () => JSON.stringify({ ...answer, ROUTEID })

  await uploadRouteDetails()
  expect(await waiting()).toHaveLength(1)
  ROUTEID = todayMidnight()
  await uploadRouteDetails()
  // DISTANCE comes as null and no mileage comes at all. Either one read as 0 would wipe out the
  // 1200 and 1300.
  expect([await waiting(), routeData.currDistance, routeData.currMileage]).toEqual([[], 1200, 1300])
})

test("today's summary tells of the route, and a past day's truck is none of its business", async () => {
  const { today } = await dayOnRoute()
  // The summary holds whole miles, so 412,120.4 becomes 412,120. A missing odometer must stay
  // null, as `Math.round(null)` would make it 0.
  Object.assign(routeData, { routeODEnd: 412_120.4, routeODStart: null })
  await saveRouteDetails()
  expect(eldSummaryObj.days[0]).toMatchObject({
    RouteODStart: null,
    RouteODEnd: 412_120,
    RouteTractorID: TRUCK,
  })

  await completeDay(dayDelta(today, -1), { lastMiles: 9000, truck: OTHER_TRUCK, document: 'BOL' })
  expect(eldSummaryObj.days[0].RouteTractorID).toBe(TRUCK)
})

test('the phone is told the first odometer once a day, and again when it did not take it', async () => {
  const { phone, time } = await dayOnRoute()
  // The sign-in has just told the position service the odometer of Dale's log.
  await time.passes(SECOND)
  // The setting holds the last day on which the odometer was told. With 0 there, the next save has
  // to tell it again.
  await storeSettings({ LAST_GPS_ODOMETER_RESET: 0 })
  const told: number[] = []
  let fails = true
  phone.backgroundPosition!.setOdometer = async (meters) => {
    // The position service counts in metres: 412,000 miles reach it as 663,049,728 and are turned
    // back here.
    told.push(Math.round(meters / 1609.344))
    if (fails) throw new Error('no fix')
  }
  await saveRouteDetails()
  expect(configNumber('LAST_GPS_ODOMETER_RESET')).toBe(0)
  fails = false
  await saveRouteDetails()
  await saveRouteDetails()
  // Three saves make two calls. The first fails and leaves the setting at 0, the second succeeds
  // and sets it to today, and the third finds today there.
  expect(told).toEqual([412_000, 412_000])
})
