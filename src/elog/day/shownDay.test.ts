/*
 * Runs the shown day, the list of days to certify, the driver's events and the naming of places
 * against an emptied phone with a set clock. Rows go in through `changeDay`, and the tests then
 * look at what `eLogData`, `certification` or a fresh read of the day holds. Driver, build and
 * settings are state shared by the modules, so a test sets them before the step that depends on
 * them. `DAY` has to be today by the set clock, because several rules count back from today.
 */
import { beforeEach, expect, test } from 'vitest'
import { emptyPhone } from '../../../sim/phone/emptyPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { setConfigID } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { build, buildOf } from '../../core/build.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { addCity } from '../../places/cityCache.ts'
import { certification } from '../../records/log/certification.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { lockElog } from '../certification.ts'
import { changeDay, logChanged, NO_CHANGE, readDay } from '../changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../events/eldEvents.ts'
import { at, DAY, rowsOf } from '../testing/testLog.ts'
import { getCertEventsForDate, getEventsForDate } from './dayEvents.ts'
import { missingCerts } from './missingCerts.ts'
import { planPlaces, updatePendingLocations } from './pendingLocations.ts'
import { followShownDay, setCurrentLogDate, trackMissing } from './shownDay.ts'

const YESTERDAY = dayDelta(DAY, -1)

let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2026-06-10T12:00')
  await emptyPhone()
})

/**
 * The plan ignores the rows that are there and just inserts, so repeated calls for a day add up.
 */
const add = (text: string, day = DAY) => changeDay(day, () => ({ ...NO_CHANGE, inserts: rowsOf(text, day) }))
const shown = () => eLogData.items.map(({ status }) => status)

test('the shown day follows its rows, the driver and the driver’s choice', async () => {
  await add('off 0-6, on 6-12')
  await add('sleep 0-24', YESTERDAY)
  followShownDay()
  await setCurrentLogDate(DAY)
  expect(shown()).toEqual([0, 3])

  // The day isn't chosen again after this, so the drive can get into the view only because the
  // view follows the log.
  await add('drive 12-13')
  await readDay(DAY)
  expect(shown()).toEqual([0, 3, 2])

  // A time within the day will do: 10 o'clock is brought back to the start of that day.
  await setCurrentLogDate(at('10', YESTERDAY))
  expect([eLogData.currentLogDate, shown()]).toEqual([YESTERDAY, [1]])

  setPeopleID(8)
  await readDay(DAY)
  expect(shown()).toEqual([])
})

test('today’s violations stay at hand while another day is shown', async () => {
  await add('violation 8-9')
  followShownDay()
  await setCurrentLogDate(YESTERDAY)
  expect(eLogData.violations).toHaveLength(0)
  expect(eLogData.currentDayViolations).toHaveLength(1)

  // The next line looks without waiting for a read, so the former driver's violations have to go
  // as soon as the driver changes.
  setPeopleID(8)
  expect(eLogData.currentDayViolations).toHaveLength(0)
})

test('duties of an oil-field carrier get their note once', async () => {
  Object.assign(build, buildOf({ ogm: 1 }))
  const inserts = rowsOf('drive 6-8').map((row) => ({ ...row, reason: 'mud' }))
  await changeDay(DAY, () => ({ ...NO_CHANGE, inserts }), { asGiven: true })
  followShownDay()
  const changes: number[] = []
  // Listening starts after the insert, so that the list holds just the changes that showing the
  // day sets off.
  logChanged.on(({ day }) => changes.push(day))

  await setCurrentLogDate(DAY)
  // `noteOilField` starts its change without waiting for it, so the note may not be there yet when
  // `setCurrentLogDate` is done.
  await time.settled()
  expect(eLogData.items).toMatchObject([
    { reason: '|Vehicles used in oil and gas field operations 395.1(d)(1)| mud' },
  ])
  // The note itself changes the log, and the day is looked at again. A single change shows that
  // the second look finds nothing lacking and the two don't chase each other.
  expect(changes).toEqual([DAY])
})

test('a day whose track the phone lacks asks for it', async () => {
  const asked: number[] = []
  trackMissing.on(({ day }) => asked.push(day))
  await setCurrentLogDate(YESTERDAY)
  expect(asked).toEqual([YESTERDAY])
})

// Day -15 lies before the days looked at, -1 is certified and today isn't over. With 2 days of
// grace, days count that are earlier than -2, so -2 itself drops out. The days from -13 to -4 have
// no rows and aren't offered.
test.each([
  { grace: 0, days: [-14, -3, -2] },
  { grace: 2, days: [-14, -3] },
  // The carrier asks for no certifications.
  { grace: 15, days: [] },
])('with $grace days to certify, a driver is reminded of the right ones', async ({ grace, days }) => {
  for (const back of [-15, -14, -3, -2, -1, 0]) await add('off 0-24', dayDelta(DAY, back))
  await lockElog(YESTERDAY)
  setConfigID('DAYS_CERT_REQ', grace)
  await missingCerts()
  expect(certification.certDayList).toEqual(days.map((back) => dayDelta(DAY, back)))
})

test('an officer reads the driver’s own events, without the app’s notes', async () => {
  await saveEldEdits("Certifying Log for 06/10/2026 (E1) 'x'")
  await saveEldEdits('Signature sent', { type: AUDIT_NOTE })
  await saveEldEdits('Another driver’s', { peopleID: 8 })
  // The match also demands a single event: the app's note and driver 8's event must be missing.
  // The bracketed code and the quotes are gone from the text.
  expect(await getEventsForDate(DAY)).toMatchObject([{ msg: 'Certifying Log for 06/10/2026 x' }])
  expect(await getCertEventsForDate(DAY)).toMatchObject([{ assetId: 0 }])
  expect(await getEventsForDate(YESTERDAY)).toEqual([])
})

test('a row is written again only when its place has a better name', () => {
  const [named, pending] = rowsOf('off 0-6, on 6-8').map((row) => ({ ...row, citydist: null }))
  const place = { direction: 'Tulsa, OK -- 5 Miles S', city: 'Tulsa', state: 'OK' }
  const found = [named, pending].map((row) => ({ row, place }))
  const first = planPlaces([named], found).updates
  expect(first).toMatchObject([{ citydist: place.direction, city: null }])
  // A second pass with the same answer changes nothing, so the rows aren't written over and over.
  expect(planPlaces(first, found).updates).toEqual([])

  const city = 'Pending location from cloud (Owasso)'
  // A town that is still pending is replaced itself, while the first row got the text in
  // `citydist` and kept its null city. A row whose `lat` has changed since the question is left
  // alone.
  expect(planPlaces([{ ...pending, city }], found).updates).toMatchObject([{ city: 'Tulsa' }])
  expect(planPlaces([{ ...named, lat: '41.2' }], found).updates).toEqual([])
})

// The limit of 150 is inclusive, so one more row is enough to hold the lookup back.
test.each([
  { waiting: 150, isNamed: true },
  { waiting: 151, isNamed: false },
])(
  'with $waiting rows on their way to the server, places are looked up: $isNamed',
  async ({ waiting, isNamed }) => {
    const rows = Array.from({ length: waiting }, (_, index) => ({
      ...rowsOf('on 8-9')[0],
      starttime: at('8') + index,
      lat: '36.1',
      lon: '-95.9',
    }))
    await changeDay(DAY, () => ({ ...NO_CHANGE, inserts: rows }))
    setConfigID('USE_CITY_CACHE', 1)
    // The town lies at the very position of the rows, so the cache can name them.
    await addCity({ city: 'Tulsa', state: 'OK', lat: 36.1, lon: -95.9, country: 'US' })

    await updatePendingLocations()
    // One run takes 50 rows at most, so even where places are looked up, just some of the 150 have
    // a name.
    expect((await readDay(DAY)).some(({ citydist }) => citydist?.startsWith('Tulsa, OK -- '))).toBe(isNamed)
  },
)
