import { onTestFinished } from 'vitest'
import { instantOf } from '../src/core/time/clock.ts'
import { settled, stoppedClock } from './timers.ts'

export type SteppedTime = ReturnType<typeof steppedTime>

/** Stops the clock for the test that calls it. Time goes on only when the test says so, and then at once. */
export function steppedTime(start?: string) {
  const timers = stoppedClock()
  let isTestOver = false
  onTestFinished(() => {
    isTestOver = true
  })

  const time = {
    /** Sets the clock, with no timer run: a reading of the home terminal's clock, as `2026-03-08T01:30`. */
    is(reading: string): void {
      timers.standStill(instantOfReading(reading) - Date.now())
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
        timers.goOn()
        await settled()
      }
    },
    /** Time passes until the home terminal's clock shows this. */
    async reaches(reading: string): Promise<void> {
      await time.passes(instantOfReading(reading) - Date.now())
    },
    /** The phone sleeps: the clock goes on, the timers stand still. */
    sleeps(ms: number): void {
      timers.standStill(ms)
    },
    /** What was begun and waits for no timer has ended. */
    settled,
  }
  if (start) time.is(start)
  return time
}

function instantOfReading(reading: string): number {
  const [year, month, day, hour, minute, second] = reading.split(/\D/).map(Number)
  return instantOf({ year, month, day, hour, minute, second })
}
