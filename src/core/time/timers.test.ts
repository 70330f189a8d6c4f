import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cancelAll, ownTimers } from './timers.ts'

const { after, every, isRunning } = ownTimers()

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
