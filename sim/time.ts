import { onTestFinished, vi } from 'vitest'
import { instantOf } from '../src/core/time/clock.ts'

// Taken before the test's own clock replaces it.
const afterPendingPromises = setImmediate

export type SteppedTime = ReturnType<typeof steppedTime>

/** Stops the clock for the test that calls it. Time goes on only when the test says so, and then at once. */
export function steppedTime(start?: string) {
  vi.useFakeTimers()
  let isTestOver = false
  onTestFinished(() => {
    isTestOver = true
    vi.useRealTimers()
  })

  const time = {
    /** Sets the clock, with no timer run: a reading of the home terminal's clock, as `2026-03-08T01:30`. */
    is(reading: string): void {
      vi.setSystemTime(instantOfReading(reading))
    },
    /** Runs every timer that falls due, each at its time, with all that it leads to. */
    async passes(ms: number): Promise<void> {
      let over = false
      setTimeout(() => {
        over = true
      }, ms)
      await settled()
      while (!over) {
        // A test that has run out of time would run on, and move the clock of the next one.
        if (isTestOver) await new Promise(() => undefined)
        vi.advanceTimersToNextTimer()
        await settled()
      }
    },
    /** Time passes until the home terminal's clock shows this. */
    async reaches(reading: string): Promise<void> {
      await time.passes(instantOfReading(reading) - Date.now())
    },
    /** The phone sleeps: the clock goes on, the timers stand still. */
    sleeps(ms: number): void {
      vi.setSystemTime(Date.now() + ms)
    },
    /** What was begun and waits for no timer has ended. */
    settled,
  }
  if (start) time.is(start)
  return time
}

const settled = () => new Promise<void>((resolve) => afterPendingPromises(resolve))

function instantOfReading(reading: string): number {
  const [year, month, day, hour, minute, second] = reading.split(/\D/).map(Number)
  return instantOf({ year, month, day, hour, minute, second })
}
