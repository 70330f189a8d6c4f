// Days that went wrong once, told step by step.
import { expect, test } from 'vitest'
import { SET_ARRIVAL } from '../../src/core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { newHandset } from '../restart/startApp.ts'
import { drivesTo, presses, taps } from './driver.ts'
import { placesOf } from './office.ts'
import { beside, HOME } from './roads.ts'
import { awakeOverMidnight, dayIn, plans, signsIn, signsOut, todaysStops } from './telling.ts'
import { EDITIONS, isKilled, passes, setNetwork, sleepsUntil } from './week.ts'

test('what he said of a stop that is listed elsewhere stays when he signs out and in again', async () => {
  const week = await dayIn('plain')
  const wrong = placesOf('plain')[2]
  await plans(week, wrong)
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, wrong.door)
  await taps(week, 'arrive', wrong)
  await passes(week, 12 * MINUTE)
  const said = todaysStops(week).at(-1)
  expect(said).toMatch(/elsewhere 06:\d\d-$/)

  await signsOut(week)
  await signsIn(week)
  await passes(week, 12 * MINUTE)
  expect(todaysStops(week).at(-1)).toBe(said)
  await drivesTo(week, HOME)
  await passes(week, 6 * MINUTE)
  expect(todaysStops(week).at(-1)).toMatch(new RegExp(`^${said}0\\d:\\d\\d$`))
})

test("yesterday's farms go with the office's plan, also when a colleague had the phone meanwhile", async () => {
  const week = await dayIn('farms')
  await awakeOverMidnight(week)
  expect(todaysStops(week)).toEqual(['Farm 1', 'Farm 2'])
  await signsOut(week)
  await signsIn(week, week.carrier.driver('Renee'))
  await signsOut(week)
  await signsIn(week)
  await plans(week, placesOf('farms')[4])
  expect(todaysStops(week)).toEqual(['Farm 5'])
})

test("what he said at yesterday's farm is true of the same one, when the office plans that", async () => {
  const week = await dayIn('farms')
  const wrong = placesOf('farms')[2]
  await plans(week, wrong)
  await awakeOverMidnight(week)
  await sleepsUntil(week, todayMidnight() + 7 * HOUR)
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, wrong.door)
  await taps(week, 'arrive', wrong)
  await passes(week, 10 * MINUTE)
  const said = todaysStops(week).at(-1)!
  expect(said).toMatch(/elsewhere 07:\d\d-$/)
  await plans(week, wrong)
  expect(todaysStops(week)).toEqual([said])
})

test('who says under a roof that he has arrived leaves when he leaves', async () => {
  const week = await dayIn('plain')
  const [customer] = placesOf('plain')
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, beside(customer.door, -3300))
  week.app.phone.position.trouble = 'no fix'
  await drivesTo(week, customer.door)
  await taps(week, 'arrive', customer)
  await passes(week, 10 * MINUTE)
  week.app.phone.position.trouble = undefined
  await passes(week, 20 * MINUTE)
  expect(todaysStops(week)[0]).toMatch(/^Customer 1 06:1\d-$/)
  await drivesTo(week, HOME)
  await passes(week, 6 * MINUTE)
  expect(todaysStops(week)[0]).toMatch(/^Customer 1 06:1\d-06:4\d$/)
})

test.each(EDITIONS)(
  'who is late over midnight (%s) still has his stop before him, and can say that he is there',
  async (edition) => {
    const week = await dayIn(edition)
    const today = todayMidnight()
    const [, , wrong, customer] = placesOf(edition)
    await plans(week, wrong, customer)
    const tomorrows = [{ place: placesOf(edition)[4], due: '10:00' }]
    week.carrier.plans(week.driver, dayDelta(today, 1), tomorrows, Date.now())
    await sleepsUntil(week, today + 23.5 * HOUR)
    await week.app.setCurrentDuty(ON_DUTY)
    await passes(week, 25 * MINUTE)
    await drivesTo(week, wrong.door)
    await passes(week, MINUTE)
    await taps(week, 'arrive', wrong)
    await passes(week, 10 * MINUTE)
    await taps(week, 'depart', wrong)
    await passes(week, MINUTE)
    await drivesTo(week, customer.door)
    await passes(week, 10 * MINUTE)
    await drivesTo(week, HOME)
    await passes(week, 6 * MINUTE)
    const { routes, received } = week.carrier.holdings
    const { RouteID } = routes[week.driver.id].find(({ routeDay }) => routeDay === today)!
    expect(received.departures).toMatchObject([{ ROUTEID: RouteID }])
    expect(todaysStops(week, today).slice(2)).toEqual([
      expect.stringMatching(/elsewhere 00:1\d-00:2\d$/),
      expect.stringMatching(/ 4 00:3\d-00:4\d$/),
    ])
  },
)

test('what his other phone saw of the stops stays when he comes back to the first', async () => {
  const week = await dayIn('plain')
  const [customer, , wrong] = placesOf('plain')
  await plans(week, wrong)
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, wrong.door)
  await taps(week, 'arrive', wrong)
  await passes(week, 7 * MINUTE)

  const first = week.handset
  week.handset = newHandset('second')
  await signsIn(week)
  await week.app.setCurrentDuty(ON_DUTY)
  for (const place of [customer.door, HOME]) {
    await drivesTo(week, place)
    await passes(week, 10 * MINUTE)
  }
  const seen = todaysStops(week)
  expect(seen).toEqual([
    expect.stringMatching(/^Customer 1 0\d:\d\d-0\d:\d\d$/),
    'Customer 2',
    expect.stringMatching(/elsewhere 0\d:\d\d-0\d:\d\d$/),
  ])

  week.handset = first
  await signsIn(week)
  await passes(week, 12 * MINUTE)
  expect(todaysStops(week)).toEqual(seen)
})

test('what he has tapped on the wrong line of one phone, he takes back on the other', async () => {
  const week = await dayIn('plain')
  const [first, second] = placesOf('plain')
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, first.door)
  await taps(week, 'arrive', second)
  await passes(week, 6 * MINUTE)

  week.handset = newHandset('second')
  await signsIn(week)
  await week.app.setCurrentDuty(ON_DUTY)
  expect(todaysStops(week)[1]).toMatch(/^Customer 2 06:/)
  await taps(week, 'undo', second)
  await passes(week, 12 * MINUTE)
  expect(todaysStops(week)[1]).toBe('Customer 2')
})

test('where he was late in the night, and is due again today, he is still to come after a restart', async () => {
  const week = await dayIn('plain')
  const [customer] = placesOf('plain')
  const midnight = dayDelta(todayMidnight(), 1)
  week.carrier.plans(week.driver, midnight, [{ place: customer, due: '10:00' }], Date.now())
  await sleepsUntil(week, midnight - 10 * MINUTE)
  await week.app.setCurrentDuty(ON_DUTY)
  await passes(week, 12 * MINUTE)
  await drivesTo(week, customer.door)
  await passes(week, 8 * MINUTE)
  expect(todaysStops(week)).toEqual(['Customer 1'])

  week.carrier.suffer({ kind: 'down', times: Number.POSITIVE_INFINITY })
  await drivesTo(week, HOME)
  await isKilled(week)
  week.carrier.suffer()
  await passes(week, 12 * MINUTE)
  expect(todaysStops(week)).toEqual(['Customer 1'])
})

test('what he has taken back stays so when the app is killed before the carrier hears it', async () => {
  const week = await dayIn('plain')
  const [first, second] = placesOf('plain')
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, first.door)
  await taps(week, 'arrive', second)
  await passes(week, 6 * MINUTE)
  expect(todaysStops(week)[1]).toMatch(/^Customer 2 06:/)

  setNetwork(week, false)
  await taps(week, 'undo', second)
  await isKilled(week)
  setNetwork(week, true)
  await passes(week, 12 * MINUTE)
  expect(todaysStops(week)[1]).toBe('Customer 2')
})

test('what he has taken back stays so when the carrier hears of his tap only then', async () => {
  const week = await dayIn('plain')
  const [first, second] = placesOf('plain')
  await week.app.setCurrentDuty(ON_DUTY)
  await drivesTo(week, first.door)
  week.carrier.suffer({ kind: 'slow', ms: 8 * SECOND, command: SET_ARRIVAL, times: 1 })
  await presses(week, 'arrive', second)
  await passes(week, 4 * SECOND)
  await presses(week, 'undo', second)
  await passes(week, 8 * SECOND)
  await isKilled(week)
  await passes(week, 12 * MINUTE)
  expect(todaysStops(week)[1]).toBe('Customer 2')
})

test.each(EDITIONS)(
  'who stands at a stop over two midnights (%s) has left it when he leaves it',
  async (edition) => {
    const week = await dayIn(edition)
    const today = todayMidnight()
    await week.app.setCurrentDuty(ON_DUTY)
    await drivesTo(week, placesOf(edition)[0].door)
    await passes(week, 10 * MINUTE)
    await awakeOverMidnight(week)
    await awakeOverMidnight(week)
    await sleepsUntil(week, dayDelta(today, 2) + 7 * HOUR)
    await drivesTo(week, HOME)
    await passes(week, 12 * MINUTE)
    // Each day has the farms of the day before: there, each has its own part of the visit.
    const days = [0, 1, 2].map((day) => todaysStops(week, dayDelta(today, day))[0]?.slice(-11))
    if (edition === 'farms') expect(days.join(' ')).toMatch(/^06:1\d-(00:0\d) \1-(00:0\d) \2-07:0\d$/)
    else expect(days[0]).toMatch(/^06:1\d-07:0\d$/)
  },
)
