/*
 * Counts and dates the runs of one set of timers on a faked clock. The clock has to be faked
 * before a test starts a timer, and `cancelAll` has to come before the real clock returns, so that
 * each handle is cleared by the clock that made it. As the maps are then empty, tests can use the
 * same names again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cancelAll, ownTimers } from './timers.ts'

const { after, cancel, every, isRunning } = ownTimers()

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  cancelAll()
  vi.useRealTimers()
})

test('a timer started again under its name replaces the one that runs', () => {
  const runs: string[] = []
  every('upload', 60_000, () => runs.push('each minute'))
  every('upload', 15_000, () => runs.push('each quarter'))
  // The faked clock starts at the real time, so the first run may come up to 5 seconds early. Four
  // runs fit into the minute all the same: the fifth would be due after 70 seconds at the
  // earliest.
  vi.advanceTimersByTime(60_000)
  expect(runs).toEqual(Array(4).fill('each quarter'))
})

test("a timer leaves another file's of the same name alone", () => {
  const run = vi.fn()
  after('retry', 10, run)
  ownTimers().after('retry', 10, run)
  vi.advanceTimersByTime(10)
  expect(run).toHaveBeenCalledTimes(2)
})

test('a single run is over before it begins, so that it can start itself anew', () => {
  const runs: boolean[] = []
  after('retry', 10, () => {
    runs.push(isRunning('retry'))
    if (runs.length < 3) after('retry', 10, () => runs.push(isRunning('retry')))
  })
  vi.advanceTimersByTime(30)
  expect(runs).toEqual([false, false])
})

test.each([0, -1, Number.NaN])('a period of %d runs no more than once a second', (period) => {
  const run = vi.fn()
  every('poll', period, run)
  vi.advanceTimersByTime(10_000)
  expect(run).toHaveBeenCalledTimes(10)
})

test("a period beyond the platform's longest doesn't become its shortest", () => {
  const run = vi.fn()
  every('upload', 9_999_999_999, run)
  after('retry', Number.POSITIVE_INFINITY, run)
  vi.advanceTimersByTime(1_000)
  expect(run).not.toHaveBeenCalled()
})

test('loops begun at different moments strike together, none later than its period, and then keep it', () => {
  const begin = Date.parse('2024-06-12T06:00:02.300Z')
  vi.setSystemTime(begin)
  const ran = [5_000, 15_000, 3_000].map((period) => {
    const at: number[] = []
    every(String(period), period, () => at.push(Date.now() - begin))
    vi.advanceTimersByTime(1_000)
    return at
  })
  vi.advanceTimersByTime(15_000)
  // The clock begins 2300 ms after a beat. The first loop therefore waits 5000 - 2300 = 2700 ms.
  // The second starts at 1000, 3300 ms after the beat, and waits 11,700 ms, which is 12,700 too.
  // 3000 is no multiple of the beat, so the third, started at 2000, waits its full period.
  expect(ran).toEqual([[2_700, 7_700, 12_700, 17_700], [12_700], [5_000, 8_000, 11_000, 14_000, 17_000]])
})

test.each([
  { when: 'before its first run', after: 0, runs: 0 },
  { when: 'by its first run', after: 1, runs: 1 },
  { when: 'by its second run', after: 2, runs: 2 },
])('a loop that is ended $when never runs again', ({ after, runs }) => {
  // The first run can end its own loop only because `every` stores the interval before it calls
  // `run`. Stored afterwards, the interval would outlive this `cancel`.
  const run = vi.fn(() => run.mock.calls.length === after && cancel('poll'))
  every('poll', 10_000, run)
  if (after === 0) cancel('poll')
  vi.advanceTimersByTime(60_000)
  expect([run.mock.calls.length, isRunning('poll')]).toEqual([runs, false])
})
