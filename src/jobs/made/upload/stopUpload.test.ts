/*
 * Runs the upload of route changes against a simulated office whose answers to
 * SET_UNSCHEDULED_STOP the tests choose. Changes are queued through `changeStops` or
 * `queueRouteChanges`, `uploadRouteChanges` sends them, and the tests look at `sent`, at what
 * still waits and at the route on the phone. `beforeEach` sets `day`, `sent` and `answer` anew, so
 * a test changes `answer` before the upload that should meet it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import '../../../../sim/queues.ts'
import { office } from '../../../../sim/office.ts'
import { db } from '../../../config/db.ts'
import { SET_UNSCHEDULED_STOP } from '../../../core/commands.ts'
import { prompt } from '../../../core/screen/prompts/prompt.ts'
import { DAY_UNIX, HOUR, MINUTE } from '../../../core/text/units.ts'
import { todayMidnight } from '../../../core/time/clock.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { eldSummaryObj } from '../../../records/log/eldSummaryObj.ts'
import { jobList } from '../../../records/route/jobList.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { getActiveJobs } from '../../../server/lists/companyLists.ts'
import { newLocalID, storeCarriersID } from '../../../server/lists/localIDs.ts'
import { setRouteDays } from '../../route/dayLists.ts'
import { routeItem } from '../../route/routeItem.ts'
import { noteCarriedOn } from '../carriedOn.ts'
import { queueRouteChanges, waitingRouteChanges } from '../changes/routeChanges.ts'
import { madeRouteDay } from '../changes/withRouteChanges.ts'
import { changeStops } from '../stops.ts'
import { hasRouteChanges, uploadRouteChanges } from './stopUpload.ts'

let day: Awaited<ReturnType<typeof office>>
let sent: Record<string, unknown>[]
/** By what is sent: no answer at all, or the fields of one. */
let answer: (fields: Record<string, unknown>) => Record<string, unknown> | undefined

beforeEach(async () => {
  day = await office()
  await getActiveJobs()
  Object.assign(routeData, { RouteID: 4711 })
  const [start, end] = madeRouteDay([], todayMidnight())
  setRouteDays([start, end].map((item) => ({ ...item, RouteID: 4711 })))
  sent = []
  answer = () => ({})
  const { server } = day.phone.http
  // Other requests go on to the simulated server. `said` is spread last, so `{ RESULT: 'FAIL' }`
  // replaces SUCCESS, while undefined is returned as it is and stands for no answer.
  day.phone.http.server = async (url, body) => {
    const fields = body as Record<string, unknown>
    if (fields?.FUNC !== SET_UNSCHEDULED_STOP) return server(url, body)
    sent.push(fields)
    const said = answer(fields)
    return said && JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', ...said })
  }
})

const adds = (place: number, stopTime = '13:00') =>
  changeStops(todayMidnight(), { added: [{ place: referenceLists.activejobs[place], stopTime }] })
/**
 * The start and end of the route have the detail id 0, so a route without stops gives an empty
 * list.
 */
const stops = () => jobList.joblistAll.filter(({ RouteDetailID }) => RouteDetailID !== 0)

test('what follows a new stop names it by the id that the carrier answers', async () => {
  await adds(1)
  // Nothing has been sent yet, so the removal depends on the id of the new stop and has to wait.
  // That is why the first request has LAST_REC 0. Once 812 is stored, the removal goes out in the
  // same upload with LAST_REC 1.
  await changeStops(todayMidnight(), { removed: stops() })
  answer = ({ UNSCHEDULED_TYPE }) => (UNSCHEDULED_TYPE === 'N' ? { NEWROUTEDETAILID: 812 } : {})
  await uploadRouteChanges()
  expect(sent).toMatchObject([
    { UNSCHEDULED_TYPE: 'N', ROUTEID: 4711, LAST_REC: 0 },
    { UNSCHEDULED_TYPE: 'R', ROUTEID: null, ROUTE_DETAIL_ID: 812, LAST_REC: 1 },
  ])
  expect([await waitingRouteChanges(), stops()]).toEqual([[], []])
})

test('a refused change holds up neither the others nor the carrier’s route', async () => {
  await adds(1)
  await adds(2)
  answer = ({ JOBID }) => (JOBID === referenceLists.activejobs[1].JobID ? { RESULT: 'FAIL' } : {})
  expect(await hasRouteChanges()).toBe(true)
  await uploadRouteChanges()
  expect(sent).toHaveLength(2)
  // The refused change still waits in the table, but `hasRouteChanges` leaves it out, so it no
  // longer keeps the carrier's route away.
  expect([(await waitingRouteChanges()).length, await hasRouteChanges()]).toEqual([1, false])

  answer = () => ({})
  // `goesOn` cleared `state.sent` when the last upload ended, so the refused change gets another
  // try.
  await uploadRouteChanges()
  expect(await waitingRouteChanges()).toEqual([])
})

test('without an answer nothing more is sent, and everything waits', async () => {
  await adds(1)
  await adds(2)
  // A missing answer sets `isCutOff`, which ends the upload after the first of the two requests.
  answer = () => undefined
  await uploadRouteChanges()
  expect([sent.length, (await waitingRouteChanges()).length, await hasRouteChanges()]).toEqual([1, 2, true])
})

test('two removals in the same moment are two', async () => {
  const removal = (stopID: number) => ({ type: 'R', stoptime: Date.now(), stopID }) as const
  await Promise.all([queueRouteChanges([removal(501)]), queueRouteChanges([removal(502), removal(503)])])
  await uploadRouteChanges()
  expect(sent.map(({ ROUTE_DETAIL_ID }) => ROUTE_DETAIL_ID)).toEqual([501, 502, 503])
  // `queuedAt` goes out as RECTIME and is also what `state.sent` holds. If two changes shared one,
  // sending the first would make the second look sent.
  expect(new Set(sent.map(({ RECTIME }) => RECTIME)).size).toBe(3)
})

test('a stop of a day without a network goes to the carrier’s route of that day, which the phone never held', async () => {
  // Eleven hours before midnight: 13:00 yesterday.
  const stoptime = todayMidnight() - 11 * HOUR
  await queueRouteChanges([{ type: 'N', jobid: 301, routeid: 100000009, stoptime, stopID: 100000001 }])
  await uploadRouteChanges()
  // The first upload finds no route for the stop and seeks it; the minute leaves time for that.
  // Two uploads must still make one request, under the `LogID` of yesterday's summary.
  await day.time.passes(MINUTE)
  await uploadRouteChanges()
  const { LogID } = eldSummaryObj.days[1]
  expect([LogID > 0, sent]).toMatchObject([true, [{ ROUTEID: LogID, STOPTIME: stoptime }]])
})

test('a stop of a day that the carrier doesn’t know is given up only after its route has come for minutes, and the driver hears of it', async () => {
  const stoptime = todayMidnight() - 20 * DAY_UNIX
  // The second one the app itself took over from the day before.
  await noteCarriedOn(100000002)
  const added = { type: 'N', jobid: 301, routeid: 100000009, stoptime } as const
  await queueRouteChanges([100000001, 100000002].map((stopID) => ({ ...added, stopID })))
  const left = async () => (await waitingRouteChanges()).length
  await uploadRouteChanges()
  await day.time.passes(20 * MINUTE)
  await uploadRouteChanges()
  // Twenty minutes alone give nothing up. It takes the next call, which says that the carrier's
  // routes have come.
  expect(await left()).toBe(2)
  await uploadRouteChanges({ routeCame: true })
  expect([await left(), sent, prompt.shown?.modalTitle]).toEqual([0, [], 'STOP NOT ADDED'])
  // Two stops were given up, but the message has " on " once: the driver isn't told of the one
  // that the app carried on.
  expect(prompt.shown?.modalMsg.match(/ on /g)).toHaveLength(1)
})

test('a stop at a location that the carrier names in the same moment goes by the carrier’s id', async () => {
  await db.write('INSERT INTO newjob (jobid) VALUES (100000005)')
  await queueRouteChanges([
    { type: 'N', jobid: 100000005, routeid: 4711, stoptime: Date.now(), stopID: 100000006 },
  ])
  // Taken before the spy is in place, so that the mock calls the real read and not itself.
  const { read } = db
  let reads = 0
  const reading = vi.spyOn(db, 'read').mockImplementation(async (sql, values) => {
    const rows = await read(sql, values)
    // `select` reads the waiting changes twice, in `dropTwins` and then in `readChanges`. The
    // location gets its id right after the second read, before `idsUnderWay` is asked. The rows in
    // hand still name 100000005 then, and that id must not be sent.
    const isNamed = sql.includes('* FROM unscheduledstop') && ++reads === 2
    if (isNamed) await db.transact([{ sql: 'DELETE FROM newjob' }, ...storeCarriersID(100000005, 301)])
    return rows as never
  })
  onTestFinished(() => reading.mockRestore())
  await uploadRouteChanges()
  await uploadRouteChanges()
  expect(sent.map(({ JOBID }) => JOBID)).toEqual([301])
})

test('what the office has planned for the day in the meantime is not sent to it', async () => {
  await adds(1)
  const [made] = stops()
  // The same stop under the carrier's id 512 is a twin of the driver's. `dropTwins` acknowledges
  // the addition without a request, and one stop is left.
  const planned = routeItem({ ...made, RouteDetailID: 512 })
  setRouteDays([...jobList.joblistAll, planned])
  await uploadRouteChanges()
  expect([sent, stops().map(({ RouteDetailID }) => RouteDetailID)]).toEqual([[], [512]])
})

test('an id of the phone’s means one thing for good', async () => {
  await adds(1)
  answer = () => ({ NEWROUTEDETAILID: 812 })
  await uploadRouteChanges()
  await db.write('INSERT INTO newassets (assetid) VALUES (900000004)')
  referenceLists.activejobs[0].JobID = 900000006
  // The highest id of the phone's is now 900000006 in the job list, above 900000004 in the table,
  // so the next are 900000007 and 900000008. Two calls at once must not get the same one.
  const ids = await Promise.all([newLocalID(), newLocalID()])
  expect(ids).toEqual([900000007, 900000008])
})
