/*
 * Checks that a signal reaches its other listeners when one throws, and that the fault is thrown
 * again later.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { signal } from './signal.ts'

afterEach(() => {
  vi.unstubAllGlobals()
})

test('a listener that fails keeps the news from nobody, and its fault comes to light', () => {
  const faults: unknown[] = []
  // Runs the report at once and catches what it throws, which would otherwise fail the run.
  vi.stubGlobal('queueMicrotask', (report: () => void) => {
    try {
      report()
    } catch (fault) {
      faults.push(fault)
    }
  })
  const heard: number[] = []
  const speed = signal<number>()
  speed.on(() => {
    throw new Error('no such page')
  })
  const stop = speed.on((news) => heard.push(news))
  speed.emit(55)
  stop()
  speed.emit(60)
  expect(heard).toEqual([55])
  expect(faults).toHaveLength(2)
})
