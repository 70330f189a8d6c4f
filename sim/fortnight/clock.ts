// Several people live at the same time, each by a function of his own that waits for his next moment. Each phone sleeps and wakes by itself.
import { AsyncLocalStorage } from 'node:async_hooks'
import { onTestFinished, vi } from 'vitest'
import { HOUR } from '../../src/core/text/units.ts'
import { instantOf } from '../../src/core/time/clock.ts'

// Taken before the world's own clock replaces them.
const afterPendingPromises = setImmediate
const REAL = { setTimeout, setInterval, clearTimeout, clearInterval }
const settled = () => new Promise<void>((resolve) => afterPendingPromises(resolve))

/** What runs in a phone: while it sleeps, its timers wait. */
export type Sleeper = { isAsleep: boolean; held: Set<Timer> }

type Timer = { at: number; every?: number; phone?: Sleeper; isOver?: boolean; run(): void }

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

/** Hundreds of timers wait, and one is due each moment. Here the soonest stands first; the test runner's clock would look through all. */
function worldTimers() {
  const waiting: Timer[] = []

  function waits(timer: Timer): void {
    let [low, high] = [0, waiting.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (waiting[middle].at <= timer.at) low = middle + 1
      else high = middle
    }
    waiting.splice(low, 0, timer)
  }
  const begins =
    (isRepeated: boolean) =>
    (run: (...given: unknown[]) => void, ms?: number, ...given: unknown[]): Timer => {
      const phone = running.getStore()
      const delay = Math.max(1, Number(ms) || 0)
      const timer: Timer = {
        ...{ at: Date.now() + delay, phone },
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
    if (timer.every) waits(Object.assign(timer, { at: Date.now() + timer.every }))
    timer.run()
  }
  const given = { setTimeout: begins(false), setInterval: begins(true) }
  Object.assign(globalThis, given, { clearTimeout: ends, clearInterval: ends })

  return {
    rings,
    /** Time passes until the next timer rings, or until that time. */
    goOn(until: number): void {
      const at = Math.min(until, waiting[0]?.at ?? until)
      if (at === Infinity) throw new Error('Nothing is left to happen')
      vi.advanceTimersByTime(Math.max(0, at - Date.now()))
      if (waiting[0]?.at === at) rings(waiting.shift()!)
    },
    /** The clock goes on, and the timers stand still. */
    standStill(ms: number): void {
      vi.setSystemTime(Date.now() + ms)
      for (const timer of waiting) timer.at += ms
    },
  }
}

const LONGEST = 30 * 24 * HOUR

export type Clock = ReturnType<typeof worldClock>

/** `isQuiet`: nothing moves, and no phone is awake. Then the time until somebody's next moment passes at once. */
export function worldClock(start: string, isQuiet: () => boolean) {
  onTestFinished(() => {
    Object.assign(globalThis, REAL)
    vi.useRealTimers()
  })
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const [year, month, day, hour, minute, second] = start.split(/\D/).map(Number)
  vi.setSystemTime(instantOf({ year, month, day, hour, minute, second }))
  const timers = worldTimers()
  let moments: { at: number; comes(): void }[] = []
  const end = Date.now() + LONGEST
  let isBusy: Promise<unknown> = Promise.resolve()

  return {
    until: (at: number) => new Promise<void>((comes) => moments.push({ at, comes })),
    passes: (ms: number) => new Promise<void>((comes) => moments.push({ at: Date.now() + ms, comes })),
    /** The world stands still for this: an app that loads its files doesn't wait for stepped time. One at a time. */
    standsStill<Result>(work: () => Promise<Result>): Promise<Result> {
      const done = isBusy.then(work)
      isBusy = done.catch(() => undefined)
      return done
    },
    wakes(phone: Sleeper): void {
      const due = [...phone.held]
      phone.held.clear()
      for (const timer of due) timers.rings(timer)
    },
    /** Time goes on until all of these lives are told. */
    async goesOn(lives: Promise<unknown>[]): Promise<void> {
      let isOver = false
      const all = Promise.all(lives).finally(() => {
        isOver = true
      })
      all.catch(() => undefined)
      for (;;) {
        await settled()
        await isBusy
        if (isOver) return void (await all)
        if (Date.now() > end) throw new Error('They never come to an end')
        const due = moments.filter(({ at }) => at <= Date.now())
        moments = moments.filter(({ at }) => at > Date.now())
        for (const { comes } of due) comes()
        if (due.length > 0) continue
        const next = Math.min(...moments.map(({ at }) => at))
        if (isQuiet() && next < Infinity) timers.standStill(next - Date.now())
        else timers.goOn(next)
      }
    },
  }
}
