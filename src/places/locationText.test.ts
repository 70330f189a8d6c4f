/*
 * Checks how a position becomes a location text by way of the last answer, the learnt cities, the
 * server and the built-in table. Each test begins with a fresh phone whose server names Tulsa,
 * then may swap in another place or silence. `asked` collects the latitudes that the server was
 * asked for. Since the last sure answer is kept, a second look-up reaches the later sources only
 * after a move of 0.1 miles or more, or a change of unit.
 */
import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { db } from '../config/db.ts'
import { setConfigID } from '../config/settings.ts'
import { setPeopleID } from '../config/signIn.ts'
import { DAY_UNIX } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { clearCities } from './cityCache.ts'
import { updateCitiesFromServer } from './cityServer.ts'
import { nameLocation, nearestInTable } from './locationText.ts'

const TULSA = { CITY: 'Tulsa', STATE: 'OK', LAT: 36.154, LON: -95.993, COUNTRY: 'US' }
const PASSED = { RESULT: 'SUCCESS', KEYSTATUS: 'PASS' }
/**
 * One mile in degrees of latitude: 5 miles are about 0.072 degrees. It doesn't fit longitudes,
 * whose degrees shrink towards the poles.
 */
const MILE = 1 / 69.0976

let phone = simulatedPhone()
let asked: number[]

beforeEach(async () => {
  phone = await emptyPhone(-1)
  setConfigID('METRIC', 0)
  asked = []
  serverNames(TULSA)
})

/**
 * Answers every request with the same place, whatever position was sent, so a test must pick
 * positions that suit the place.
 */
function serverNames(place: object): void {
  phone.http.server = (_url, body) => {
    asked.push((body as { LAT: number }).LAT)
    return JSON.stringify({ ...PASSED, ...place })
  }
}

const north = (miles: number) => nameLocation(TULSA.LAT + miles * MILE, TULSA.LON)

test("the server names the place, in the driver's unit", async () => {
  expect(await north(5)).toEqual({ direction: 'Tulsa, OK -- 5 Miles S', city: 'Tulsa', state: 'OK' })
  // The truck stands still here, yet the kept answer is passed over because its unit no longer
  // matches. Otherwise the text would still say miles.
  setConfigID('METRIC', 1)
  expect((await north(5)).direction).toBe('Tulsa, OK -- 8 KM S')
  expect((await north(-5)).direction).toBe('Tulsa, OK -- 8 KM N')
})

test('a truck that has hardly moved costs no question', async () => {
  await north(5)
  await north(5.05)
  expect(asked).toHaveLength(1)
  // Measured from 5, where the kept answer was found: reusing it at 5.05 didn't move that point.
  // Slow creeping therefore adds up to a new question.
  await north(5.2)
  expect(asked).toHaveLength(2)
})

test('a missing position has no place', async () => {
  expect(await nameLocation(0, 0)).toMatchObject({ direction: '* Unidentified Location', city: '' })
  expect(asked).toEqual([])
})

// In the third case the apostrophe is stripped from the name, which leaves it empty, so the whole
// reply is dropped.
test.each([
  { reply: 'no answer', server: () => undefined },
  { reply: 'a login page', server: () => '<html></html>' },
  { reply: 'no city', server: () => JSON.stringify({ ...PASSED, ...TULSA, CITY: "'" }) },
  { reply: 'no name', server: () => JSON.stringify({ ...PASSED, ...TULSA, CITY: {} }) },
])('after $reply the built-in table names the place', async ({ server }) => {
  phone.http.server = server
  // The table may place Tulsa slightly elsewhere than the server does, hence 0 or 1.
  expect((await north(0)).direction).toMatch(/^Tulsa, OK -- [01] Miles/)
})

test('far from any place the text waits for the server, which is asked again', async () => {
  phone.http.server = () => undefined
  expect((await nameLocation(58.5, -100)).direction).toMatch(
    /^Pending location from cloud \(.+ -- \d+ Miles [NSEW]+\)$/,
  )

  serverNames({ ...TULSA, LAT: 58.5, LON: -100.01, CITY: 'Tadoule', STATE: 'MB', COUNTRY: 'CA' })
  // The same position is asked again at once, which works because a pending text is never kept as
  // the last answer.
  expect((await nameLocation(58.5, -100)).city).toBe('Tadoule')
})

test('places that the server has named serve without it, on their side of the border only', async () => {
  setConfigID('USE_CITY_CACHE', 1)
  serverNames({ CITY: 'Sarnia', STATE: 'ON', LAT: 42.975, LON: -82.405, COUNTRY: 'CA' })
  await nameLocation(42.975, -82.39)
  phone.http.server = () => undefined
  // About 1.3 miles from Sarnia, within the 3 that let a learnt city answer before the server.
  expect((await nameLocation(42.96, -82.39)).city).toBe('Sarnia')
  // Sarnia is only about 1.8 miles away, but it is skipped as Canadian, and the table answers.
  expect((await nameLocation(42.975, -82.44)).state).toBe('MI')

  await clearCities()
  // The last answer belongs to the position across the border, miles away, so it can't hide a city
  // left in memory.
  expect((await nameLocation(42.96, -82.39)).city).not.toBe('Sarnia')
  expect(await db.read('SELECT city FROM citylocation')).toEqual([])
})

test('without the server a named place nearer than any of the table counts, also from farther away', async () => {
  setConfigID('USE_CITY_CACHE', 1)
  serverNames({ ...TULSA, LAT: 58.5, LON: -100, CITY: 'Tadoule', STATE: 'MB', COUNTRY: 'CA' })
  await nameLocation(58.5, -100)
  phone.http.server = () => undefined
  // At 5 miles the learnt city is too far to spare the server a question. Once that fails, it
  // competes with the table's place by distance.
  expect((await nameLocation(58.5 + 5 * MILE, -100)).direction).toBe('Tadoule, MB -- 5 Miles S')
})

test("the places of the last days' log are learnt once", async () => {
  setPeopleID(7)
  const row =
    'INSERT INTO elog (peopleid, status, logdate, city, state, lat, lon) VALUES (7, 3, ?, ?, ?, ?, ?)'
  const day = todayMidnight()
  await db.writeAll(row, [
    [day, 'Tulsa', 'OK', '36.1', '-96'],
    [day, 'Tulsa', 'OK', '36.2', '-96'],
    [day - 10 * DAY_UNIX, 'Reno', 'NV', '39.5', '-119.8'],
  ])
  // The first row teaches Tulsa. The second has another latitude but the same city and state, so
  // it isn't asked for; Reno's row is too old to be read.
  await updateCitiesFromServer()
  expect(asked).toHaveLength(1)
  expect(await db.read('SELECT city, state, country FROM citylocation')).toEqual([
    { city: 'Tulsa', state: 'OK', country: 'US' },
  ])
})

test('a border crossing is told by the nearest place', async () => {
  expect(await nearestInTable(45.5, -73.57)).toMatchObject({ country: 1, state: 'QC' })
  expect(await nearestInTable(36.15, -95.99)).toEqual({ country: 0, city: 'Tulsa', state: 'OK' })
})
