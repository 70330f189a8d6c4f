import { expect, onTestFinished, test, vi } from 'vitest'
import { office } from '../../../../sim/office.ts'
import { db } from '../../../config/db.ts'
import { takeTruck } from '../../../config/lookups/routeVehicle.ts'
import { configText } from '../../../config/settings.ts'
import { build, buildOf } from '../../../core/build.ts'
import { instantOf, todayMidnight } from '../../../core/time/clock.ts'
import { hearOf, knownVisits, setVisits } from '../../../location/stops/routeDay.ts'
import { sayDeparture } from '../../../location/stops/visits.ts'
import { changedByCarrier, expectOwnChanges, forgetChanges } from '../../../papers/changedByCarrier.ts'
import { saveRouteDetails } from '../../../papers/saveRouteDetails.ts'
import { storeEldSummary } from '../../../papers/summaries/daySummaries.ts'
import { dashboard } from '../../../records/app/dashboard.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { jobList } from '../../../records/route/jobList.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { queueRouteChanges } from '../../made/changes/routeChanges.ts'
import { setRouteDays } from '../../route/dayLists.ts'
import { routeItem } from '../../route/routeItem.ts'
import { noteTold, timeLine } from '../../times/carriersTimes.ts'
import { uploadPastRouteTimes } from '../../times/pastRouteTimes.ts'
import { getJobs, WHOLE_LIST } from '../getJobs.ts'
import { sentJobs } from './sentJobs.ts'

const june = (day: number, hour = 0) => instantOf({ year: 2026, month: 6, day, hour })
const job = (day: number, JobName: string) => ({
  JobName,
  RouteID: 4700 + day,
  RouteDetailID: 10 * day,
  ScheduleDate: `06/${String(day).padStart(2, '0')}/2026 10:00`,
})
const held = (day: number, JobName: string, RouteID = 4700 + day) =>
  routeItem({ JobName, RouteID, RouteDetailID: 10 * day + 1, ScheduleDate: june(day, 9) })
const asset = (ID: number, AN: string) => ({ ID, AN }) as (typeof referenceLists.assetList)[0]
const names = () => jobList.joblistAll.map(({ JobName }) => JobName)

test('agriculture servers send the values of a stop as one text, and each fence once', () => {
  const reply = {
    JOBFLDS: 'JobID|ScheduleDate|JobName',
    POLY: { 7: { Polygon: ['41.1,-95.2', '41.2,-95.2', '41.2,-95.1'] } },
    JOBS: [
      { FLDSDATA: '7|06/10/2026 08:00|Silo|more' },
      { FLDSDATA: '|06/10/2026 18:00|End' },
      job(11, 'Mill'),
    ],
  }
  expect(sentJobs(reply, [])).toMatchObject([
    { JobID: 7, JobName: 'Silo', ScheduleDate: june(10, 8), Polygon: reply.POLY[7].Polygon },
    { JobID: 0, JobName: 'End', Polygon: [] },
    { JobName: 'Mill' },
  ])
})

test.each([
  { JOBS: undefined, stops: undefined },
  { JOBS: 'none', stops: undefined },
  { JOBS: [null, { JobName: 'on no day' }], stops: undefined },
  { JOBS: [], stops: [] },
])('a list of $JOBS says $stops', ({ JOBS, stops }) => {
  expect(sentJobs({ JOBS }, [])).toEqual(stops)
})

test.each([
  { sent: { routeODStart: '412000.4', routeODEnd: 412_100.5 }, known: [412_000, 412_101] },
  { sent: { routeODStart: 412_000, routeODEnd: 411_000 }, known: [412_000, 412_050] },
  { sent: { routeODStart: null, routeODEnd: null }, known: [411_900, 412_050] },
  { sent: { routeODStart: 88_000, routeODEnd: 500_000, routeTractorID: 43 }, known: [411_900, 412_050] },
])('after $sent the odometers are $known', async ({ sent, known }) => {
  const day = await office()
  const PAIRED = 41
  takeTruck(PAIRED)
  tabletPair.assetID = PAIRED
  Object.assign(routeData, { routeODStart: 411_900, routeODEnd: 412_050 })
  day.says = { NOCHANGE: 'F', RouteID: 4710, routeTractorID: PAIRED, ...sent }
  await getJobs(WHOLE_LIST)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(known)
})

test.each([
  { edition: {}, asked: WHOLE_LIST, after: ['old 8', 'new 9', 'new 10'] },
  { edition: { agriculture: 1 } as const, asked: WHOLE_LIST, after: ['old 7', 'old 8', 'new 9', 'new 10'] },
  { edition: { construction: 1 } as const, asked: WHOLE_LIST, after: ['old 7', 'old 8', 'new 9', 'new 10'] },
  {
    edition: { agriculture: 1 } as const,
    asked: { ...WHOLE_LIST, sixMonths: true },
    after: ['new 9', 'new 10'],
  },
])('in $edition, asked for $asked, the carrier brings $after', async ({ edition, asked, after }) => {
  const day = await office()
  Object.assign(build, buildOf(edition))
  setRouteDays([held(7, 'old 7'), held(8, 'old 8'), held(9, 'old 9')])
  day.says = { NOCHANGE: 'F', JOBS: [job(10, 'new 10'), job(9, 'new 9')].toReversed() }
  await getJobs(asked)
  expect(names()).toEqual(after)
})

test('half a year of route days is asked for, and those on the phone stay until it is there', async () => {
  const day = await office()
  Object.assign(build, buildOf({ agriculture: 1 }))
  setRouteDays([held(10, 'Silo')])
  day.says = undefined
  await getJobs({ ...WHOLE_LIST, sixMonths: true })
  expect([day.asked[0].GET_SIX_MONTHS, names()]).toEqual([1, ['Silo']])
})

test('a list that says nothing of the route changes nothing of it', async () => {
  const day = await office()
  setRouteDays([held(10, 'Mill')])
  Object.assign(routeData, { RouteID: 4710, routeODStart: 412_000, routeODEnd: 412_050 })
  for (const says of [
    { JOBS: [] },
    { NOCHANGE: 'T', RouteID: 5, JOBS: [] },
    { NOCHANGE: 'F', RouteID: 'x' },
  ]) {
    day.says = says
    await getJobs(WHOLE_LIST)
  }
  expect([names(), routeData.RouteID, routeData.routeODEnd]).toEqual([['Mill'], 4710, 412_050])
})

test.each([
  { on: 'a route of the carrier', RouteID: 4710, after: ['Mill'] },
  // The carrier's own route is what the changes wait for.
  { on: 'a route of the phone', RouteID: 100_000_000, after: ['Dairy', 'Silo'] },
])('while a stop added to $on waits, the phone holds $after', async ({ RouteID, after }) => {
  const day = await office()
  day.carrier.suffer({ kind: 'down' })
  setRouteDays([held(10, 'Mill', RouteID)])
  referenceLists.activejobs = [{ JobID: 7, JobName: 'Silo' } as (typeof referenceLists.activejobs)[0]]
  await queueRouteChanges([
    { type: 'N', stoptime: june(10, 8), jobid: 7, routeid: RouteID, stopID: 100_000_001 },
  ])
  day.says = { NOCHANGE: 'F', JOBS: [job(10, 'Dairy')] }
  await getJobs(WHOLE_LIST)
  expect(names().toSorted()).toEqual(after)
})

test('a truck that the driver has just chosen stays, until the carrier has heard of it', async () => {
  const day = await office()
  const RouteID = todayMidnight()
  Object.assign(routeData, { RouteID, RouteDate: RouteID, routeTractorID: 42 })
  day.carrier.suffer({ kind: 'down' })
  await saveRouteDetails()
  day.says = { NOCHANGE: 'F', RouteID, routeTractorID: 41, TRUCKNUMBER: 'No 7' }
  await getJobs(WHOLE_LIST)
  expect([routeData.routeTractorID, routeData.truckNumber]).toEqual([42, ''])

  day.carrier.suffer()
  await saveRouteDetails()
  await day.time.passes(1000)
  await getJobs(WHOLE_LIST)
  expect([routeData.routeTractorID, routeData.truckNumber]).toEqual([41, 'No 7'])
})

test('where the carrier writes "null" for a plate or a number, the truck and the trailer keep theirs', async () => {
  const day = await office()
  const RouteID = todayMidnight()
  const papers = { truckLicense: 'K 4711', truckNumber: 'No 7', lteTrailerNumber: '17, 501' }
  Object.assign(routeData, { RouteID, RouteDate: RouteID, routeTractorID: 41, ...papers })
  day.says = { TRUCKLICENSE: 'null', TRUCKNUMBER: 'null', TRAILERNUMBER: 'NULL' }
  await getJobs(WHOLE_LIST)
  day.says = { ...day.says, NOCHANGE: 'F', RouteID, routeTractorID: 41 }
  await getJobs(WHOLE_LIST)
  await storeEldSummary({ ELDSUMMARY: [{ ROUTEDAY: RouteID, TRACTORLICENSE: 'null' }] })
  expect(routeData).toMatchObject(papers)
})

test('a truck that he chose while the answer was on its way stays', async () => {
  const day = await office()
  const RouteID = todayMidnight()
  Object.assign(routeData, { RouteID, RouteDate: RouteID, routeTractorID: 41 })
  const ofLastTruck = { TRUCKNUMBER: 'No 7', DASHBOARDOFFSET: 900_000, ENGINEOFFSET: 400_000 }
  day.says = { NOCHANGE: 'F', RouteID, routeTractorID: 41, ...ofLastTruck }
  day.meanwhile = async () => {
    takeTruck(42)
    await saveRouteDetails()
  }
  await getJobs(WHOLE_LIST)
  expect([routeData.routeTractorID, routeData.truckNumber]).toEqual([42, ''])
  expect(dashboard).toMatchObject({ dashBoardOffset: 0, engineOffset: 0 })
})

test('a truck that a full phone could not store stays', async () => {
  const day = await office()
  const RouteID = todayMidnight()
  Object.assign(routeData, { RouteID, RouteDate: RouteID, routeTractorID: 42 })
  const transact = db.transact
  const refusal = vi.spyOn(db, 'transact')
  refusal.mockImplementation(async (statements) =>
    statements.every(({ sql }) => sql.startsWith('SELECT'))
      ? transact(statements)
      : { ok: false, why: 'failed', detail: 'disk is full' },
  )
  onTestFinished(() => refusal.mockRestore())
  await saveRouteDetails()
  day.says = { NOCHANGE: 'F', RouteID, routeTractorID: 41 }
  await getJobs(WHOLE_LIST)
  expect(routeData.routeTractorID).toBe(42)

  // As soon as there is room, the carrier hears of it.
  refusal.mockRestore()
  await day.time.passes(11_000)
  expect(routeData.routeTractorID).toBe(42)
  expect(Object.values(day.carrier.holdings.days).map((days) => days[RouteID]?.TRACTORID)).toContain(42)
})

test('a stop that the driver has left since the carrier heard of him stays left', async () => {
  const day = await office()
  const yard = {
    ...held(10, 'Yard'),
    routeDay: june(10),
    JobID: 7,
    RouteDetailID: 100,
    ItemArrive: june(10, 8),
  }
  hearOf([yard])
  setRouteDays([yard])
  noteTold([timeLine(yard)])
  setVisits(sayDeparture(knownVisits(), yard, june(10, 9)))
  day.says = {
    NOCHANGE: 'F',
    JOBS: [
      { ...job(10, 'Yard'), JobID: 7, ItemStart: '2026-06-10 07:00:00', ItemArrive: '2026-06-10 08:00:00' },
    ],
  }
  await getJobs(WHOLE_LIST)
  expect(jobList.joblistAll[0]).toMatchObject({ ItemArrive: june(10, 8), ItemDepart: june(10, 9) })
})

test('an arrival that he entered by hand in his log stands on his next phone, too', async () => {
  const day = await office()
  day.says = { NOCHANGE: 'F', JOBS: [{ ...job(10, 'Farm'), JobID: 7, ForceArrive: '2026-06-10 08:00:00' }] }
  await getJobs(WHOLE_LIST)
  expect(jobList.joblistAll[0]).toMatchObject({ ForceArrive: june(10, 8), ItemArrive: june(10, 8) })
})

test("the carrier repeats the phone's own word of a stop that has left the list: where he still stands, he stays", async () => {
  const day = await office()
  const [came, left, lat, lon] = [june(10, 8), june(10, 9), 40, -90]
  const mill = {
    ...held(10, 'Mill'),
    RouteDetailID: 100,
    ItemStart: came,
    ItemArrive: came,
    ItemDepart: left,
  }
  setVisits([{ routeDay: june(10), place: 7, by: 'track', came, left: 0, lat, lon }])
  noteTold([timeLine(mill)])
  const times = { ItemArrive: '2026-06-10 08:00:00', ItemDepart: '2026-06-10 09:00:00' }
  day.says = { NOCHANGE: 'F', JOBS: [{ ...job(10, 'Mill'), JobID: 7, ...times }] }
  await getJobs(WHOLE_LIST)
  expect(knownVisits()).toMatchObject([{ came, left: 0 }])
})

test('a list that was on its way while the driver delivered takes nothing back; a new word of the office counts', async () => {
  const day = await office()
  const says = (CheckNum: string) => ({ NOCHANGE: 'F', JOBS: [{ ...job(10, 'Mill'), CheckNum }] })
  day.says = says('')
  await getJobs(WHOLE_LIST)
  const delivery = { CheckNum: '4471', AmountPaid: 250, StopNotes: 'Dock 4' }
  day.meanwhile = async () => void Object.assign(jobList.joblistAll[0], delivery)
  await getJobs(WHOLE_LIST)
  expect(jobList.joblistAll[0]).toMatchObject(delivery)
  day.meanwhile = async () => undefined
  day.says = says('4472')
  await getJobs(WHOLE_LIST)
  expect(jobList.joblistAll[0]).toMatchObject({ CheckNum: '4472', AmountPaid: 0 })
})

test("the office sends another route before it has heard of the driver's stops: they are told all the same", async () => {
  const day = await office()
  const mill = { ...held(10, 'Mill'), routeDay: june(10), JobID: 7, ItemArrive: june(10, 8) }
  hearOf([mill])
  setRouteDays([mill])
  day.says = { NOCHANGE: 'F', JOBS: [job(10, 'Dairy')] }
  await getJobs(WHOLE_LIST)
  expect(JSON.parse(configText('WAITING_ROUTE_TIMES'))).toMatchObject([
    [{ RouteDetailID: 101, ItemArrive: june(10, 8) }],
  ])
  await uploadPastRouteTimes()
  expect(configText('WAITING_ROUTE_TIMES')).toBe('')
})

test('a paired phone keeps its truck', async () => {
  const day = await office()
  tabletPair.assetID = 17
  day.says = { NOCHANGE: 'F', RouteID: 4710, routeTractorID: 23, JOBS: [] }
  await getJobs(WHOLE_LIST)
  expect(routeData.routeTractorID).toBe(17)
})

test('what the office changes of truck, trailer and co-driver is news, and what the driver chooses is none, here or on another phone', async () => {
  const day = await office()
  const RouteID = todayMidnight()
  referenceLists.assetList = [asset(41, 'Truck 118'), asset(42, 'Truck 124'), asset(61, 'Trailer 5302')]
  const hears = async (said: object) => {
    day.says = { NOCHANGE: 'F', RouteID, ...said }
    await getJobs(WHOLE_LIST)
    return changedByCarrier()
  }
  expect(await hears({ routeTractorID: 41, routeTrailerID: 61 })).toEqual([])
  expect(await hears({ routeTractorID: 41, routeTrailerID: 61 })).toEqual([])
  expect(await hears({ routeTractorID: 42, routeTrailerID: 0 })).toEqual([
    { what: 'routeTractorID', name: 'Truck 124' },
    { what: 'routeTrailerID', name: '' },
  ])
  forgetChanges()
  takeTruck(41)
  expect(await hears({ routeTractorID: 42, routeTrailerID: 0 })).toEqual([])
  await expectOwnChanges()
  expect(await hears({ routeTractorID: 42, routeTrailerID: 61 })).toEqual([])
  expect(await hears({ routeTractorID: 42, routeTrailerID: 0 })).toHaveLength(1)
})
