import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { DAY_UNIX, HOUR, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { type Asset, referenceLists } from '../../records/carrier/referenceLists.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { begunDays } from '../../records/log/begunDays.ts'
import { routeData } from '../../records/route/routeData.ts'
import { setConfigID } from '../settings.ts'
import { setPeopleID } from '../signIn.ts'
import { leftWith } from './odometerReadings.ts'
import {
  beginOdometers,
  countTo,
  doesEngineCount,
  followEngine,
  joinOdometers,
  setOdometers,
} from './routeOdometers.ts'
import { replaceIDsInRoute, takeTruck } from './routeVehicle.ts'
import { noteRide, trucksListed } from './whoseEngine.ts'

const VIN = '1XKYDP9X1KJ253118'
const NOON = Date.parse('2026-06-10T12:00')

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  onTestFinished(() => void vi.useRealTimers())
  resetRecords()
  Object.assign(routeData, { routeTractorID: 41, driverEnteredVin: VIN })
  obdData.lastVIN = VIN
})

/** Once a second. */
function tells(miles: number, seconds = 1, isApart = false): void {
  for (let left = seconds; left > 0; left--) {
    followEngine(miles, { isApart })
    vi.advanceTimersByTime(SECOND)
  }
}

type Telling = [miles: number, seconds?: number, isApart?: boolean]

test.each<{ engine: string; told: Telling[]; odometers: number[] }>([
  { engine: 'counts on', told: [[412_000], [412_002]], odometers: [412_000, 412_002] },
  { engine: 'slips for some seconds', told: [[412_000], [412_001], [3, 5]], odometers: [412_000, 412_001] },
  { engine: 'slips upwards', told: [[412_000], [999_999, 5], [412_002]], odometers: [412_000, 412_002] },
  { engine: 'tells less than the route knew', told: [[88_000, 40], [88_001]], odometers: [88_000, 88_001] },
  {
    engine: 'gets another dashboard on the way',
    told: [[412_000], [412_040], [88_000], [88_001]],
    odometers: [87_960, 88_001],
  },
  {
    engine: 'has a new device on the way, which counts 65 miles less,',
    told: [[412_000], [412_040], [411_975], [411_976]],
    odometers: [411_935, 411_976],
  },
  {
    engine: 'stands beside his truck',
    told: [[412_000], [412_001], [88_000, 600], [88_020, 600]],
    odometers: [412_000, 412_001],
  },
  {
    engine: 'is driven off by somebody else',
    told: [[412_000], [88_000, 1, true], [88_001, 1, true]],
    odometers: [412_000, 412_000],
  },
  { engine: 'is 100 miles behind', told: [[411_900, 5]], odometers: [412_000, 412_000] },
  { engine: 'tells nothing yet', told: [[0]], odometers: [412_000, 412_000] },
])('an engine that $engine leaves $odometers', ({ told, odometers }) => {
  setOdometers({ routeODStart: 412_000, routeODEnd: 412_000 })
  for (const telling of told) tells(...telling)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

test.each([
  {
    engine: 'has counted more',
    told: [412_000],
    tells: 412_012,
    corrects: { since: NOON, counted: 412_010, begin: 412_012, least: 412_000, isUnheard: true },
  },
  {
    engine: 'is heard for the first time',
    told: [],
    tells: 412_012,
    corrects: { since: 0, counted: 412_010, begin: 412_012, least: 0, isUnheard: true },
  },
  {
    engine: 'has counted less than the phone',
    told: [412_000],
    tells: 412_008,
    corrects: { since: NOON, counted: 412_010, begin: 412_008, least: 412_000, isUnheard: false },
  },
  {
    engine: 'has counted less, and slipped before',
    told: [412_000, 999_999],
    tells: 412_008,
    corrects: { since: NOON, counted: 412_010, begin: 412_008, least: 412_000, isUnheard: false },
  },
])('after the phone has counted 10 miles, an engine that $engine corrects the log', (engine) => {
  setOdometers({ routeODStart: 412_000, routeODEnd: 412_000 })
  for (const miles of engine.told) followEngine(miles)
  setOdometers({ routeODEnd: 412_010 })
  vi.advanceTimersByTime(HOUR)
  expect(followEngine(engine.tells)).toEqual(engine.corrects)
  expect(followEngine(engine.tells + 1)).toBeUndefined()
})

test.each([
  { when: 'the first reading was too low', before: {}, told: [[1], [412_000], [412_001]] as Telling[] },
  {
    when: 'the app ended while nonsense was believed',
    before: { routeODStart: 3, routeODEnd: 412_000 },
    told: [[412_000], [412_001]] as Telling[],
  },
])('a day begins with an odometer that its last one bears out, when $when', ({ before, told }) => {
  Object.assign(routeData, { RouteID: 4710, ...before })
  for (const telling of told) tells(...telling)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([412_000, 412_001])
})

test('an engine goes on from its own last reading, though the phone has counted a way in another car meanwhile', () => {
  setOdometers({ routeODStart: 256_389, routeODEnd: 256_389 })
  for (const miles of [256_389, 256_465]) followEngine(miles)
  setOdometers({ routeODEnd: 256_531 })
  vi.advanceTimersByTime(HOUR)
  for (const miles of [256_465, 256_466]) followEngine(miles)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_389, 256_466])
})

test('a truck that another drives by night ends its day where he left it, and begins the next where he finds it', () => {
  const monday = todayMidnight()
  begunDays.lastDayBegun = monday
  setOdometers({ routeODStart: 256_389, routeODEnd: 256_389 })
  for (const miles of [256_389, 256_410]) followEngine(miles)
  takeTruck(43)
  setOdometers({ routeODStart: 187_267, routeODEnd: 187_278 })
  takeTruck(41)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_389, 256_410])

  vi.advanceTimersByTime(18 * HOUR)
  begunDays.lastDayBegun = todayMidnight()
  beginOdometers()
  followEngine(256_720)
  expect([leftWith(41, monday), routeData.routeODStart, routeData.routeODEnd]).toEqual([
    256_410, 256_720, 256_720,
  ])
  takeTruck(43)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([187_278, 187_278])

  vi.advanceTimersByTime(15 * DAY_UNIX)
  setOdometers({ routeODEnd: 187_300 })
  expect(leftWith(41, monday)).toBeUndefined()
})

test('two drivers of one phone and one truck have each his own day, and the phone knows where it stands', () => {
  setPeopleID(1)
  setOdometers({ routeODStart: 256_389, routeODEnd: 256_410 })
  setPeopleID(2)
  Object.assign(routeData, { routeTractorID: 0, routeODStart: null, routeODEnd: null })
  // A route that is new to the phone has no odometer yet.
  takeTruck(41)
  takeTruck(43)
  takeTruck(41)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_410, 256_410])
  setOdometers({ routeODEnd: 256_450 })
  expect(leftWith(41, todayMidnight())).toBe(256_450)
  setPeopleID(1)
  expect(leftWith(41, todayMidnight())).toBe(256_410)
})

test.each([
  { yesterday: [256_389, 256_410], today: 256_410 },
  { yesterday: [256_389, null], today: 256_389 },
])('a day begins with $today after $yesterday', ({ yesterday: [routeODStart, routeODEnd], today }) => {
  setOdometers({ routeODStart, routeODEnd })
  beginOdometers()
  expect(routeData.routeODStart).toBe(today)
})

test.each([
  { rule: 'the older rule', allows: 1, entered: [5000, 5210], begins: 5210 },
  { rule: 'the older rule, and forgot the last one', allows: 1, entered: [5000, null], begins: 5000 },
  { rule: 'the older rule until yesterday', allows: 0, entered: [5000, 5210], begins: null },
])('who enters odometers himself by $rule begins his day with $begins', ({ allows, entered, begins }) => {
  setConfigID('ALLOW_DRIVE_UPDATE', allows)
  const [startOdometerAOBRD, endOdometerAOBRD] = entered
  setOdometers({ startOdometerAOBRD, endOdometerAOBRD })
  beginOdometers()
  expect(routeData.startOdometerAOBRD).toBe(begins)
})

test.each([
  { miles: 256_400, odometers: [256_389, 256_400] },
  { miles: 256_380, odometers: [256_380, 256_380] },
])('a truck that stands at $miles after all leaves $odometers', ({ miles, odometers }) => {
  setOdometers({ routeODStart: 256_389, routeODEnd: 256_410 })
  countTo(miles)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

test('a truck that he has driven before he named it keeps the odometer with which his day began', () => {
  Object.assign(routeData, { routeTractorID: 0, routeODStart: 256_389, routeODEnd: 256_400 })
  takeTruck(41)
  setOdometers({ routeODEnd: 256_410 })
  for (const truck of [43, 41]) takeTruck(truck)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_389, 256_410])
})

test('the engine of the truck that he has left tells nothing of his next one', () => {
  Object.assign(routeData, { driverEnteredVin: '' })
  Object.assign(obdData, { lastVIN: '', lastOBDLinkSN: 'SN42' })
  setOdometers({ routeODStart: 256_400, routeODEnd: 256_400 })
  followEngine(256_401)
  noteRide()
  takeTruck(43)
  followEngine(256_402)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([0, 0])
})

test('the phone counts the way once the engine is silent, or the truck is another one', () => {
  followEngine(412_000)
  expect(doesEngineCount()).toBe(true)
  vi.advanceTimersByTime(HOUR)
  expect(doesEngineCount()).toBe(false)
  followEngine(412_001)
  takeTruck(43)
  expect(doesEngineCount()).toBe(false)
})

test('a device is known by its truck, though others have driven that 2,000 miles since he had it last week', () => {
  referenceLists.assetList = [{ ID: 43, FI: 'SN43' }] as Asset[]
  takeTruck(43)
  setOdometers({ routeODStart: 187_278, routeODEnd: 187_278 })
  takeTruck(41)
  vi.advanceTimersByTime(7 * DAY_UNIX)
  expect(trucksListed({ serial: 'SN43', vin: '', miles: 189_278 })).toEqual([43])
})

test('a truck that was made on the phone keeps its odometers when the carrier gives it an id', () => {
  setOdometers({ routeODStart: 256_389, routeODEnd: 256_389 })
  for (const miles of [256_389, 256_410]) followEngine(miles)
  replaceIDsInRoute((id) => (id === 41 ? 77 : id))
  followEngine(256_411)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_389, 256_411])
})

test('an engine that is heard after the phone has counted from 0 is believed at once', () => {
  setOdometers({ routeODStart: 1, routeODEnd: 26 })
  followEngine(412_000)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([411_975, 412_000])
})

test('who has ridden to his truck in another car at work begins his day with the odometer of his truck', () => {
  setOdometers({ routeODStart: 256_398, routeODEnd: 256_398 })
  setOdometers({ routeODEnd: 256_401 })
  followEngine(256_398)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([256_398, 256_398])
})

test('a truck that others have driven since its engine was heard last keeps the first odometer of the day', () => {
  setOdometers({ routeODStart: 412_000, routeODEnd: 412_000 })
  for (const miles of [412_000, 412_010]) followEngine(miles)
  vi.advanceTimersByTime(5 * HOUR)
  followEngine(412_290)
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual([412_000, 412_290])
})

/** Each with the odometers that it tells while the phone rides along. */
type Rides = [serial: string, ...told: number[]][]

test.each<{ when: string; rides: Rides; daysOff?: number; odometers: number[] }>([
  {
    when: 'he has driven another truck meanwhile without naming it',
    rides: [
      ['SN42', 256_400, 256_401],
      ['SN77', 116_945, 116_946, 116_947],
      ['SN42', 256_430],
    ],
    odometers: [256_400, 256_430],
  },
  {
    when: 'he has driven one meanwhile that has run farther',
    rides: [
      ['SN42', 256_400, 256_402],
      ['SN77', 259_000, 259_001, 259_002],
      ['SN42', 256_402, 256_403],
    ],
    odometers: [256_400, 256_403],
  },
  {
    when: 'the truck has got a new device, and run 1,200 miles since',
    rides: [
      ['SN42', 256_400, 256_401],
      ['SN99', 257_600, 257_601, 257_602],
    ],
    daysOff: 3,
    odometers: [257_601, 257_602],
  },
  {
    when: 'others have driven it 2,000 miles in his days off',
    rides: [
      ['SN42', 256_400, 256_401],
      ['SN42', 258_401, 258_402, 258_403],
    ],
    odometers: [258_400, 258_403],
  },
  {
    when: 'others have driven it 2,000 miles in his three weeks off',
    rides: [
      ['SN42', 256_400, 256_401],
      ['SN42', 258_401, 258_402, 258_403],
    ],
    daysOff: 21,
    odometers: [258_401, 258_403],
  },
])("his truck's engine is believed, though $when", ({ rides, daysOff = 0, odometers }) => {
  Object.assign(routeData, { driverEnteredVin: '' })
  setOdometers({ routeODStart: 256_400, routeODEnd: 256_400 })
  for (const [lastOBDLinkSN, ...told] of rides) {
    vi.advanceTimersByTime(daysOff * DAY_UNIX)
    if (daysOff) beginOdometers()
    Object.assign(obdData, { lastVIN: '', lastOBDLinkSN })
    for (const miles of told) {
      followEngine(miles)
      noteRide()
    }
  }
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(odometers)
})

test('before the route is known, the day has no first odometer; then it has the first that was read', () => {
  for (const miles of [-1, 412_000]) followEngine(miles)
  expect(routeData.routeODStart).toBeNull()
  Object.assign(routeData, { RouteID: 4710 })
  for (const miles of [412_001, 412_002]) followEngine(miles)
  expect(routeData.routeODStart).toBe(412_000)
})

test.each([
  { phone: 'has counted from 0 without its engine', before: [0, 26], after: [0, 26] },
  { phone: 'knows nothing yet', before: [null, null], after: [116_945, null] },
  { phone: 'has driven on', before: [116_950, 117_000], last: 116_960, after: [116_945, 117_000] },
  { phone: 'is behind', before: [116_950, 116_960], last: 117_000, after: [116_945, 117_000] },
  {
    phone: 'alone knows the first one',
    before: [116_950, 116_960],
    first: null,
    last: 117_000,
    after: [116_950, 117_000],
  },
])("the carrier's odometers, where the phone $phone", ({ before, first = 116_945, last, after }) => {
  const [routeODStart, routeODEnd] = before
  setOdometers({ routeODStart, routeODEnd })
  joinOdometers({ routeODStart: first, routeODEnd: last })
  expect([routeData.routeODStart, routeData.routeODEnd]).toEqual(after)
})
