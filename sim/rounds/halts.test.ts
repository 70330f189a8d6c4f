// Which halt was at which stop: next door, beside a later customer, before the office has entered it, and before "On Duty".
import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, instantOf, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { CUSTOMER } from '../carrier/places.ts'
import { errandsOf, takesOff } from './changes.ts'
import { comesTo, comesToAfterTap, drivesTo, taps } from './driver.ts'
import { type Known, placeAt, placesOf, TERMINAL } from './office.ts'
import { beside, HOME, type Spot } from './roads.ts'
import { awakeOverMidnight, dayIn, signsIn, signsOut } from './telling.ts'
import { EDITIONS, enters, passes, rests, sleepsUntil, type Week } from './week.ts'

const isEach = test.each(EDITIONS)

const sendsHim = (week: Week, place: Known, due: string) =>
  enters(week, [{ day: todayMidnight(), place, due }])

const northOf = ({ door }: Known, meters: number) => beside(door, meters)
const neighbourAt = (door: Spot) => placeAt(51, door, CUSTOMER)

const timeOf = (text: string) => {
  const [year, month, day, hour, minute, second] = text.split(/\D/).map(Number)
  return text ? instantOf({ year, month, day, hour, minute, second }) : 0
}

type Span = [came: number, left: number]

/** The visits that the carrier has of a place on a day. */
const heldOf = ({ carrier, driver }: Week, { JobID }: Known, day = todayMidnight()) =>
  carrier.holdings.routes[driver.id]
    .filter((item) => item.routeDay === day && item.JobID === JobID)
    .map(({ ItemArrive, ItemDepart }) => [timeOf(ItemArrive), timeOf(ItemDepart)])

async function stays(week: Week, minutes: number): Promise<Span> {
  const came = Date.now()
  await passes(week, minutes * MINUTE)
  return [came, Date.now()]
}

async function begins(week: Week): Promise<void> {
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 10 * MINUTE)
}

/** He is home again. The carrier has these visits of the place, right to three minutes. */
async function isHeld(week: Week, visits: [Known, ...Span[]][]): Promise<void> {
  await drivesTo(week, beside(HOME, -5000))
  await rests(week)
  const off = visits.map(([place, ...spans]) => ({
    JobName: place.JobName,
    minutes: heldOf(week, place).map((times, line) =>
      times.map((time, end) => (spans[line] ? Math.round((time - spans[line][end]) / MINUTE) : time)),
    ),
  }))
  const isOff = off.some(({ minutes }) => minutes.flat().some((count) => Math.abs(count) > 3))
  expect(isOff ? JSON.stringify(off) : '').toBe('')
}

isEach('who stands once for two customers in one building has been at both (%s)', async (edition) => {
  const week = await dayIn(edition)
  const [customer] = placesOf(edition)
  const neighbour = neighbourAt(customer.door)
  sendsHim(week, neighbour, '08:00')
  await begins(week)
  await drivesTo(week, customer.door)
  const both = await stays(week, 30)
  await isHeld(week, [
    [customer, both],
    [neighbour, both],
  ])
})

isEach('who moves by 80 m to the next customer has been at each (%s)', async (edition) => {
  const week = await dayIn(edition)
  const [customer] = placesOf(edition)
  const neighbour = neighbourAt(northOf(customer, 80))
  sendsHim(week, neighbour, '08:30')
  await begins(week)
  await drivesTo(week, customer.door)
  const first = await stays(week, 30)
  await drivesTo(week, neighbour.door)
  const second = await stays(week, 20)
  await isHeld(week, [
    [customer, first],
    [neighbour, second],
  ])
})

isEach('who fuels beside a later customer has been there when he unloads (%s)', async (edition) => {
  const week = await dayIn(edition)
  const [first, second] = placesOf(edition)
  await begins(week)
  await drivesTo(week, northOf(second, 200))
  await passes(week, 10 * MINUTE)
  await drivesTo(week, first.door)
  const one = await stays(week, 20)
  await drivesTo(week, second.door)
  const other = await stays(week, 30)
  await isHeld(week, [
    [first, one],
    [second, other],
  ])
})

isEach(
  'of a customer whom the office enters after he had halted there, the real visit counts (%s)',
  async (edition) => {
    const week = await dayIn(edition)
    const [first, , , late] = placesOf(edition)
    await begins(week)
    await drivesTo(week, late.door)
    await passes(week, 6 * MINUTE)
    await drivesTo(week, first.door)
    const one = await stays(week, 20)
    sendsHim(week, late, '11:00')
    await passes(week, 5 * MINUTE)
    one[1] = Date.now()
    await drivesTo(week, late.door)
    const other = await stays(week, 30)
    await isHeld(week, [
      [first, one],
      [late, other],
    ])
  },
)

const FORGETFUL = EDITIONS.flatMap((edition) => [
  { edition, duty: OFF_DUTY, colleague: 0 } as const,
  { edition, duty: SLEEPER, colleague: 0 } as const,
  { edition, duty: SLEEPER, colleague: 11 } as const,
])

test.each(FORGETFUL)(
  'who drives off as resting came and left when he did (%o)',
  async ({ edition, duty, colleague }) => {
    const week = await dayIn(edition)
    const { routeData } = await import('../../src/records/route/routeData.ts')
    Object.assign(routeData, { routeCoDriverID: colleague })
    const [first, second] = placesOf(edition)
    await week.app.setCurrentDuty(duty)
    await passes(week, 7 * MINUTE)
    const visits: [Known, Span][] = []
    for (const place of [first, second]) {
      await drivesTo(week, place.door)
      visits.push([place, await stays(week, 20)])
    }
    await isHeld(week, visits)
  },
)

isEach(
  'the office deletes the first of two visits to one address: the second keeps its times (%s)',
  async (edition) => {
    const week = await dayIn(edition)
    const [first] = placesOf(edition)
    sendsHim(week, first, '11:00')
    await begins(week)
    await comesTo(week, first)
    await passes(week, 20 * MINUTE)
    await drivesTo(week, HOME)
    await drivesTo(week, first.door)
    const second = await stays(week, 20)
    takesOff(
      week,
      errandsOf(week, todayMidnight()).filter(({ place }) => place.JobID === first.JobID),
    )
    await passes(week, 5 * MINUTE)
    second[1] = Date.now()
    await isHeld(week, [[first, second]])
  },
)

isEach(
  'who stands nearer to the wrong door says that he is not there, and it was the other one (%s)',
  async (edition) => {
    const week = await dayIn(edition)
    const [customer] = placesOf(edition)
    const neighbour = neighbourAt(northOf(customer, 150))
    sendsHim(week, neighbour, '07:00')
    await begins(week)
    await drivesTo(week, northOf(customer, 90))
    const visit = await stays(week, 10)
    expect(await taps(week, 'undo', neighbour)).toBe(true)
    await passes(week, 20 * MINUTE)
    visit[1] = Date.now()
    await drivesTo(week, northOf(customer, 4000))
    await drivesTo(week, neighbour.door)
    const later = await stays(week, 20)
    await isHeld(week, [
      [customer, visit],
      [neighbour, later],
    ])
  },
)

isEach(
  "who brings tomorrow's load today has been there, and who eats beside it hasn't (%s)",
  async (edition) => {
    const week = await dayIn(edition)
    const [first, , , early, later] = placesOf(edition)
    const today = todayMidnight()
    const tomorrow = dayDelta(today, 1)
    enters(week, [
      { day: tomorrow, place: early, due: '09:00' },
      { day: tomorrow, place: later, due: '10:00' },
    ])
    await begins(week)
    await drivesTo(week, first.door)
    await stays(week, 20)
    await drivesTo(week, early.door)
    const visit = await stays(week, 20)
    await drivesTo(week, northOf(later, 160))
    await stays(week, 30)
    await drivesTo(week, HOME)
    await awakeOverMidnight(week)
    await isHeld(week, [[early, visit], [later]])
  },
)

isEach('who sleeps where he is due again in the morning has a visit of each day (%s)', async (edition) => {
  const week = await dayIn(edition)
  const [first] = placesOf(edition)
  const today = todayMidnight()
  enters(week, [{ day: dayDelta(today, 1), place: first, due: '07:00' }])
  await begins(week)
  await drivesTo(week, first.door)
  const evening = await stays(week, 30)
  await week.app.setCurrentDuty(OFF_DUTY)
  await awakeOverMidnight(week)
  await sleepsUntil(week, dayDelta(today, 1) + 7 * HOUR)
  await week.app.setCurrentDuty(ON_DUTY)
  const morning = await stays(week, 40)
  await isHeld(week, [[first, morning]])
  const [[came, left]] = heldOf(week, first, today)
  expect(Math.abs(came - evening[0])).toBeLessThan(3 * MINUTE)
  expect(left).toBeLessThanOrEqual(morning[0] + MINUTE)
})

test('a farm driver who starts at the plant has been there when he unloads', async () => {
  const week = await dayIn('farms')
  const [first, second] = placesOf('farms')
  const plant = placeAt(52, HOME, CUSTOMER)
  sendsHim(week, plant, '10:00')
  await begins(week)
  const visits: [Known, Span][] = []
  for (const place of [first, second, plant]) {
    await drivesTo(week, place.door)
    visits.push([place, await stays(week, 20)])
  }
  await isHeld(week, visits)
})

const WORDS = EDITIONS.flatMap((edition) => [false, true].map((isSaid) => ({ edition, isSaid })))

test.each(WORDS)(
  'who signs out in his yard has left it, unless he signs in again there (%o)',
  async ({ edition, isSaid }) => {
    const week = await dayIn(edition)
    const [first] = placesOf(edition)
    const yard = { ...TERMINAL, JobID: 53, door: northOf(first, 4000) }
    Object.assign(yard, { JobLat: yard.door.lat, JobLon: yard.door.lon })
    sendsHim(week, yard, '10:00')
    await begins(week)
    await drivesTo(week, first.door)
    const one = await stays(week, 20)
    // He taps "Arrive" at the red light before it.
    await (isSaid ? comesToAfterTap(week, yard, 400) : drivesTo(week, yard.door))
    const other = await stays(week, 10)
    await signsOut(week)
    const [[, left]] = heldOf(week, yard)
    expect(Math.abs(left - other[1])).toBeLessThan(MINUTE)
    await passes(week, 5 * MINUTE)
    await signsIn(week)
    await passes(week, 15 * MINUTE)
    other[1] = Date.now()
    await isHeld(week, [
      [first, one],
      [yard, other],
    ])
  },
)

isEach(
  '"Arrive" in a hall ends when he leaves, also where the address has no position (%s)',
  async (edition) => {
    const week = await dayIn(edition)
    const [first] = placesOf(edition)
    const hall = placeAt(54, northOf(first, 4000), CUSTOMER, { lat: 0, lon: 0 })
    sendsHim(week, hall, '07:00')
    await begins(week)
    week.app.phone.position.trouble = 'no fix'
    await drivesTo(week, hall.door)
    const visit = await stays(week, 1)
    expect(await taps(week, 'arrive', hall)).toBe(true)
    await passes(week, 10 * MINUTE)
    week.app.phone.position.trouble = undefined
    await passes(week, 20 * MINUTE)
    visit[1] = Date.now()
    await isHeld(week, [[hall, visit]])
  },
)
