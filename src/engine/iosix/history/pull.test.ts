/*
 * Plays the engine device on a simulated wire and checks which commands the phone writes back and
 * what reaches the database. A buffer report opens a round, passing time lets the timer send
 * requests, and the device's lines settle numbers or leave them for a later round. Settled numbers
 * are remembered from round to round, so the order of reports, records and pauses decides the next
 * command. Some tests open a further link or run a simulated drive to check clocks and duplicates.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { db } from '../../../config/db.ts'
import { takeTruck } from '../../../config/lookups/routeVehicle.ts'
import { HOUR, MINUTE, SECOND } from '../../../core/text/units.ts'
import { refused } from '../../../platform/tried.ts'
import { deviceTalk } from '../../../records/engine/deviceTalk.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import type { DeviceLine } from '../../deviceLine.ts'
import { column, engineLine, liveLine, openWire, periodicLine } from '../../testing/wire.ts'

const PAUSE = 3 * SECOND

type Pulling = Awaited<ReturnType<typeof pulling>>

async function pulling(road?: DeviceLine['road']) {
  const { time, server } = await simulatedDay()
  // A paired truck is enough for `mayPullHistory`; without it, the report below would start no
  // round here.
  tabletPair.assetID = 41
  const wire = openWire(road)
  wire.says('Buffer: 100,110')
  await time.passes(PAUSE)
  const hourAgo = Date.now() / SECOND - 3600
  return {
    time,
    server,
    wire,
    hourAgo,
    // Records lie a minute apart, so none falls within the 30 s in which it would count as a twin
    // of its neighbour.
    record: (number: number) => periodicLine(number, hourAgo + (number - 100) * 60),
  }
}

/** What the phone asks of the device next, once it has reported its records again. */
async function nextRound({ time, wire }: Pick<Pulling, 'time' | 'wire'>): Promise<string[]> {
  // A report starts a new round only 20 s after the last one began. Whatever the old round still
  // writes meanwhile is cleared away below.
  await time.passes(20 * SECOND)
  wire.written.length = 0
  wire.says('Buffer: 100,110')
  await time.passes(PAUSE)
  return wire.commands()
}

test('a record that is lost on the air is asked for again', async () => {
  const { time, wire, record } = await pulling('access point')
  await time.passes(PAUSE)
  // With 100 still missing, settling 101 moves no mark forward, so the next round begins at 100
  // again.
  wire.says(record(101))
  await time.settled()
  expect(wire.commands()).toEqual(['REQUEST,100', 'REQUEST,101'])
  expect(await nextRound({ time, wire })).toEqual(['REQUEST,100'])
})

test('the device forgets a record once the carrier has it, and is asked for each only once', async () => {
  const { time, server, wire, record } = await pulling()
  server.suffer({ kind: 'down' })
  wire.says(record(100))
  await time.passes(PAUSE)
  wire.says(record(101))
  await time.passes(HOUR)
  expect(await nextRound({ time, wire })).toEqual(['REQUEST,102'])
  server.suffer()
  await time.passes(HOUR)
  // Settling 100 sets both `last` and `upTo` to 100; settling 101 moves only `last`, as `upTo`
  // belongs to the moment in `by`. This round deletes up to 100 and then raises `upTo` to 101 for
  // the next. The report still starts at 100, so 100 is deleted again there.
  expect(await nextRound({ time, wire })).toEqual(['DELETE,100', 'REQUEST,102'])
  expect(await nextRound({ time, wire })).toEqual(['DELETE,100', 'DELETE,101', 'REQUEST,102'])
})

test('over Bluetooth the next request waits until the record has come', async () => {
  const { time, wire, record } = await pulling()
  await time.passes(2 * PAUSE)
  expect(wire.commands()).toEqual(['REQUEST,100'])
  // The answer only lifts the block; the request for 101 goes out with the next tick of the timer.
  wire.says(record(100))
  await time.passes(PAUSE)
  expect(wire.commands().at(-1)).toBe('REQUEST,101')
})

test('a record that the database refuses stays on the device', async () => {
  const { time, wire, record } = await pulling()
  vi.spyOn(db, 'transact').mockResolvedValueOnce(refused('failed', 'disk full'))
  wire.says(record(100))
  await time.settled()
  expect(wire.commands()).toEqual(['REQUEST,100'])
})

test('a short record is given up only when it comes a second time alike', async () => {
  const { time, wire, record } = await pulling()
  // Fields are cut from the middle, so the number at the end can still be read and 100 goes back
  // to the front of the queue. The identical second copy is taken, found bad and settled without a
  // row.
  const short = record(100).replace(',87,90,9,310', '')
  wire.says(short)
  await time.passes(PAUSE)
  expect(wire.commands()).toEqual(['REQUEST,100', 'REQUEST,100'])
  wire.says(short)
  await time.passes(PAUSE)
  expect([wire.commands().at(-1), await column('iosixstr', 'periodic')]).toEqual(['REQUEST,101', []])
})

test('"not found" settles a number only where it can mean no other', async () => {
  const { time, wire } = await pulling('access point')
  // The first reply settles 100, the only open request, and the second finds none open. Later 101
  // and 102 are both open, so the third reply could mean either and settles nothing.
  wire.says('Record: Notfound', 'Record: Notfound')
  await time.passes(2 * PAUSE)
  wire.says('Record: Notfound')
  await time.settled()
  expect(wire.commands()).toEqual(['REQUEST,100', 'REQUEST,101', 'REQUEST,102'])
  expect(await nextRound({ time, wire })).toEqual(['DELETE,100', 'REQUEST,101'])
})

test("a row within 30 s makes a record a twin only if it is the same truck's", async () => {
  const { time, wire, hourAgo } = await pulling()
  // Records count even if they weren't asked for, as long as their numbers lie in the round's
  // range.
  wire.says(periodicLine(100, hourAgo), periodicLine(101, hourAgo + 30))
  tabletPair.assetID = 8
  wire.says(periodicLine(102, hourAgo + 10))
  await time.settled()
  expect(await column('assetid', 'periodic')).toEqual([41, 8])
})

test('what comes again on the next link is stored and noted once, with or without a time', async () => {
  const { time, hourAgo } = await pulling()
  const records = [
    engineLine('Engineon', 100, hourAgo),
    engineLine('Poweron', 101, 1),
    periodicLine(102, 500),
    engineLine('Engineoff', 103, 590),
  ]
  for (const text of records.flatMap((one) => [one, one])) {
    // Each copy arrives on a link of its own, so the state of the previous link can't be what
    // keeps out the second one.
    openWire().says(liveLine({ ignition: '', firmware: 109 }), 'Buffer: 100,110', text)
    await time.settled()
  }
  expect(await column('type', 'enginetrans')).toEqual([1, 3, 0])
  expect(await column("transtime || ' ' || histtime", 'periodic')).toEqual(['-1 500'])
  expect(await column('msg', "eventlog WHERE msg LIKE '%Powered%'")).toEqual([
    'Engine Powered On at 2026-06-10 06:00',
  ])
})

test.each([
  ['was seen to appear', 7 * SECOND, 100, true],
  ['appeared while the device was silent', HOUR, 100, false],
  ['has the same second as the one before', 7 * SECOND, 500, false],
])(
  "a record that %s ties the device's seconds to the phone's clock, or not",
  async (_, silence, before, ties) => {
    const { time } = await pulling()
    const wire = openWire()
    const notYetAt = Date.now()
    wire.says(liveLine({ ignition: '', firmware: 109 }), 'Buffer: 100,100')
    time.sleeps(silence)
    wire.says('Buffer: 100,101')
    await time.passes(MINUTE)
    // In the first case, 101 appeared 7 s after a report that ended with 100, so it counts as made
    // at `notYetAt`. Record 100 must come first: its 100 s show that the device's clock runs, and
    // 500 s is then tied to that moment. An hour of silence exceeds the 2 minutes allowed between
    // reports, and 500 after 500 may be a clock that stands still.
    wire.says('Buffer: 100,102', periodicLine(100, before), periodicLine(101, 500))
    await time.settled()
    expect(engineLink).toMatchObject({ realTimeStamp: ties ? notYetAt : 0, seqTimeStamp: ties ? 500 : 0 })
  },
)

test.each([
  ['109', false],
  ['200', false],
  ['200', true],
])(
  'after a stand, version %s has its drive at the right time (satellites: %s)',
  async (firmware, seesSatellites) => {
    const { time, cab, device, truck } = await simulatedDay({ engineDevice: true })
    Object.assign(device.setUp, { firmware, seesSatellites })
    tabletPair.assetID = 41
    truck.startEngine()
    await time.passes(10 * SECOND)
    truck.stopEngine()
    cab.passesUnheard(8 * HOUR, time)
    await time.passes(3 * MINUTE)
    const leftAt = Date.now()
    truck.drive()
    await time.passes(5 * MINUTE)

    const times = await column<number>('transtime', 'periodic WHERE transtime <> -1')
    // Rows from before the drive give zero or less and drop out. A drive dated a day too early
    // would leave no minutes 1 to 3, and one dated too late would break the last check.
    const minutes = new Set(
      times.map((at) => Math.round((at - leftAt) / MINUTE)).filter((minute) => minute > 0),
    )
    expect([...minutes].sort().slice(0, 3)).toEqual([1, 2, 3])
    expect(Math.max(...times)).toBeLessThanOrEqual(Date.now())
  },
)

test("a record whose number can't be read doesn't hold up the history for ever", async () => {
  const { time, wire } = await pulling()
  const spoiled = 'Record: Periodic,1250,8\xff\xff\xff'
  wire.says(spoiled)
  await time.passes(20 * SECOND)
  wire.says('Buffer: 100,110')
  await time.passes(PAUSE)
  // The first copy is only remembered, and the request stays open until a new round asks for 100
  // again. The remembered text outlives the round, so this equal copy counts as the answer and
  // settles 100, the single open request.
  wire.says(spoiled)
  await time.passes(PAUSE)
  expect(wire.commands()).toEqual(['REQUEST,100', 'REQUEST,100', 'REQUEST,101'])
})

test("a device that isn't known to sit in the route's truck keeps its history", async () => {
  const { time } = await simulatedDay()
  takeTruck(42)
  const wire = openWire()
  // No round begins, so the range stays empty and even a sound record that comes unasked is
  // dropped.
  wire.says(liveLine(), 'Buffer: 100,110', periodicLine(100, Date.now() / SECOND - 3600))
  await time.passes(MINUTE)
  expect([wire.commands(), await column('iosixstr', 'periodic')]).toEqual([[], []])
})

test("the server's debug request goes out after a round, and then the device is left alone", async () => {
  const { time } = await pulling()
  deviceTalk.debugDataRequest = Date.now()
  const wire = openWire()
  // A range of one record asks for nothing, since the newest stays on the device. The debug
  // request is due one pause plus 4 s after the round begins.
  wire.says(liveLine({ ignition: '' }), 'Buffer: 100,100')
  await time.passes(PAUSE + 4 * SECOND)
  wire.says(periodicLine(100, Date.now() / SECOND - 3600))
  await time.settled()
  expect([wire.commands(), deviceTalk.debugDataRequest]).toEqual([['DEBUG'], 0])
})
