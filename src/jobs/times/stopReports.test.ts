import { expect, test } from 'vitest'
import { unpack } from '../../../sim/carrier/envelope.ts'
import { BREAK_PLACE } from '../../../sim/carrier/places.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { GET_ROUTE_TIMES, SET_ARRIVAL } from '../../core/commands.ts'
import { busy } from '../../core/screen/prompts/busy.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { breakDue } from '../../hos/violations.ts'
import { hearOf } from '../../location/stops/routeDay.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { jobList, joblist } from '../../records/route/jobList.ts'
import { getActiveJobs } from '../../server/lists/companyLists.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { emptyRouteDay } from '../route/routeItem.ts'
import { uploadArrivals } from './arrivalQueue.ts'
import { keepRouteTimes, tellSurely, uploadPastRouteTimes, withUntoldTimes } from './pastRouteTimes.ts'
import { fetchRouteTimes, sendRouteTimes } from './routeTimes.ts'
import { setArrival, setDepart, setTravel } from './stopReports.ts'

const customer = () => joblist()[1]
const clock = (time: number) => time && formatDate(time, 'HH:mm')

test('the driver says that he has arrived, without a position, and that he has left', async () => {
  const { phone, time, server } = await simulatedDay()
  phone.position.trouble = 'no fix'
  const arriving = setArrival(customer().RouteDetailID)
  expect(busy).toMatchObject({ isShown: true, modalMessage: 'Setting Arrival Location' })
  await time.passes(4 * SECOND)
  expect(busy.isShown).toBe(false)
  await time.passes(MINUTE)
  await arriving
  expect(clock(customer().ItemArrive)).toBe('07:00')
  expect(server.holdings.received.arrivals).toMatchObject([
    { ROUTEDETAILID: customer().RouteDetailID, ID: 0 },
  ])

  const leaving = setDepart(customer().RouteDetailID)
  await time.passes(MINUTE)
  await leaving
  expect(clock(customer().ItemDepart)).toBe('07:01')
})

test('what the driver has said of a stop stays, wherever that is listed and also without a network', async () => {
  const { time, server, driver, truck } = await simulatedDay()
  await driver.goes(ON_DUTY)
  truck.crawl()
  await time.passes(3 * MINUTE)
  truck.brake()
  const id = customer().RouteDetailID
  server.goesAway()
  void setArrival(id)
  await time.passes(12 * MINUTE)
  server.comesBack()
  await time.passes(6 * MINUTE)
  const atCarrier = () => {
    const stop = Object.values(server.holdings.routes)
      .flat()
      .find(({ RouteDetailID }) => RouteDetailID === id)!
    return [stop.ItemArrive.slice(11, 16), stop.ItemDepart.slice(11, 16)]
  }
  expect([clock(customer().ItemArrive), ...atCarrier()]).toEqual(['07:03', '07:03', ''])
  void setDepart(id)
  await time.passes(12 * MINUTE)
  expect(atCarrier()).toEqual(['07:03', '07:21'])
})

test('he is on his way where he has said last, also when he said so before he left', async () => {
  const { time, driver } = await simulatedDay()
  const [, first, second, third] = joblist().map(({ RouteDetailID }) => RouteDetailID)
  const under = () =>
    joblist()
      .filter(({ ItemStart, ItemArrive }) => ItemStart && !ItemArrive)
      .map(({ RouteDetailID, ItemStart }) => [RouteDetailID, clock(ItemStart)])
  await driver.goes(ON_DUTY)
  void setArrival(first)
  await time.passes(2 * MINUTE)
  void setTravel(second)
  await time.passes(MINUTE)
  void setTravel(third)
  await time.passes(12 * MINUTE)
  expect(under()).toEqual([[third, '07:03']])
  void setDepart(first)
  await time.passes(12 * MINUTE)
  expect(under()).toEqual([[third, '07:15']])
})

test("the carrier's old times don't bring the driver back to a stop that he has left", async () => {
  await simulatedDay()
  const [arrivedAt, leftAt] = [Date.now() - 30 * MINUTE, Date.now() - 10 * SECOND]
  Object.assign(customer(), { ItemStart: arrivedAt, ItemArrive: arrivedAt })
  await sendRouteTimes(joblist())
  Object.assign(customer(), { ItemDepart: leftAt, ItemEnd: leftAt })
  await fetchRouteTimes()
  expect(customer()).toMatchObject({ ItemArrive: arrivedAt, ItemDepart: leftAt })
})

test('an answer that set off before the carrier heard of a departure does not bring the driver back', async () => {
  const { phone, time } = await simulatedDay()
  const [arrivedAt, leftAt] = [Date.now() - 30 * MINUTE, Date.now() - 10 * SECOND]
  Object.assign(customer(), { ItemStart: arrivedAt, ItemArrive: arrivedAt })
  await sendRouteTimes(joblist())
  await time.passes(40 * SECOND)

  const answer = phone.http.server
  phone.http.server = async (url, body) => {
    const late = await answer(url, body)
    if (unpack(body).fields.FUNC !== GET_ROUTE_TIMES) return late
    phone.http.server = answer
    Object.assign(customer(), { ItemDepart: leftAt, ItemEnd: leftAt })
    await wait(10 * SECOND)
    await sendRouteTimes(joblist())
    return late
  }
  const asking = fetchRouteTimes()
  await time.passes(11 * SECOND)
  await asking
  expect(customer()).toMatchObject({ ItemArrive: arrivedAt, ItemDepart: leftAt })
})

test('the carrier hears of an evening without a network, though the route has ended at midnight', async () => {
  const { server, time } = await simulatedDay({ from: '2026-06-10T23:40' })
  server.goesAway()
  const { RouteDetailID } = customer()
  const at = Date.now()
  hearOf([{ ...customer(), ItemArrive: at }])
  await time.passes(30 * MINUTE)
  expect(joblist().some((stop) => stop.RouteDetailID === RouteDetailID)).toBe(false)

  server.comesBack()
  await time.passes(20 * MINUTE)
  const lines = server.holdings.received.routeTimes.flatMap(({ TIMELIST }) => TIMELIST as string[])
  const told = lines.filter((line) => line.startsWith(`${RouteDetailID}|`))
  expect(told.map((line) => line.split('|')[2])).toEqual(['2026-06-10 23:40:00'])
})

test('of a stop that waits twice for the carrier only the later times set off', async () => {
  const { phone } = await simulatedDay()
  const { RouteDetailID } = customer()
  const at = Date.now() - 30 * MINUTE
  Object.assign(customer(), { ItemStart: at, ItemArrive: at })
  await tellSurely(joblist())
  Object.assign(customer(), { ItemDepart: at + MINUTE, ItemEnd: at + MINUTE })
  await tellSurely([customer()])

  const answer = phone.http.server
  const lines: string[] = []
  phone.http.server = (url, body) => {
    lines.push(...((unpack(body).fields.TIMELIST as string[]) ?? []))
    return answer(url, body)
  }
  await uploadPastRouteTimes()
  const told = lines.filter((line) => line.startsWith(`${RouteDetailID}|`))
  expect(told.map((line) => line.split('|')[3])).toEqual(['2026-06-10 06:31:00'])
})

test.each([
  { knows: 'nothing', theirs: [0, 0], has: ['06:00', '06:30'] },
  { knows: 'that he came', theirs: [361, 0], has: ['06:00', '06:30'] },
  { knows: 'that he came and left', theirs: [361, 389], has: ['06:00', '06:29'] },
  { knows: 'where his next phone found him', theirs: [361, 420], has: ['06:00', '06:30'] },
])(
  'the times of a visit wait for the carrier, which $knows: the next list has it from $has',
  async ({ theirs, has }) => {
    await simulatedDay()
    const visited = (minutes: number[]) => {
      const [ItemArrive, ItemDepart] = minutes.map((count) => count && todayMidnight() + count * MINUTE)
      return { ...customer(), ItemStart: ItemArrive, ItemArrive, ItemDepart }
    }
    await keepRouteTimes([visited([360, 390])])
    const { ItemArrive, ItemDepart } = withUntoldTimes(visited(theirs))
    expect([ItemArrive, ItemDepart].map(clock)).toEqual(has)
  },
)

test("an arrival by hand waits until the carrier has taken it, and another driver's until he is back", async () => {
  const { server, time } = await simulatedDay()
  const { RouteID, RouteDetailID, JobID, JobName } = customer()
  const at = Date.now() - 20 * MINUTE
  const queue = (driver: number) =>
    db.write(
      'INSERT INTO sendarrival (peopleid, jobid, arrivaltime, jobname, routeid, routdetailid) VALUES (?, ?, ?, ?, ?, ?)',
      [driver, JobID, at, JobName, RouteID, RouteDetailID],
    )
  const waiting = async () =>
    (await db.read<{ peopleid: number }>('SELECT peopleid FROM sendarrival')).map(({ peopleid }) => peopleid)
  await queue(getPeopleID())
  await queue(7)

  server.suffer({ kind: 'refuses', command: SET_ARRIVAL })
  await uploadArrivals()
  expect(await waiting()).toEqual([getPeopleID(), 7])
  server.suffer()
  await time.passes(2 * MINUTE)
  expect(await waiting()).toEqual([7])
  expect(customer().ItemArrive).toBe(at)
})

test('clocking out ends the route of today, and of no other day', async () => {
  const { driver, time } = await simulatedDay()
  const yesterday = dayDelta(todayMidnight(), -1)
  setRouteDays([...emptyRouteDay(yesterday, [6, 18]), ...emptyRouteDay(todayMidnight(), [6, 18])])
  await driver.goes(ON_DUTY)
  await driver.goes(OFF_DUTY)
  await time.passes(SECOND)
  expect(jobList.joblistAll.map(({ ItemEnd }) => clock(ItemEnd))).toEqual([0, 0, 0, '07:00'])
})

test.each([
  { goes: ON_DUTY, as: 'is back at work' },
  { goes: SLEEPER, as: 'lies down' },
] as const)(
  'the 30-minute break, owed or not, is a stop of the route until the driver $as',
  async ({ goes }) => {
    const { driver, time, server } = await simulatedDay()
    server.holdings.places.push(BREAK_PLACE)
    await getActiveJobs()
    const pause = () => joblist().find(({ JobName }) => JobName === '30 Minute Break')
    await driver.goes(OFF_DUTY, { takesBreak: true })
    await time.passes(3 * MINUTE)
    expect(pause()).toMatchObject({ ItemDepart: 0 })
    // An exemption has begun meanwhile.
    breakDue.isOwed = false
    await driver.goes(goes)
    await time.passes(SECOND)
    expect(clock(pause()!.ItemDepart)).toBe('07:03')
  },
)
