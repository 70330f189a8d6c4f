import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { setConfigID } from '../../config/settings.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { at, DAY, row, rowsOf } from '../../elog/testing/testLog.ts'
import { saveGisPt } from '../../location/track/savePosition.ts'
import { knownCities } from '../../places/cityCache.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import {
  BY_DRIVER,
  DRIVING,
  INTERMEDIATE_LOG,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  RECORDED,
  SLEEPER,
} from '../../records/log/elogRow.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { column } from '../testing/wire.ts'
import { corrections, metersOf } from './corrections.ts'
import { fixLeapYear } from './leapDay.ts'
import { updateOdometerFromHistory } from './logFromHistory.ts'
import { savePowerCycle } from './powerCycle.ts'
import { readingOf } from './readings.ts'
import { placeable, processRelativeTimeStamps } from './relativeTimes.ts'
import { minutesOf, notes, recordAt, recordsOf, storeRecords, TRUCK } from './testing/records.ts'
import { mergePeriodicToGPS } from './trackGaps.ts'

const YESTERDAY = dayDelta(DAY, -1)

test.each([
  { seconds: [30, 20, 10], isFirstGeneration: true, placed: [30, 20, 10] },
  { seconds: [30, 20, 40, 10], isFirstGeneration: true, placed: [] },
  { seconds: [30, 20, 40, 10], isFirstGeneration: false, placed: [30, 20] },
  { seconds: [161, 160], isFirstGeneration: true, placed: [160] },
])('of the seconds $seconds, $placed get a time', ({ seconds, isFirstGeneration, placed }) => {
  const rows = seconds.map((histtime, rowid) => ({ rowid, histtime, recordtime: 100 * SECOND }))
  const clock = { poweredAt: 0, isFirstGeneration, now: 200 * SECOND }
  expect(placeable(rows, clock).map(({ histtime }) => histtime)).toEqual(placed)
})

test("a device's clock gives times to the rows of its own truck only", async () => {
  await simulatedDay()
  setConfigID('ENABLE_ENGINE_CONNECTION', 4)
  firmware.ioSixFwVersion = 150
  tabletPair.assetID = TRUCK
  obdData.lastVIN = 'VIN'
  const now = Date.now()
  const waiting = (histtime: number, assetid = TRUCK) => recordAt(-1, { histtime, assetid, recordtime: now })
  await storeRecords([waiting(900), waiting(60), waiting(5000, 124), waiting(120)])
  await db.write(
    "INSERT INTO enginetrans (vin, type, assetid, histtime, transtime, recordtime) VALUES ('', 3, ?, 60, -1, ?)",
    [TRUCK, now],
  )
  await processRelativeTimeStamps()
  expect(await column('transtime', 'periodic')).toEqual([-1, -1, -1, -1])

  Object.assign(engineLink, { realTimeStamp: now, seqTimeStamp: 180 })
  await Promise.all([processRelativeTimeStamps(), processRelativeTimeStamps()])
  expect(await column('transtime', 'periodic')).toEqual([now - 2 * MINUTE, -1, now - MINUTE])
  expect(await column('vin || transtime', 'enginetrans')).toEqual([`VIN${now - 2 * MINUTE}`])
  expect(await notes('ELD Plugin Powered On')).toHaveLength(1)
})

test('what was recorded while the phone’s clock was set back is no future, then or later', async () => {
  const { time } = await simulatedDay()
  Object.assign(tabletPair, { assetID: TRUCK })
  setConfigID('ENABLE_ENGINE_CONNECTION', 3)
  const now = Date.now()
  await storeRecords([
    recordAt(now, { recordtime: now - 3 * HOUR }),
    recordAt(now + 9 * HOUR, { recordtime: now }),
  ])
  Object.assign(engineLink, { realTimeStamp: now, seqTimeStamp: 300 })
  time.sleeps(-3 * HOUR)
  await processRelativeTimeStamps()
  expect(await column('transtime', 'periodic')).toHaveLength(2)
  time.sleeps(3 * HOUR)
  await processRelativeTimeStamps()
  expect(await column('transtime', 'periodic')).toEqual([now])
})

test('a record that was asked for again costs no other its time', async () => {
  await simulatedDay()
  tabletPair.assetID = TRUCK
  const now = Date.now()
  const arrivals = [
    { number: 65_534, histtime: 60 },
    { number: 0, histtime: 180 },
    { number: 1, histtime: 240 },
    { number: 65_535, histtime: 120 },
  ]
  await storeRecords(arrivals.map((given) => recordAt(-1, { ...given, recordtime: now })))
  Object.assign(engineLink, { realTimeStamp: now, seqTimeStamp: 300 })
  await processRelativeTimeStamps()
  expect(await column(`(${now} - transtime) / ${MINUTE}`, 'periodic')).toEqual([4, 2, 1, 3])
})

test('a record of a device that is a day behind moves once', async () => {
  await simulatedDay()
  const others = [
    { firmware: '308' },
    { firmware: '200B' },
    { firmware: '200', pluginmfg: 20 },
    { firmware: '200', seconds: 600 },
  ]
  await storeRecords([{ firmware: '200' }, ...others].map((given) => recordAt(YESTERDAY, given)))
  await Promise.all([fixLeapYear(), fixLeapYear()])
  await storeRecords([recordAt(YESTERDAY, { firmware: '110' })])
  await fixLeapYear()
  expect(await column(`(transtime - ${YESTERDAY}) / ${DAY_UNIX}`, 'periodic')).toEqual([1, 0, 0, 0, 0, 1])
})

test.each([
  { status: SLEEPER, times: minutesOf('5:03, 5:06, 5:10') },
  // He is at home, and his truck may be with somebody else.
  { status: OFF_DUTY, times: [] },
  { status: PERSONAL_CONVEYANCE, times: minutesOf('5:03, 5:06, 5:10') },
])(
  "in status $status, a gap of the driver's track is filled with $times.length positions of his truck",
  async ({ status, times }) => {
    await simulatedDay()
    await db.write(
      'INSERT INTO elog (peopleid, status, starttime, endtime) SELECT peopleid, ?, starttime, endtime FROM elog',
      [status],
    )
    for (const time of minutesOf('5, 5:15'))
      await saveGisPt({ at: time, lat: 37, lon: -94, source: 'A', accuracyMeters: 5 })
    await storeRecords([...recordsOf('4:50-5:08, 5:10-5:15'), ...recordsOf('5:09', { lat: 0 })])
    await mergePeriodicToGPS()
    await mergePeriodicToGPS()
    const filled = await db.read(
      "SELECT CAST(timestamp AS INTEGER) AS time, speed FROM gpslog WHERE src = 'P'",
    )
    expect(filled).toEqual(times.map((time) => ({ time, speed: '24' })))
    expect(gpsList.points.filter(({ src }) => src === 'P')).toHaveLength(times.length)
  },
)

test.each([
  { when: 'a record follows soon', records: recordsOf('9, 10:04'), meters: [100_000, 5120.5] },
  { when: 'the truck stood lower before', records: recordsOf('9', { km: 120 }), meters: [75, 5120.5] },
  { when: 'the truck stood higher before', records: recordsOf('9, 10:06'), meters: [100_000, 5120.5] },
  { when: 'the engine starts later', records: recordsOf('14'), meters: [100_000, 5120.5] },
  { when: 'the engine tells no odometer', records: recordsOf('10', { km: 0 }), meters: [77, 5120.5] },
  { when: 'it tells no hours', records: recordsOf('10', { hours: 0 }), meters: [100_000, 12] },
  {
    when: 'only whole km count, as in live lines',
    records: recordsOf('10', { km: 160_935.9 }),
    meters: [100_000, 5120.5],
  },
  { when: 'the record is of another truck', records: recordsOf('10', { assetid: 124 }) },
  { when: 'it names no truck', records: recordsOf('10', { assetid: 1 }), meters: [100_000, 5120.5] },
  {
    when: 'it tells no odometer for a moment',
    records: [...recordsOf('9:58'), ...recordsOf('10', { km: 0 }), ...recordsOf('10:03')],
    meters: [100_000, 5120.5],
  },
  {
    when: 'it misreads its odometer for a moment',
    records: [...recordsOf('9:58'), ...recordsOf('10', { km: 5 }), ...recordsOf('10:03')],
    meters: [100_000, 5120.5],
  },
  { when: 'it tells a yard move', text: 'yard 10-11', records: recordsOf('10'), meters: [100_000, 5120.5] },
  {
    when: 'it tells a violation',
    text: 'violation 10-11',
    records: recordsOf('10'),
    meters: [100_000, 5120.5],
  },
  { when: 'it tells a fuel stop', text: 'fuel 10-10', records: recordsOf('10') },
  { when: 'it certifies the day', text: 'cert 10-10', records: recordsOf('10'), own: { odometer: 0 } },
  {
    when: 'it tells one on an AOBRD day',
    text: 'fuel 10-10',
    records: recordsOf('10'),
    isAOBRD: true,
    own: {},
  },
  {
    when: 'it misreads its odometer as it starts',
    records: [...recordsOf('10', { km: 5 }), ...recordsOf('10:03'), ...recordsOf('10:05', { km: 160_995 })],
    meters: [100_000, 5120.5],
  },
  {
    when: 'the driver set it on an AOBRD day',
    records: recordsOf('10'),
    isAOBRD: true,
    own: { driveodomedit: 1 },
  },
  {
    when: 'the driver set the duty there',
    records: recordsOf('10'),
    isAOBRD: true,
    own: { eventstatus: BY_DRIVER },
  },
  {
    when: 'nobody set it there',
    records: recordsOf('10'),
    isAOBRD: true,
    own: {},
    meters: [100_000, 5120.5],
  },
])(
  "a row's odometer and hours, when $when",
  ({ text = 'on 10-11', records, meters, isAOBRD, own = { driveodomedit: 1 } }) => {
    const given = row(text, {
      assetid: TRUCK,
      odometer: 77,
      authority: '|||||||12',
      eventstatus: RECORDED,
      ...own,
    })
    const [found] = corrections([given], records.map(readingOf), { isAOBRD })
    expect(found?.meters && Object.values(found.meters)).toEqual(meters)
  },
)

const STOOD = { lat: 37.08, lon: -94.51 }

test.each([
  { when: 'the truck stood north of it', told: { ...STOOD, lat: 37.2 }, place: { ...STOOD, lat: 37.2 } },
  { when: 'it stood east of it', told: { ...STOOD, lon: -93.3 }, place: { ...STOOD, lon: -93.3 } },
  { when: 'it came to its halt a mile on', told: { ...STOOD, lat: 37.095 } },
  { when: 'the engine tells no place', told: { ...STOOD, lat: 0 } },
  { when: 'it tells an impossible one', told: { ...STOOD, lat: 91 } },
  { when: 'the row has none', own: { lat: '0', lon: '0' }, told: STOOD },
  { when: 'the truck has set off since', text: 'on 9:57-10, drive 10-11', told: { ...STOOD, lat: 37.2 } },
  { when: 'it was still on its way', text: 'on 10:03-11', told: { ...STOOD, lat: 37.2 } },
  { when: 'he may have ridden home by then', text: 'off 10-11', told: { ...STOOD, lat: 37.2 } },
])(
  "a row's place, when $when",
  ({ text = 'on 10-11', own = { lat: '37.08', lon: '-94.51' }, told, place }) => {
    const rows = rowsOf(text).map((one) => ({ ...one, ...own }))
    const [found] = corrections(rows, recordsOf('10', told).map(readingOf))
    expect(found.place).toEqual(place)
  },
)

test('until he takes a truck, no engine tells anything of his morning', () => {
  const rows = [
    row('off 0-5'),
    row('sleep 5-7'),
    row('on 7-8', { assetid: TRUCK }),
    row('on 8-10', { assetid: 124 }),
  ]
  const readings = [
    ...recordsOf('6:20', { assetid: 124, km: 300_000 }),
    ...recordsOf('6:30', { km: 160_000 }),
    ...recordsOf('7:01'),
  ]
  const [night, morning] = corrections(rows, readings.map(readingOf))
  expect([night, morning].map(({ meters }) => meters?.odometer)).toEqual([100_000, 100_000])
})

test.each([
  { tells: '9:30', log: 'off 0-7, drive 7-8, on 8-10', known: [ON_DUTY] },
  { tells: '6:58', log: 'on 6-7, drive 7-7:04, on 7:04-8, sleep 8-10', known: [ON_DUTY, DRIVING] },
])('what an engine tells at $tells is no odometer beyond a drive: $log', ({ tells, log, known }) => {
  const rows = log.split(', ').map((text) => row(text, { assetid: TRUCK, odometer: 99_950 }))
  expect(corrections(rows, recordsOf(tells).map(readingOf)).map((found) => found.row.status)).toEqual(known)
})

test.each([
  { when: 'the truck may have told it in between', odometer: 99_950, known: 99_950 },
  { when: 'the truck has never told it', odometer: 100_003, known: 100_000 },
  { when: 'the truck told that miles from there', lat: '37.2', odometer: 100_003, known: 100_003 },
])('a row minutes before the next record has the odometer $known, where $when', (told) => {
  const { odometer, known, lat = '37.08' } = told
  const rows = [row('on 8-9', { assetid: TRUCK, odometer, lat, lon: '-94.51' })]
  const readings = [...recordsOf('7', { km: 160_840 }), ...recordsOf('8:33')].map(readingOf)
  const [found] = corrections(rows, readings)
  expect(found?.meters?.odometer ?? odometer).toBe(known)
})

test.each([
  { after: 1, odometer: 100_001, known: 100_001 },
  { after: 1, odometer: 100_004, known: 100_000 },
  { after: 4, odometer: 100_002, known: 100_000 },
])(
  '$after minutes after a record of the moving truck, $odometer becomes $known',
  ({ after, odometer, known }) => {
    const rows = [row(`on 8:0${after}-9`, { assetid: TRUCK, odometer })]
    const [found] = corrections(rows, recordsOf('8').map(readingOf))
    expect(found?.meters?.odometer ?? odometer).toBe(known)
  },
)

test('the last record of a drive tells the odometer behind it: the log has him driving for six minutes more', () => {
  const rows = ['drive 7-8', 'on 8-10'].map((text) => row(text, { assetid: TRUCK, odometer: 99_950 }))
  const found = corrections(rows, recordsOf('7:54').map(readingOf))
  expect(found.map(({ row, meters }) => [row.status, meters?.odometer])).toEqual([[ON_DUTY, 100_000]])
})

test('a row is corrected, although the truck has hardly moved since the one before it', () => {
  const rows = [
    row('off 5-6', { assetid: TRUCK, odometer: 100_000 }),
    row('on 6-7', { assetid: TRUCK, odometer: 99_993 }),
    row('drive 7-7:01', { assetid: TRUCK, odometer: 100_000 }),
    row('drive 7:01-8', { assetid: TRUCK, odometer: 99_994 }),
  ]
  const records = [
    ...recordsOf('7'),
    ...recordsOf('7:01', { km: 160_936 }),
    ...recordsOf('8', { km: 161_015 }),
  ]
  const found = corrections(rows, records.map(readingOf))
  expect(found.map(({ meters }) => meters?.odometer)).toEqual([100_000, 100_000, 100_000, 100_001])
})

test.each([
  { odometer: 0, records: recordsOf('10:58, 11:04'), takes: 100_000 },
  { odometer: 0, records: recordsOf('11:06') },
  // It had that of the last record that the phone knew then, of a co-driver's drive.
  { odometer: 99_993, records: recordsOf('11:01'), takes: 100_000 },
])(
  'the row of a whole hour with odometer $odometer takes $takes from later records',
  ({ odometer, records, takes }) => {
    const times = { starttime: at('11'), endtime: at('11') }
    const hourly = { ...newRow({ status: INTERMEDIATE_LOG, odometer, ...times }), rowid: 1 }
    const drive = row('drive 10-12', { assetid: TRUCK, odometer: 100_000, authority: '|||||||5120.5' })
    const found = corrections([drive, hourly], records.map(readingOf)).find(({ row }) => row === hourly)
    expect(found?.meters?.odometer).toBe(takes)
  },
)

test("today's rows take the engine's values once; a certified day's take no position", async () => {
  const { time, driver, phone } = await simulatedDay()
  phone.position.trouble = 'no fix'
  await time.passes(3 * MINUTE)
  await driver.goes(3)
  await time.passes(3 * MINUTE)
  await storeRecords(recordsOf('7:03', { lat: 37.2, lon: -93.3, assetid: routeData.routeTractorID }))
  await lockElog(YESTERDAY)
  const certified = (await readDay(YESTERDAY)).filter(isDutyRow)
  await storeRecords(
    certified.map(({ starttime }) =>
      recordAt(starttime + SECOND, { km: 1609.344, hours: 0, lat: 36, assetid: 0 }),
    ),
  )
  await time.passes(8 * MINUTE)

  const [night, morning] = (await readDay(DAY)).filter(isDutyRow)
  expect([night, morning].map(metersOf)).toEqual(Array(2).fill({ odometer: 100_000, engineHours: 5120.5 }))
  expect(morning).toMatchObject({
    lat: '37.2',
    lon: '-93.3',
    citydist: expect.stringContaining('Springfield'),
  })
  expect(night.lat).not.toBe('37.2')
  expect(routeData.routeODStart).toBe(100_000)
  expect((await readDay(YESTERDAY)).filter(isDutyRow)).toMatchObject(
    certified.map(({ lat, authority }) => ({ lat, authority, odometer: 1000 })),
  )
  // No town is looked up for it, either.
  expect((await knownCities()).filter(({ lat }) => lat < 36.9)).toEqual([])

  const told = await notes('')
  expect(told.filter((note) => note.endsWith(', prior to engine start'))).toHaveLength(1)
  await updateOdometerFromHistory()
  expect(await notes('')).toEqual(told)

  setConfigID('UPDATE_LOCATION_FROM_PERIODIC', 0)
  await storeRecords(recordsOf('7', { lat: 38.6, lon: -90.2, assetid: routeData.routeTractorID }))
  await updateOdometerFromHistory()
  expect(await readDay(DAY)).toContainEqual(expect.objectContaining({ lat: '37.2', lon: '-93.3' }))
})

test.each([
  { when: 'the log has another odometer', begins: 200_000 },
  { when: 'nobody had signed in', by: { peopleid: 0 }, begins: 200_000 },
  { when: 'a colleague drove', by: { peopleid: 7 }, begins: 77 },
  {
    when: 'a colleague drove while he slept',
    by: { peopleid: 7 },
    logged: 200_000,
    left: 77,
    begins: 200_000,
  },
  { when: 'the carrier has switched it off', isOn: 0, begins: 77 },
  { when: 'the phone is full', isFull: true, begins: 77 },
  { when: 'he has entered another one', edited: 150_000, begins: 150_000 },
])(
  "his last truck's engine lets the day begin with $begins, when $when",
  async ({ logged = 77, left = logged, by, isOn = 1, isFull, edited, begins }) => {
    await simulatedDay()
    setConfigID('ENABLE_UPDATE_ODOMETER_FROM_HISTORY', isOn)
    Object.assign(routeData, { routeTractorID: 124, manifest: {} })
    if (edited) setOdometers({ routeODStart: edited, editedOdometer: 1 })
    const inserts = [
      row('off 0-4', { assetid: 124, odometer: left }),
      row('sleep 4-5', { assetid: 124, odometer: left }),
      row('on 5-6', { assetid: TRUCK, odometer: 77 }),
      row('on 6-7', { assetid: 124, odometer: logged }),
    ].map(({ rowid: _, ...one }) => one)
    await changeDay(DAY, (deletes) => ({ ...NO_CHANGE, deletes, inserts }))
    await storeRecords([...recordsOf('5:01', by), ...recordsOf('6:01', { assetid: 124, km: 321_869, ...by })])
    if (isFull)
      await db.write(`CREATE TRIGGER full BEFORE UPDATE ON elog BEGIN SELECT RAISE(ABORT, 'full'); END`)
    await updateOdometerFromHistory()
    expect(routeData.routeODStart).toBe(begins)
  },
)

test("an engine's start takes the next good record of its truck, and is written once", async () => {
  const { time } = await simulatedDay()
  tabletPair.assetID = TRUCK
  Object.assign(routeData, { routeTractorID: TRUCK })
  setOdometers({ routeODEnd: 500 })
  await storeRecords([
    recordAt(at('2'), { km: 1 }),
    recordAt(at('2:01'), { assetid: 124, km: 2 }),
    recordAt(at('2:02'), { lat: 91, km: 3 }),
    recordAt(at('2:40')),
  ])
  const events = [
    [132, at('2')],
    [132, at('2')],
    [133, at('4')],
    [131, at('5')],
    [131, dayDelta(DAY, -60)],
  ] as const
  for (const [status, when] of events) void savePowerCycle(status, when, TRUCK)
  await time.passes(26 * SECOND)
  const rows = (await readDay(0, { lastDay: DAY })).filter(({ status }) => status > 130)
  expect(rows).toMatchObject([
    { status: 132, odometer: 100_000, lat: '37.08', lon: '-94.51', assetid: TRUCK },
    { status: 133, odometer: 0 },
    { status: 131, odometer: 500 },
  ])
})
