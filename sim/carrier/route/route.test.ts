/*
 * Plays Dale's phone against a simulated carrier and checks what the carrier answers and what it
 * then holds. Requests go through `ask`, at one fixed time, and `jobsOf` fetches the job list. The
 * tests share the global `build` and the variable `carrier`; both are renewed before each test.
 * Within a test the order of requests matters, because the carrier remembers what it has already
 * told the phone.
 */
import { beforeEach, expect, test } from 'vitest'
import { build, buildOf } from '../../../src/core/build.ts'
import {
  ADD_NEW_JOB,
  GET_JOBS,
  RESTORE_GPS_FROM_SERVER,
  SEND_GPS_PTS,
  SET_ARRIVAL,
  SET_ROUTE_DETAILS,
  SET_ROUTE_TIMES,
  SET_UNSCHEDULED_STOP,
  STORE_SIGNATURE_FROM_PHONE,
} from '../../../src/core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { openCarrier } from '../carrier.ts'
import type { Row } from '../holdings.ts'
import { routeDays } from './held.ts'
import type { RouteItem } from './routeDays.ts'

const SERVER = 'https://cmv.vexaeld.example'
/** A Wednesday, ten in the morning at Dale's home terminal. */
const MIDNIGHT = Date.UTC(2024, 5, 12, 5)
const NOW = MIDNIGHT + 10 * HOUR

/**
 * Replaced before each test, so the helpers below must read the variable at the time of the call.
 */
let carrier = openCarrier(NOW)
/**
 * Taken from the first carrier but used with all later ones, which works only while each new
 * carrier gives Dale the same id and key.
 */
const dale = carrier.driver('Dale')

beforeEach(() => {
  // The object is changed in place because other modules import the same one. This also undoes the
  // switch to the agriculture edition.
  Object.assign(build, buildOf())
  carrier = openCarrier(NOW)
})

/** As Dale's phone asks, without compression. */
async function ask(FUNC: number, fields: Row = {}): Promise<Row> {
  // The test's own fields are spread after these, so a test can override the sender.
  const sender = { USERNAME: dale.id, USERKEY: dale.key, PEOPLEID: dale.id, TIMEZONE: 5, DST: 1 }
  const answer = await carrier.answer(
    `${SERVER}/app/mobile/kavjapi6010.php`,
    { FUNC, ...sender, ...fields },
    NOW,
  )
  return JSON.parse(String(answer))
}

const jobsOf = async (fields: Row = {}) => (await ask(GET_JOBS, fields)) as { JOBS: Row[] } & Row
const names = (items: Row[]) => items.map(({ JobName }) => JobName)
/**
 * Reads the carrier's stored routes directly. They must have been planned already, which is why
 * the tests that use it fetch the job list first.
 */
const today = () => carrier.holdings.routes[dale.id].filter(({ routeDay }) => routeDay === MIDNIGHT)
/**
 * The cast hides a missing stop: a wrong name shows up only when a property of the result is read.
 */
const stopNamed = (name: string) => today().find(({ JobName }) => JobName === name) as RouteItem

test('the route comes when it is new to the phone, or when it is asked for', async () => {
  // The awaits run one after the other, so the second request already finds the route known to the
  // phone.
  const [news, again, forced] = [await jobsOf(), await jobsOf(), await jobsOf({ FORCEGET: 'T' })]
  expect([news, again, forced].map(({ NOCHANGE }) => NOCHANGE)).toEqual(['F', 'T', 'F'])
  expect(again.JOBS).toBeUndefined()

  const position = { location: [37, -94, new Date(NOW).toISOString(), 0], K: `1,${dale.key},${dale.id}` }
  carrier.sends('Toledo to London, over the border', NOW)
  expect(await ask(SEND_GPS_PTS, position)).toMatchObject({ UpdateJobs: 1 })
  const { JOBS } = await jobsOf()
  // Index 2 is the border crossing, after the start and the cannery. Values are sent as texts, and
  // an arrival that hasn't come as null.
  expect(JOBS[2]).toMatchObject({ JobLocationBased: '4', USCycle: '2', NonUSCycle: '3', ItemArrive: null })
  expect(await ask(SEND_GPS_PTS, position)).toMatchObject({ UpdateJobs: 0 })
})

test('who has reached the end of his road is sent back along it on the next day, and then out again', () => {
  carrier.sends('Toledo to London, over the border', NOW)
  // Adding whole days is enough here, as no clock change falls between 12 and 14 June.
  const days = [0, 1, 2].map((after) => MIDNIGHT + after * DAY_UNIX)
  const items = routeDays({ carrier: carrier.holdings, driver: dale, now: NOW }, days[2])
  // The start and the end of a route have JobID 0 and drop out.
  const placesOn = (day: number) => items.filter(({ routeDay, JobID }) => routeDay === day && JobID > 0)
  const out = ['River Raisin Cannery', 'Windsor border crossing', 'Thames Valley Dairy']
  expect(days.map((day) => names(placesOn(day)))).toEqual([out, out.toReversed(), out])
})

test('a phone that never heard of a new route is found out by the stops that it reports', async () => {
  const { JOBS } = await jobsOf()
  // Each entry is a stop's id and five further values. Here only the ids matter.
  const report = (jobs: Row[]) =>
    ask(SET_ROUTE_TIMES, {
      TIMELIST: jobs.map(({ RouteDetailID }) => `${RouteDetailID}|null|null|null|null|0`),
    })
  await report(JOBS)
  expect(await jobsOf()).toMatchObject({ NOCHANGE: 'T' })
  carrier.sends('Joplin to Saint Louis', NOW)
  // This answer stands for one that never reached the phone, which goes on to report the old ids.
  const { JOBS: lost } = await jobsOf()
  await report(JOBS)
  // An unchanged route would come without JOBS, so `names` would throw if the carrier didn't send
  // the list again.
  expect(names((await jobsOf()).JOBS)).toEqual(names(lost))
})

test('the agriculture edition gets farms, each as one text, for every day of two weeks', async () => {
  // Must come before the job list is fetched, since `build` decides which stops are planned.
  Object.assign(build, buildOf({ agriculture: 1 }))
  const { JOBFLDS, JOBS, NOCHANGE } = await jobsOf()
  const fields = String(JOBFLDS).split('|')
  const items = JOBS.map(({ FLDSDATA }): Row => {
    // The counts agree because a "|" inside a value is replaced by "/" before the values are
    // joined.
    const values = String(FLDSDATA).split('|')
    expect(values).toHaveLength(fields.length)
    return Object.fromEntries(fields.map((name, index) => [name, values[index]]))
  })
  expect(NOCHANGE).toBe('F')
  // Fourteen past days and today. Weekend days count too, with only a start and an end.
  expect(new Set(items.map(({ routeDay }) => routeDay)).size).toBe(15)
  // The last item is today's end of route, so this is the last farm. In the packed form an empty
  // value is an empty text, not null.
  expect(items.at(-2)).toMatchObject({
    JobName: 'Phelps County Stockyard',
    JobLocationBased: '5',
    ScheduleDate: '06/12/2024 11:45',
    WorkName: '1',
    BRK: '1',
    ItemArrive: '',
  })
})

test('what a phone sends again, because the answer got lost, is there once', async () => {
  await jobsOf()
  const place = {
    JOBID: 100_000_000,
    JOBNAME: 'North Pit',
    ADDRESS: '1 Pit Rd',
    CITY: 'Carthage',
    STATE: 'MO',
  }
  const made = [await ask(ADD_NEW_JOB, place), await ask(ADD_NEW_JOB, place)]
  expect(made[1]).toEqual(made[0])
  const pits = carrier.holdings.places.filter(({ JobName }) => JobName === 'North Pit')
  // Matching against an array also checks its length, so a second pit would fail. Precision 0
  // allows a latitude less than 0.5 degrees off.
  expect(pits).toMatchObject([{ JobID: made[0].NEWJOBID, JobLat: expect.closeTo(37.2, 0) }])

  // The phone still calls the place by the id that it has given it.
  const stop = { UNSCHEDULED_TYPE: 'N', JOBID: 100_000_000, STOPTIME: MIDNIGHT + 9 * HOUR, RECTIME: NOW }
  // Due at 09:00, the stop belongs between the grocer at 07:30 and the lumber yard at 10:30.
  const added = [await ask(SET_UNSCHEDULED_STOP, stop), await ask(SET_UNSCHEDULED_STOP, stop)]
  expect(added[1]).toEqual(added[0])
  const stops = [
    'Start of Route',
    'Ozark Grocers Distribution',
    'North Pit',
    'Rolla Building Supply',
    'End of Route',
  ]
  expect(names(today())).toEqual(stops)
  expect(carrier.holdings.received.stopChanges).toMatchObject([{ timesSent: 2 }])

  // A second stop at the same place.
  await ask(SET_UNSCHEDULED_STOP, { ...stop, RECTIME: NOW + 1 })
  // Five stops and the new one: another RECTIME makes it a new request, not a repeat.
  expect(today()).toHaveLength(6)
  const { NEWROUTEDETAILID } = added[0]
  // Removes the first of the two pits by its id. The second stays, so the names are as before.
  await ask(SET_UNSCHEDULED_STOP, { UNSCHEDULED_TYPE: 'R', ROUTE_DETAIL_ID: NEWROUTEDETAILID, RECTIME: NOW })
  expect(names(today())).toEqual(stops)
})

test('an arrival from the log counts for good until it is taken back; one from the home page does not', async () => {
  await jobsOf()
  const { RouteDetailID: ROUTEDETAILID } = stopNamed('Rolla Building Supply')
  const arrives = (fields: Row) => ask(SET_ARRIVAL, { ROUTEDETAILID, LAT: 37.9, LON: -91.7, ...fields })
  const { ID, JOBS } = await arrives({ ID: 3, ARRIVAL_DATE: NOW })
  expect(ID).toBe(3)
  expect((JOBS as Row[])[2]).toMatchObject({ ItemArrive: '2024-06-12 10:00:00', ArriveLAT: '37.9' })
  expect(stopNamed('Rolla Building Supply').ForceArrive).toBe('2024-06-12 10:00:00')
  await arrives({ ID: 4, ARRIVAL_DATE: null })
  expect(stopNamed('Rolla Building Supply')).toMatchObject({ ItemArrive: '', ForceArrive: '' })
  // With ID 0 the arrival must leave ForceArrive empty, although it carries a date.
  await arrives({ ID: 0, ARRIVAL_DATE: NOW })
  expect(stopNamed('Rolla Building Supply')).toMatchObject({ ForceArrive: '' })
})

test('a delivery that was signed for comes back with the stop, whose papers can be fetched', async () => {
  const { JOBS } = await jobsOf()
  // Index 1 is the first delivery, and its second document is the invoice.
  const { RouteDetailID: ROUTEDETAILID, Document2 } = JOBS[1]
  const signed = {
    SIGTYPE: '0',
    SIGNATURE_PRESENT: 'Y',
    TIMESIGNED: '5',
    CHECKNUM: '1044',
    AMOUNTPAID: '12.5',
  }
  await ask(STORE_SIGNATURE_FROM_PHONE, { ...signed, ROUTEDETAILID })
  expect((await jobsOf()).JOBS[1]).toMatchObject({ Signed: 'Y', CheckNum: '1044', AmountPaid: '12.5' })
  expect(await carrier.answer(String(Document2))).toMatchObject({
    status: 200,
    text: expect.stringMatching(/^%PDF/),
  })
})

// The phone sends the day's midnight in place of an id. The answer repeats it beside the real id,
// so that the phone can match the two.
test('a phone that names its route by the day learns its id, and gets the odometers back', async () => {
  const details = { ROUTEID: MIDNIGHT, ROUTEODSTART: 412_000, ROUTEODEND: 412_050, ROUTEDATA: '' }
  const { RouteID, ...before } = await jobsOf()
  expect(before).toMatchObject({ routeODStart: null, routeODEnd: null })
  expect(await ask(SET_ROUTE_DETAILS, details)).toMatchObject({ ROUTEID: RouteID, PassedRouteID: MIDNIGHT })
  const after = await jobsOf({ FORCEGET: 'T' })
  expect(after).toMatchObject({ routeODStart: 412_000, routeODEnd: 412_050 })
})

test("a new phone gets the driver's way in pieces, back to its beginning", async () => {
  // 500 positions, from 10:00 to 14:09:30. They come back as 250 lines, half as many.
  for (let second = 0; second < 250 * 60; second += 30) {
    const time = new Date(NOW + second * SECOND).toISOString()
    await ask(SEND_GPS_PTS, { location: [37 + second / 1e5, -94, time, 0], K: `1,${dale.key},${dale.id}` })
  }
  const pieces: unknown[] = []
  let MIN_GPS_TIME = NOW + 24 * HOUR
  for (let isMore = true; isMore; ) {
    const { GPS, GPS_RECS_REMAINING } = await ask(RESTORE_GPS_FROM_SERVER, { MIN_GPS_TIME })
    const lines = String(GPS).split('\r')
    pieces.push([lines.length, lines[0].slice(0, 16)])
    // 30 s and 0.0003 degrees lie between two positions.
    expect(Number(lines[1].split(',')[3])).toBeCloseTo(1.1, 1)
    // Moves the limit to the start of the piece just received: from 24 hours after NOW to 12:30,
    // then by 100 minutes to 10:50.
    MIN_GPS_TIME -= MIN_GPS_TIME > NOW + 250 * MINUTE ? 24 * HOUR - 150 * MINUTE : 100 * MINUTE
    // The count includes the piece just sent. Otherwise the second answer would end the loop, with
    // the oldest 50 lines unfetched.
    isMore = Number(GPS_RECS_REMAINING) > 100
  }
  expect(pieces).toEqual([
    [100, '2024-06-12 12:30'],
    [100, '2024-06-12 10:50'],
    [50, '2024-06-12 10:00'],
  ])
})
