// The timers of all that runs in a test, on a clock that only the test moves.
import { AsyncLocalStorage } from 'node:async_hooks'
import { onTestFinished } from 'vitest'

const REAL = { Date, setTimeout, setInterval, clearTimeout, clearInterval }
const realCounter = performance.now.bind(performance)

let now = 0

class SteppedDate extends Date {
  constructor(...given: unknown[]) {
    super(...((given.length > 0 ? given : [now]) as [number]))
  }
  static override now = () => now
}

/** What was begun and waits for no timer has ended. */
export const settled = () => new Promise<void>((resolve) => setImmediate(resolve))

/** What runs in a phone: while it sleeps, its timers wait. */
export type Sleeper = { isAsleep: boolean; held: Set<Timer> }

type Timer = { at: number; begun: number; every?: number; phone?: Sleeper; isOver?: boolean; run(): void }

const running = new AsyncLocalStorage<Sleeper>()

/** Runs `work` as the phone's: all timers that come of it are the phone's, too. */
export const inPhone = <Result>(phone: Sleeper, work: () => Result): Result => running.run(phone, work)

/** The same for each function of one of its parts, as the world reaches it. */
export const partOf = <Part extends object>(phone: Sleeper, part: Part): Part =>
  new Proxy(part, {
    get(target, name) {
      const value = Reflect.get(target, name)
      return typeof value === 'function'
        ? (...given: unknown[]) => inPhone(phone, () => value.apply(target, given))
        : value
    },
  })

/** What begins in `work` is no phone's, and goes on while they sleep. */
export const besidePhones = <Result>(work: () => Result): Result => running.exit(work)

const waiting: Timer[] = []
let begun = 0

/** Whatever ran until now is over. */
export function forgetTimers(): void {
  waiting.length = 0
}

/**
 * Stops the clock for the test that calls it. Hundreds of timers wait in an app, and one is due each moment: here the soonest stands first, while the
 * test runner's own clock would look through all.
 */
export function stoppedClock() {
  now = REAL.Date.now()
  // It stands still while a phone sleeps, and when its clock is set.
  let counter = 0
  performance.now = () => counter
  onTestFinished(() => {
    Object.assign(globalThis, REAL)
    performance.now = realCounter
  })
  forgetTimers()

  function waits(timer: Timer): void {
    let [low, high] = [0, waiting.length]
    while (low < high) {
      const middle = (low + high) >> 1
      const { at, begun } = waiting[middle]
      // Of two that are due at once, the older one rings first.
      if (at < timer.at || (at === timer.at && begun < timer.begun)) low = middle + 1
      else high = middle
    }
    waiting.splice(low, 0, timer)
  }
  const begins =
    (isRepeated: boolean) =>
    (run: (...given: unknown[]) => void, ms?: number, ...given: unknown[]): Timer => {
      const phone = running.getStore()
      const delay = Math.max(isRepeated ? 1 : 0, Number(ms) || 0)
      const timer: Timer = {
        ...{ at: now + delay, begun: ++begun, phone },
        ...(isRepeated && { every: delay }),
        run: () => (phone ? inPhone(phone, () => run(...given)) : run(...given)),
      }
      waits(timer)
      return timer
    }
  function ends(timer?: Timer): void {
    if (!timer) return
    timer.isOver = true
    timer.phone?.held.delete(timer)
  }
  function rings(timer: Timer): void {
    if (timer.isOver) return
    if (timer.phone?.isAsleep) return void timer.phone.held.add(timer)
    if (timer.every) waits(Object.assign(timer, { at: now + timer.every }))
    timer.run()
  }
  const given = { Date: SteppedDate, setTimeout: begins(false), setInterval: begins(true) }
  Object.assign(globalThis, given, { clearTimeout: ends, clearInterval: ends })

  return {
    rings,
    /** Time passes until the next timer rings, with all that are due then, or until that time. */
    goOn(until = Infinity): void {
      while (waiting[0]?.isOver) waiting.shift()
      const at = Math.min(until, waiting[0]?.at ?? until)
      if (at === Infinity) throw new Error('Nothing is left to happen')
      counter += Math.max(0, at - now)
      now = Math.max(now, at)
      while (waiting[0]?.at === at) rings(waiting.shift()!)
    },
    /** The clock is set, or goes on, and the timers stand still. */
    standStill(ms: number): void {
      now += ms
      for (const timer of waiting) timer.at += ms
    },
  }
}
