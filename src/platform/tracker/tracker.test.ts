/*
 * Drives the position service of a simulated phone from outside: the tests move the phone, step
 * the time, and compare what the server got, what is still queued and what the odometer shows.
 * Before each test, the service is configured and started with a server that takes everything; a
 * test that needs other answers replaces `phone.http.server`. The phone moves only along one
 * meridian, so a latitude is enough to tell positions apart and to reckon distances.
 */
import { beforeEach, expect, test } from 'vitest'
import { type SimulatedPhone, simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'

const SECOND = 1000
const MINUTE = 60 * SECOND
/**
 * One degree of latitude on the sphere of `metersBetween`: 6,371,000 × π / 180.
 */
const DEGREE_METERS = 111_195

/**
 * `S` begins with a digit, which counts as a yes.
 */
const TAKEN = '{"S":"11,,,"}'

let time: SteppedTime
let phone: SimulatedPhone
/** The latitudes that the server got, in their order. */
let posted: number[]

beforeEach(async () => {
  time = steppedTime('2026-05-04T08:00')
  phone = simulatedPhone()
  posted = []
  phone.http.server = (_url, body) => {
    posted.push((body as { location: number[] }).location[0])
    return TAKEN
  }
  // What isn't named here has its default: 5 seconds and 10 metres between positions, a radius of
  // 50 metres for a phone at rest, and 300 seconds between heartbeats.
  await phone.backgroundPosition.configureAnew({
    url: 'https://carrier/positions',
    params: { FUNC: 1 },
    stopTimeoutMinutes: 15,
  })
  await phone.backgroundPosition.start()
})

/**
 * Six seconds are longer than the interval of five, so the next position doesn't come too soon to
 * be recorded.
 */
const standAt = async (lat: number) => {
  phone.position.moveTo({ at: Date.now(), lat, lon: -99, accuracyMeters: 5 })
  await time.passes(6 * SECOND)
}

test('positions recorded without a network are posted when it is back: one a post, oldest first, each once', async () => {
  await standAt(30)
  phone.network.switchTo('none')
  for (const lat of [30.01, 30.02, 30.03]) await standAt(lat)
  expect([posted, await phone.backgroundPosition.countQueued()]).toEqual([[30], 3])

  // The change of network alone starts the posting; no new position is needed.
  phone.network.switchTo('4g')
  await time.passes(SECOND)
  expect([posted, await phone.backgroundPosition.countQueued()]).toEqual([[30, 30.01, 30.02, 30.03], 0])
  const { odometerMeters } = await phone.backgroundPosition.state()
  // About 3336 metres. The -1 allows a difference of less than 5.
  expect(odometerMeters).toBeCloseTo(0.03 * DEGREE_METERS, -1)
})

test('the first position at which the truck stands is told at once, however near the last one', async () => {
  const rolls = async (lat: number, speedMetersPerSecond: number) => {
    phone.position.moveTo({ at: Date.now(), lat, lon: -99, accuracyMeters: 5, speedMetersPerSecond })
    await time.passes(2 * SECOND)
  }
  await rolls(30, 4)
  // The first is only 4.4 metres and two seconds from the last one, too near and too soon for the
  // usual rule, but the truck rolled before it. At the second the truck already stood, so it isn't
  // recorded.
  for (const lat of [30.00004, 30.00005]) await rolls(lat, 0)
  await time.passes(20 * MINUTE)
  // Next door, after a long stay: too near for a phone that rests.
  await rolls(30.0002, 4)
  // This is some 33 metres from where the rest began, within the radius of 50: the phone still
  // counts as resting, and only the halt gets the position recorded.
  await rolls(30.0003, 0)
  // His "On Duty" starts the service anew as he brakes.
  await time.passes(6 * SECOND)
  await rolls(30.001, 4)
  await phone.backgroundPosition.stop()
  await phone.backgroundPosition.start()
  // `stop` forgets where the phone is, so that he was rolling may have to be read from the last
  // recorded position.
  await rolls(30.00104, 0)
  expect(posted).toEqual([30, 30.00004, 30.0003, 30.001, 30.00104])
})

test('an odometer that is set while the service is off counts on from where the phone is then', async () => {
  await standAt(30)
  await phone.backgroundPosition.stop()
  await standAt(31)
  // While the service is off there is no place to count from, so the degree from 30 to 31 adds
  // nothing. Only the way from 31 to 31.01 does, about 1112 metres.
  await phone.backgroundPosition.setOdometer(500_000)
  await phone.backgroundPosition.start()
  for (const lat of [31, 31.01]) await standAt(lat)
  const { odometerMeters } = await phone.backgroundPosition.state()
  expect(odometerMeters).toBeCloseTo(500_000 + 0.01 * DEGREE_METERS, -1)
})

// Thirty days are 2,592,000,000 ms, more than the 2,147,483,647 that a timer can hold, and it
// would fire at once. `pace` caps such a time, and raises 0 to one second, hence ten beats at most
// in ten seconds.
test.each([0, 30 * 24 * 60 * 60])(
  'a heartbeat every %i s never beats without pause',
  async (heartbeatSeconds) => {
    let beats = 0
    phone.backgroundPosition.onHeartbeat(() => beats++)
    await phone.backgroundPosition.configureAnew({ heartbeatSeconds })
    await time.passes(10 * SECOND)
    expect(beats).toBeLessThanOrEqual(10)
  },
)

// The two that are JSON count as a refusal, which sets the position aside; the other three count
// as no answer, which ends the round. Either way the position stays queued.
test.each(['<html>Welcome to our Wi-Fi</html>', 'FAIL', '{"RESULT":"FAIL"}', '{"S":"FAIL"}', ''])(
  'a position that is answered with "%s" waits for the yes',
  async (answer) => {
    const { server } = phone.http
    phone.http.server = () => answer
    for (const lat of [30, 30.01]) await standAt(lat)
    phone.http.server = server
    await phone.backgroundPosition.sendQueued()
    expect([posted, await phone.backgroundPosition.countQueued()]).toEqual([[30, 30.01], 0])
  },
)

test('positions that the server never takes hold up no other, and cost one post a try', async () => {
  phone.http.server = (_url, body) => {
    const [lat] = (body as { location: number[] }).location
    posted.push(lat)
    return lat < 30.02 ? '{}' : TAKEN
  }
  for (const lat of [30, 30.01, 30.02, 30.03]) await standAt(lat)
  // The first try posts 30, is refused and stops there. That moves 30 behind 30.01, so the second
  // try posts 30.01.
  await phone.backgroundPosition.sendQueued()
  await phone.backgroundPosition.sendQueued()
  expect(posted).toEqual([30, 30.01, 30.02, 30.03, 30, 30.01])
  expect(await phone.backgroundPosition.countQueued()).toBe(2)
})

test('a post carries what was set when it was recorded, and the parameters of the moment', async () => {
  const bodies: unknown[] = []
  // Returns undefined, which isn't a yes, so the position stays queued and is posted again with
  // the new key.
  phone.http.server = (_url, body) => void bodies.push(body)
  await phone.backgroundPosition.configure({ extras: { p: 'first' } })
  await standAt(30)
  // `configure` keeps options that aren't named but replaces `params` as a whole, so `FUNC` has to
  // be given again.
  await phone.backgroundPosition.configure({ params: { FUNC: 1, K: 'new key' }, extras: { p: 'second' } })
  await phone.backgroundPosition.sendQueued()
  const location = [30, -99, expect.stringMatching(/^2026-05-04T/), 0, 0.8, true]
  expect(bodies.at(-1)).toEqual({ FUNC: 1, K: 'new key', p: 'first', location })
})

test('a parked phone rests after the stop time-out, its heart beats, and it wakes when it is driven away', async () => {
  let beats = 0
  phone.backgroundPosition.onHeartbeat(() => beats++)
  await standAt(30)
  expect(await phone.backgroundPosition.state()).toMatchObject({ moving: true })
  // The rest begins after 15 minutes, and the heart beats every five from then on: at 20 and at
  // 25.
  await time.passes(26 * MINUTE)
  // Some 11 metres away, within the radius, so it neither wakes the phone nor is posted. The next
  // one, at 111 metres, does both.
  await standAt(30.0001)
  expect([beats, await phone.backgroundPosition.state()]).toMatchObject([2, { moving: false }])
  await standAt(30.001)
  expect(await phone.backgroundPosition.state()).toMatchObject({ moving: true })
  expect(posted).toEqual([30, 30.001])
})

test.each(['configure', 'refresh'] as const)(
  'it rests and its heart beats, however often new extras come by %s',
  async (way) => {
    let beats = 0
    phone.backgroundPosition.onHeartbeat(() => beats++)
    await standAt(30)
    // If each call began the wait anew, the 15 minutes would never pass. As it is, the rest begins
    // at 15 and the one beat comes at 20.
    for (let minute = 0; minute < 21; minute++) {
      await phone.backgroundPosition[way]({ extras: { minute } })
      await time.passes(MINUTE)
    }
    expect([beats, await phone.backgroundPosition.state()]).toMatchObject([1, { moving: false }])
  },
)

test('one fix is the best of the samples, and is posted when it is to be kept', async () => {
  // None reaches the 10 metres wished for, so all three samples are taken and the second is the
  // best.
  const accuracies = [80, 12, 30]
  phone.position.current = async () => ({
    ok: true,
    value: { at: Date.now(), lat: 31, lon: -99, accuracyMeters: accuracies.shift()! },
  })
  const wish = { timeoutMs: 30 * SECOND, oldestMs: 0, accuracyMeters: 10, samples: 3, keep: true }
  expect(await phone.backgroundPosition.current(wish)).toMatchObject({ value: { accuracyMeters: 12 } })
  // `current` doesn't wait for the post of the position that it keeps.
  await time.settled()
  expect(posted).toEqual([31])
})

test('after a position from the future, the ones of today count', async () => {
  // A year ahead. The next position is then far older than the last, and only the absolute
  // difference in time keeps it from counting as too soon.
  phone.position.moveTo({ at: Date.now() + 24 * 365 * 60 * MINUTE, lat: 30, lon: -99, accuracyMeters: 5 })
  await standAt(30.1)
  expect(posted).toEqual([30, 30.1])
})
